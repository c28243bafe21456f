// One shop from an empty folder, and then on the computer that replaces it. Everything is done through the screens,
// and whatever is scanned was read from a picture of what the printers were sent.
import fs from 'node:fs';
import path from 'node:path';
import type { Page } from '@playwright/test';
import readWorkbook from 'read-excel-file/node';
import { EMBEDDED_FOLDER_NAME } from '#cloud/data-folders';
import { openCloudDatabase } from '#cloud/database';
import { pullChanges } from '#cloud/sync/pull';
import { VIRTUAL_LABEL_PRINTER, VIRTUAL_RECEIPT_PRINTER } from '#core/spooler/virtual-printers';
import { answerFileDialog, expect, test } from '../support/application.ts';
import type { Computer } from '../support/computer.ts';
import { button, field } from '../support/controls.ts';
import { printedLines, scannedBarcodes } from '../support/escpos-reader.ts';
import { goThroughFirstRun, openFromSidebar, openSettings, signIn } from '../support/front-door.ts';
import { enterByHand } from '../support/keyboard.ts';
import { scanLabels } from '../support/label-reader.ts';
import { addDefaultPrinter } from '../support/printing-pages.ts';
import { enterName, saveProduct } from '../support/product-editor.ts';
import { addLine, enterHeader, reviewAndConfirm } from '../support/purchase-entry.ts';
import { logOut } from '../support/sign-in.ts';
import { temporaryFolder } from '../support/temporary-folder.ts';
import { Till } from '../support/till.ts';
import { VirtualPrinterDesk } from '../support/virtual-printer-desk.ts';

interface Receipt {
  barcode: string;
  billNumber: string;
  text: string;
}

const OWNER = { name: 'Asha', pin: '4821' };
const CASHIER = { name: 'Ravi', pin: '1357' };
const SUPPLIER = 'Surat Textiles';
const STANDARD_ROLL_MM = [109, 24] as const;

// What outlives the first computer: the labels on the goods, a customer's receipt, and a backup on a stick.
let labels: { barcode: string }[] = [];
let lastReceipt: Receipt;
let backupPath = '';

test.describe.configure({ mode: 'serial', timeout: 360_000 });
test.beforeAll(() => {
  backupPath = path.join(temporaryFolder(), 'evening.ormida-backup');
});
test.afterAll(() => fs.rmSync(path.dirname(backupPath), { recursive: true, force: true }));

async function printPendingLabels(page: Page, computer: Computer, count: number) {
  await openFromSidebar(page, 'Barcode Center');
  await expect(page.getByRole('main').getByText(`${count} pending`).first()).toBeVisible();
  await button(page, 'Print All Pending').click();
  await button(page, `Print ${count} Labels`).click();
  await expect(page.getByText(`${count} Labels Printed Successfully`)).toBeVisible();
  const symbols = await scanLabels(new VirtualPrinterDesk(computer.spoolFolder).labelJobs(), ...STANDARD_ROLL_MM);
  return [...new Set(symbols.map(({ text }) => text))].sort().map((barcode) => ({ barcode }));
}

/** The computer's nth receipt, counted from 1, once it is out of the printer. */
async function tearOffReceipt(computer: Computer, nth: number): Promise<Receipt> {
  const printers = new VirtualPrinterDesk(computer.spoolFolder);
  await expect.poll(() => printers.receiptJobs().length).toBe(nth);
  const stream = printers.receiptJobs().at(-1) ?? Buffer.of();
  const [barcode = ''] = await scannedBarcodes(stream);
  const text = printedLines(stream).join('\n');
  return { barcode, text, billNumber: /Bill No: (\S+)/.exec(text)?.[1] ?? '' };
}

function billsInTheCloud(computer: Computer): number {
  const database = openCloudDatabase(path.join(computer.userData, EMBEDDED_FOLDER_NAME));
  try {
    return pullChanges(database, null, 1000).changes.filter(({ payload }) => payload.table === 'sales_invoices').length;
  } finally {
    database.close();
  }
}

async function startShift(till: Till): Promise<void> {
  await expect(till.page.getByLabel('₹500 notes')).toBeFocused();
  await till.enter('2');
  await expect(till.status).toContainText('Shift OPEN · ₹1,000.00');
}

/** Counts the drawer, which must agree. Closing also signs the cashier out. */
async function closeShift(till: Till, fiveHundreds: number, coins: number): Promise<void> {
  const { page } = till;
  await button(page, 'Close POS').click();
  await page.getByRole('button', { name: 'Close Shift' }).click();
  await page.getByLabel('₹500 notes').fill(String(fiveHundreds));
  await page.getByLabel('Coins').fill(String(coins));
  await till.press('Enter');
  await till.dialog('Shift closed. Cash tallied exactly.').getByRole('button').click();
}

