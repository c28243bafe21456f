import { randomBytes } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { createCanvas } from '@napi-rs/canvas';
import type { Page } from '@playwright/test';
import { billReply, StubAiService } from '../support/ai-service.ts';
import { answerFileDialog, expect, test } from '../support/application.ts';
import { seedProduct } from '../support/catalogue-over-bridge.ts';
import type { Computer } from '../support/computer.ts';
import { zeroPagesOf } from '../support/damage.ts';
import { chooseMode, enrolAt, freePort, provision } from '../support/network.ts';
import { openRoute, setUpComputer, signInAsAdministrator, signInAsEmployee } from '../support/sign-in.ts';
import { stockUnits, Till } from '../support/till.ts';

function button(page: Page, name: string) {
  return page.getByRole('button', { name, exact: true }).last();
}

async function throughRelaunch(page: Page, computer: Computer, steps: () => Promise<void>): Promise<void> {
  await Promise.all([page.waitForEvent('load', { timeout: 60_000 }), steps()]);
  await computer.connect();
  await setUpComputer(computer);
}

/** The core refuses a mode change during a sync, which a login or a change of focus may just have started. */
async function applyMode(page: Page, outcome: RegExp): Promise<void> {
  await expect(async () => {
    await button(page, 'Save & Apply').click();
    await expect(button(page, 'Save & Apply')).toBeEnabled();
    await expect(page.getByText(outcome)).toHaveCount(2, { timeout: 2000 });
  }).toPass();
}

test('Ctrl+S saves the name and the logo, and the top bar follows', async ({ page, computer }) => {
  await signInAsAdministrator(page, computer, '/settings/shop-profile');
  const logo = createCanvas(30, 30).toBuffer('image/png');
  await page.getByLabel('Shop name').fill('Corner Store');
  await page.locator('input[type=file]').setInputFiles({ name: 'logo.png', mimeType: 'image/png', buffer: logo });
  await expect(page.getByAltText('Shop logo preview')).toBeVisible();
  await page.keyboard.press('Control+s');

  await expect(page.locator('app-topbar').getByText('Corner Store')).toBeVisible();
  await expect(page.getByText('You have unsaved changes')).toBeHidden();
  const logoPath = `data:image/png;base64,${logo.toString('base64')}`;
  expect(await computer.bridge.shopProfile.get()).toMatchObject({ logoPath });
});

test('a bill of twenty photos is read whole, with the key of the environment', async ({
  page,
  newComputer,
  isInstalled,
}) => {
  const ai = new StubAiService();
  const computer = newComputer({ OPENAI_BASE_URL: await ai.start(), OPENAI_API_KEY: 'sk-test-0123456789abcdefghij' });
  ai.willReply(billReply({ lines: [{}] }));
  // The stand-in for Electron is slow to carry so much.
  const photo = randomBytes(isInstalled ? 200_000 : 4 * 1024 * 1024);
  const photoPaths = Array.from({ length: 20 }, (_, index) => path.join(computer.folder, `page ${index + 1}.jpg`));
  photoPaths.forEach((photoPath) => fs.writeFileSync(photoPath, photo));

  await signInAsAdministrator(page, await computer.start(), '/settings/ai');
  await expect(page.getByText('From OPENAI_API_KEY')).toBeVisible();
  await openRoute(page, '/purchases/ai');
  await page.locator('app-ai-purchase-page > input').setInputFiles(photoPaths);
  await button(page, 'Process bill').click();
  await expect(page.getByText('1 supplier lines')).toBeVisible({ timeout: 90_000 });
  await ai.stop();

  const expected = `data:image/jpeg;base64,${photo.toString('base64')}`;
  const pages = ai.requests.flatMap(({ body }) => body.input.flatMap(({ content }) => content.slice(1)));
  expect(pages.map((sent) => sent['image_url'] === expected)).toEqual(Array(20).fill(true));
});

