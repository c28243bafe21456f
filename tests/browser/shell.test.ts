import { expect, test, type WithBridge } from '../support/application.ts';
import { openSettings } from '../support/front-door.ts';
import { holdAnswers } from '../support/held-answers.ts';
import { openRoute, OWNER, signInAsAdministrator, signInAsEmployee } from '../support/sign-in.ts';

test('a cashier is offered the counter alone, and the next user gets their own rights', async ({ page, computer }) => {
  const entries = page.getByRole('navigation', { name: 'Main navigation' }).getByRole('link');
  await computer.bridge.employee.createBootstrapAdmin(OWNER);
  await signInAsEmployee(page, computer, 'CASHIER');
  await expect(entries).toHaveText([/Dashboard/, /POS Billing/, /Sales History/]);

  await openRoute(page, '/settings/database');
  await expect(page.getByRole('heading', { name: 'Access restricted' })).toBeVisible();
  await expect(page).toHaveURL(/#\/access-denied\?from=%2Fsettings%2Fdatabase$/);

  await page.getByRole('button', { name: 'Open user menu' }).click();
  await page.getByRole('button', { name: 'Switch User' }).click();
  await page.getByRole('button', { name: 'Owner' }).click();
  await page.keyboard.type(OWNER.pin);
  await expect(entries).toHaveCount(14);
});

test('the settings open on the first page that the role may use', async ({ page, computer }) => {
  await signInAsEmployee(page, computer, {
    modules: ['DASHBOARD', 'SETTINGS'],
    permissions: {
      'screen.settings.shop': 'HIDE',
      'screen.settings.cloud': 'DISABLE',
      'screen.settings.printing': 'WRITE',
    },
  });
  await page.getByRole('link', { name: 'Settings' }).click();
  await expect(page).toHaveURL(/#\/settings\/printing\/printers$/);

  const navigation = page.getByRole('navigation', { name: 'Settings navigation' });
  await expect(navigation.getByRole('link', { name: 'Printing & Documents' })).toBeVisible();
  await expect(navigation).not.toContainText('Shop Profile');
  for (const label of ['Cloud & Sync', 'Local Database']) {
    await expect(navigation.getByText(`${label} SOON`)).toHaveAttribute('aria-disabled', 'true');
  }

  await openRoute(page, '/settings/database');
  await expect(page.getByRole('heading', { name: 'Access restricted' })).toBeVisible();
});

test('a failed call raises the log badge and goes into the support report', async ({ page, context, computer }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.clock.install();
  await signInAsAdministrator(page, computer);
  const logButton = page.getByRole('button', { name: 'Open live system logs' });
  await expect(logButton).toHaveText('');

  await page.evaluate(() => (globalThis as WithBridge).ormidaDesktop.pos.getSale('unknown').catch(String));
  await computer.bridge.suppliers.create({ supplierName: '' }).catch(String);
  await expect.poll(() => computer.bridge.logs.list({ search: 'Bill was not found' })).toHaveLength(1);
  await page.clock.fastForward(5000);
  await expect(logButton).toHaveText('2');

  await logButton.click();
  const panel = page.getByRole('dialog', { name: 'Live system logs' });
  await expect(panel).toContainText('Supplier name is required.');
  await panel.getByRole('searchbox').fill('get-sale');
  await expect(panel).not.toContainText('Supplier name is required.');
  await expect(panel).toContainText('pos:get-sale: Bill was not found.');

  await panel.getByRole('button', { name: 'Copy Support Report' }).click();
  await expect
    .poll(() => page.evaluate(() => navigator.clipboard.readText()))
    .toMatch(/^Ormida ERP Support Report[^]*Bill was not found\./);
});

test("the mouse's back button turns no page under the lock", async ({ page, computer }) => {
  await signInAsAdministrator(page, computer, '/suppliers');
  await openSettings(page, 'Shop Profile');
  await page.getByLabel('Shop name').fill('Corner Store');
  await page.keyboard.press('Control+l');
  for (let press = 1; press <= 4; press += 1) {
    await page.evaluate(() => new Promise((resolve) => (addEventListener('popstate', resolve), history.back())));
    await expect(page).toHaveURL(/#\/settings\/shop-profile$/);
  }

  await page.keyboard.type(OWNER.pin);
  await expect(page.getByRole('dialog', { name: 'Ormida locked' })).toBeHidden();
  await expect(page.getByLabel('Shop name')).toHaveValue('Corner Store');
});

test('a save that is answered under the lock is reported once that is lifted', async ({ page, computer }) => {
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer, '/suppliers/new');
  await page.getByLabel('Supplier name').fill('Surat Weaves');
  await page.getByRole('button', { name: 'Financial' }).click();
  const answer = answerTo('suppliers:create');
  await page.getByRole('button', { name: 'Create Supplier' }).click();
  const deliver = await answer;
  await page.keyboard.press('Control+l');
  deliver();

  await expect(page.getByRole('dialog', { name: 'Ormida locked' })).toBeVisible();
  await page.keyboard.type(OWNER.pin);
  await expect(page.getByText('Surat Weaves saved successfully.')).toBeVisible();
});