async function buyPolos(page: Page, invoiceNumber: string, quantity: number): Promise<void> {
  await openFromSidebar(page, 'Purchases');
  await page.getByRole('link', { name: 'New Purchase' }).click();
  await enterHeader(page, SUPPLIER, invoiceNumber);
  await addLine(page, 'Polo');
  await button(page, 'Select Variants').click();
  const editor = page.getByRole('dialog', { name: 'Polo Variants' });
  const choose = async (label: string, name: string, variant: string) => {
    await enterByHand(editor.getByRole('textbox', { name: label }), name);
    await expect(editor.getByLabel(`Qty for ${variant}`)).toBeVisible();
    await expect(editor.getByRole('textbox', { name: label })).toBeFocused();
  };
  await choose('Color', 'Red', 'Red');
  for (const size of ['M', 'L']) {
    await choose('Size', size, `Red / ${size}`);
  }
  await editor.getByLabel('Qty', { exact: true }).fill(String(quantity));
  await editor.getByLabel('Auto Split').check();
  await button(page, 'Apply').click();
  await reviewAndConfirm(page);
}

test('a shop’s first day', async ({ page, computer }) => {
  const till = new Till(page);

  await test.step('the owner sets up the computer and names the shop', async () => {
    await goThroughFirstRun(page, computer, OWNER);
    await openSettings(page, 'Shop Profile');
    await page.getByLabel('Shop name').fill('Corner Store');
    await page.keyboard.press('Control+s');
    await expect(page.locator('app-topbar')).toContainText('Corner Store');
  });

  await test.step('adds both printers', async () => {
    await openSettings(page, 'Printing & Documents');
    await addDefaultPrinter(page, VIRTUAL_LABEL_PRINTER, 'Label');
    await addDefaultPrinter(page, VIRTUAL_RECEIPT_PRINTER, 'Receipt');
  });

  await test.step('adds a supplier', async () => {
    await openFromSidebar(page, 'Suppliers');
    await button(page, 'New Supplier').first().click();
    await page.getByLabel('Supplier name').fill(SUPPLIER);
    await page.getByRole('button', { name: 'Financial' }).click();
    await button(page, 'Create Supplier').click();
    await expect(page.getByText(`${SUPPLIER} saved successfully.`)).toBeVisible();
  });

  await test.step('adds a shirt in two sizes', async () => {
    await openFromSidebar(page, 'Products');
    await button(page, 'New Product').first().click();
    await field(page, 'Product name').fill('Polo');
    await enterName(page, 'Category', 'Shirts');
    await enterName(page, 'Unit', 'Piece');
    await field(page, 'Product type').selectOption('Variant product');
    await field(page, 'Purchase').fill('250');
    await expect(field(page, 'Selling')).toHaveValue('359');
    await enterName(page, 'Color', 'Red');
    await enterName(page, 'Size', 'M');
    await enterName(page, 'Size', 'L');
    await button(page, 'Generate Variants').click();
    await saveProduct(page, 'Polo');
  });

  await test.step('receives six of them and prints their labels', async () => {
    await buyPolos(page, 'ST-101', 6);
    labels = await printPendingLabels(page, computer, 6);
    expect(labels).toHaveLength(6);
  });

  await test.step('hires a cashier, who signs in and opens the shift', async () => {
    await openFromSidebar(page, 'Employees');
    await button(page, '+ New Employee').click();
    await page.getByLabel('Name').fill(CASHIER.name);
    await page.getByLabel('Role Assignment').selectOption('Cashier & Billing');
    await page.getByLabel('ERP Login Enabled').check();
    await page.getByLabel('Login PIN').fill(CASHIER.pin);
    await page.getByLabel('Confirm PIN').fill(CASHIER.pin);
    await button(page, 'Save Employee').click();
    await expect(page.getByText('EMP000001 · Cashier & Billing')).toBeVisible();
    await logOut(page);
    await signIn(page, CASHIER);
    await startShift(till);
  });

  const receipt = await test.step('a customer buys two shirts', async () => {
    await till.add(labels[0], labels[1]);
    await expect(till.payable).toHaveText('₹718.00');
    await till.payExactCash();
    await expect(till.status).toContainText('Shift OPEN · ₹1,718.00');
    return tearOffReceipt(computer, 1);
  });

  const creditNote = await test.step('and comes back with one of them and the receipt', async () => {
    await till.press('F7');
    await till.enter(receipt.barcode);
    await expect(page.locator('[id^="exchange-row-"]').first()).toBeFocused();
    await till.press('1', 'Enter', 'Enter');
    await expect(till.dialog('Exchange')).toContainText('Exchange Credit Issued');
    await expect(button(page, 'Find')).toBeEnabled();
    await till.press('Escape');
    return tearOffReceipt(computer, 2);
  });

  await test.step('the credit pays for one of two shirts in the other size', async () => {
    await till.add(labels[3], labels[4]);
    await till.press('F7', 'Control+2');
    await till.enter(creditNote.barcode);
    await expect(till.payable).toHaveText('₹359.00');
    await expect(till.scanField).toBeFocused();
    await till.payExactCash();
    await expect(till.status).toContainText('Shift OPEN · ₹2,077.00');
    lastReceipt = await tearOffReceipt(computer, 3);
    expect(lastReceipt.text).toContain(`Exchange Credit · ${creditNote.barcode} | -Rs.359.00`);
  });

  await test.step('the drawer is counted and agrees', async () => {
    await closeShift(till, 4, 77);
  });

  await test.step('the owner exports the sales', async () => {
    await signIn(page, OWNER);
    await openFromSidebar(page, 'Sales History');
    await expect(page.getByRole('row', { name: receipt.billNumber }).first()).toBeVisible();
    const [download] = await Promise.all([page.waitForEvent('download'), button(page, 'Excel').click()]);
    const [sales, items, summary] = await readWorkbook(await download.createReadStream());
    expect(sales?.data.slice(1).map((row) => [row[0], row[2], row[3], row[10]])).toEqual([
      [lastReceipt.billNumber, 'EXCHANGE', CASHIER.name, 359],
      [receipt.billNumber, 'SALE', CASHIER.name, 718],
    ]);
    expect(
      items?.data
        .slice(1)
        .map((row) => row.at(-1))
        .sort(),
    ).toEqual([0, 1, 3, 4].map((sold) => labels[sold]?.barcode));
    expect(Object.fromEntries(summary?.data ?? [])).toMatchObject({ Cash: 1077, Exchange: 359 });
  });

  await test.step('and makes a backup', async () => {
    await openSettings(page, 'Local Database');
    await button(page, 'Create Backup').click();
    await answerFileDialog(page, 'Create Ormida Backup', backupPath);
    await expect(page.getByText(`Backup created: ${backupPath}`)).toBeVisible();
  });
});