test('erased products come back with a restore, and a factory reset archives the database', async ({
  page,
  computer,
  expectedErrors,
}) => {
  expectedErrors.push(/ERR_CONNECTION|Failed to fetch/);
  const { products } = computer.bridge;
  await setUpComputer(computer);
  await seedProduct(computer, 'Silk Saree', [{}]);
  await signInAsAdministrator(page, computer, '/settings/database');

  const backupPath = path.join(computer.folder, 'shop.ormida-backup');
  await button(page, 'Create Backup').click();
  await answerFileDialog(page, 'Create Ormida Backup', backupPath);
  await expect(page.getByText(`Backup created: ${backupPath}`)).toBeVisible();

  const dialog = page.getByRole('dialog', { name: /Erase Data/ });
  await button(page, 'Erase Data').click();
  await dialog.getByLabel('Categories, Brands').check();
  await button(page, 'Continue').click();
  await expect(dialog.getByRole('alert')).toContainText(/Masters/i);
  await dialog.getByLabel('Categories, Brands').uncheck();
  await dialog.getByLabel('Products').check();
  await button(page, 'Continue').click();
  await expect(dialog.getByText('(required relationship)')).toHaveCount(5);
  await dialog.getByLabel('Type ERASE').fill('erase');
  await expect(button(page, 'Erase Data')).toBeDisabled();
  await dialog.getByLabel('Type ERASE').fill('ERASE');
  await button(page, 'Erase Data').click();
  await expect(page.getByText(/^\s*Erase completed\. \d+ related .* Safety backup created\./)).toBeVisible();
  expect(await products.search()).toEqual([]);

  await button(page, 'Restore Backup').click();
  await answerFileDialog(page, 'Restore Ormida Backup', backupPath);
  // The last view stands for less than a second, so the page itself watches for it.
  const lastView = page.waitForFunction(() =>
    /Database restored successfully[^]*(✓[^]*){7}⟳/.test(document.body.innerText),
  );
  await throughRelaunch(page, computer, async () => {
    await button(page, 'Restore Database').click();
    await lastView;
  });
  expect(await products.search()).toMatchObject([{ productName: 'Silk Saree' }]);

  await signInAsAdministrator(page, computer, '/settings/database');
  const answerReset = async (text: string) => {
    await button(page, 'Factory Reset').click();
    await page.getByRole('textbox', { name: /its barcode may be issued again. Type RESET/ }).fill(text);
    await page.keyboard.press('Enter');
  };
  await answerReset('reset');
  await expect(page.getByText('Factory reset cancelled.')).toBeVisible();
  await throughRelaunch(page, computer, () => answerReset('RESET'));
  const files = fs.readdirSync(path.join(computer.userData, 'database'));
  expect(files).toEqual(expect.arrayContaining(['ormida.db', expect.stringMatching(/^ormida\.db\.archived-/)]));
});

test('a shop whose database is damaged restores its backup and sells again', async ({
  page,
  computer,
  expectedErrors,
}) => {
  expectedErrors.push(/ERR_CONNECTION|Failed to fetch/);
  const { database, pos } = computer.bridge;
  await setUpComputer(computer);
  const [unit] = await stockUnits(computer, 'Polo', 500);
  await pos.openCashSession({ denominations: { total: 0 } });
  const backupPath = path.join(computer.folder, 'shop.ormida-backup');
  computer.dialogAnswers.push(backupPath);
  await database.createBackup();
  const { databasePath } = await database.getStatus();
  await computer.stop();
  zeroPagesOf(databasePath, 'sales_invoice_items');

  await signInAsAdministrator(page, await computer.start(), '/settings/database');
  await button(page, 'Restore Backup').click();
  await answerFileDialog(page, 'Restore Ormida Backup', backupPath);
  await throughRelaunch(page, computer, () => button(page, 'Restore Database').click());
  const backups = path.join(computer.userData, 'backups');
  const [safetyCopy = ''] = fs.readdirSync(backups);
  expect(fs.readdirSync(path.join(backups, safetyCopy))).toEqual(expect.arrayContaining(['cloud.db', 'ormida.db']));

  await signInAsAdministrator(page, computer, '/pos');
  const till = new Till(page);
  await till.add(unit);
  await till.payExactCash();
  expect(await pos.getCashSession()).toMatchObject({ cashSales: 500 });
});