// The steps are those of "A new computer" in docs/recovery.md.
test('a replacement computer carries on from that backup', async ({ page, computer, expectedErrors }) => {
  expectedErrors.push(/ERR_CONNECTION|Failed to fetch/);
  const till = new Till(page);

  await test.step('the owner sets up the new computer and restores the backup', async () => {
    await goThroughFirstRun(page, computer, OWNER);
    await openSettings(page, 'Local Database');
    await button(page, 'Restore Backup').click();
    await answerFileDialog(page, 'Restore Ormida Backup', backupPath);
    await Promise.all([page.waitForEvent('load', { timeout: 60_000 }), button(page, 'Restore Database').click()]);
    await signIn(page, OWNER);
    await expect(page.locator('app-topbar')).toContainText('Corner Store');
  });

  await test.step('saves the cashier once, which lets him in again', async () => {
    await openFromSidebar(page, 'Employees');
    await button(page, `Edit ${CASHIER.name}`).click();
    await expect(page.getByLabel('Role Assignment').locator(':checked')).toHaveText('Cashier & Billing');
    await button(page, 'Save Employee').click();
    await expect(page.getByText('EMP000001 · Cashier & Billing')).toBeVisible();
  });

  await test.step('a new purchase carries on the numbering, and its labels repeat none that was printed since', async () => {
    await buyPolos(page, 'ST-102', 2);
    await expect(page.locator('app-purchase-details-page')).toContainText('PUR000002');
    const newLabels = await printPendingLabels(page, computer, 2);
    const [first = 0, second] = newLabels.map(({ barcode }) => Number(barcode));
    expect(first).toBeGreaterThan(Math.max(...labels.map(({ barcode }) => Number(barcode))) + 1000);
    expect(second).toBeGreaterThan(first);
  });

  await test.step('the cashier signs in with his old PIN and sells by the old labels', async () => {
    await logOut(page);
    await signIn(page, CASHIER);
    await startShift(till);
    await till.enter(labels[3]?.barcode);
    await expect(till.dialog('Already Sold')).toBeVisible();
    await till.press('Enter');
    await till.leaveOffMissed();
    await till.add(labels[2], labels[5]);
    await till.payExactCash();
    await expect(till.status).toContainText('Shift OPEN · ₹1,718.00');
    const { billNumber } = await tearOffReceipt(computer, 1);
    expect(Number(billNumber)).toBeGreaterThan(Number(lastReceipt.billNumber));
  });

  await test.step('an old receipt finds its bill, and his PIN lifts the lock', async () => {
    await till.press('F7');
    await till.enter(lastReceipt.barcode);
    await expect(till.dialog('Exchange').getByRole('row', { name: 'Polo' })).toContainText(/Red \/ L.*Eligible/);
    await till.press('Escape');
    await expect(till.scanField).toBeFocused();
    await till.press('Control+l');
    await expect(till.dialog('Ormida locked')).toBeVisible();
    await page.keyboard.type(CASHIER.pin);
    await expect(till.dialog('Ormida locked')).toBeHidden();
    await closeShift(till, 3, 218);
  });

  await test.step('the sync settles, and the new cloud service holds the old bills too', async () => {
    await signIn(page, OWNER);
    await openSettings(page, 'Cloud & Sync');
    await button(page, 'Sync Now').click();
    await expect(page.getByText('Local changes are up to date with the cloud.')).toBeVisible({ timeout: 60_000 });
    await expect(page.getByRole('group', { name: 'Cloud', exact: true })).toContainText('Connected');
    await expect(page.getByRole('group', { name: 'Failed Changes' })).toContainText('No failed records');
    expect(billsInTheCloud(computer)).toBe(3);
  });
});