test('one computer becomes the Main / Host and another joins it', async ({
  page,
  context,
  computer,
  newComputer,
  expectedErrors,
}) => {
  expectedErrors.push(/Main \/ Host|synchronization is in progress/);
  const port = String(await freePort());
  await signInAsAdministrator(page, computer, '/settings/cloud-sync');
  await page.getByLabel('Computer Mode').selectOption('Main / Host System');
  await expect(page.getByLabel('LAN Port')).toHaveValue('47831');
  await page.getByLabel('LAN Port').fill(port);
  await expect(button(page, 'Test Main / Host')).toBeDisabled();
  await applyMode(page, /Main \/ Host System is running\./);
  await expect(page.getByLabel('Connection Key')).toHaveValue(/^[0-9a-f]{32}$/);
  await button(page, 'Test Main / Host').click();
  await expect(page.getByText(port)).toHaveCount(2);
  await computer.bridge.shopProfile.save({ shopName: 'Corner Store', gstin: '33ABCDE1234F1Z5' });

  const counter = await provision(newComputer(), enrolAt(computer)).start();
  const counterPage = await context.newPage();
  await signInAsAdministrator(counterPage, counter, '/settings/cloud-sync');
  await counterPage.getByLabel('Computer Mode').selectOption('Additional System');
  await expect(counterPage.getByLabel('Main / Host IP')).toHaveValue('');
  await counterPage.getByLabel('Main / Host IP').fill('127.0.0.1');
  await counterPage.getByLabel('LAN Port').fill(port);
  await counterPage.getByLabel('Connection Key').fill(await page.getByLabel('Connection Key').inputValue());
  await applyMode(counterPage, /Additional System verified and applied\./);

  await page.close();
  await computer.stop();
  await openRoute(counterPage, '/settings/shop-profile');
  await expect(counterPage.getByText('Cannot reach Main / Host.')).toBeVisible();
  await computer.start();
  await setUpComputer(counter);
  await expect(counterPage.getByLabel('Shop name')).toHaveValue('Corner Store');
  await counterPage.getByLabel('Shop name').fill('Another Name');
  await counterPage.keyboard.press('Enter');
  const saved = { shopName: 'Another Name', gstin: '33ABCDE1234F1Z5' };
  await expect.poll(() => computer.bridge.shopProfile.get()).toMatchObject(saved);
});

test('read access to the settings changes nothing and shows no connection key', async ({ page, computer }) => {
  await chooseMode(computer, 'HOST');
  await computer.bridge.shopProfile.save({ shopName: 'Corner Store' });
  const profile = await computer.bridge.shopProfile.get();
  await signInAsEmployee(page, computer, { permissions: { 'module.settings': 'READ' } }, '/settings/shop-profile');
  await expect(page.getByLabel('Shop name')).toBeDisabled();
  await page.keyboard.press('Control+s');

  await openRoute(page, '/settings/database');
  await expect(page.locator('app-local-database-page button:disabled')).toHaveCount(5);

  await openRoute(page, '/settings/cloud-sync');
  await expect(page.getByLabel('Connection Key')).toHaveValue('');
  await expect(page.getByLabel('Computer Mode')).toBeDisabled();
  await expect(page.locator('app-cloud-sync-page button:enabled')).toHaveText([
    'Test Connection',
    'Sync Now',
    'Test Main / Host',
  ]);
  expect(await computer.bridge.shopProfile.get()).toEqual(profile);
});
