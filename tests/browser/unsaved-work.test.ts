import path from 'node:path';
import { answerFileDialog, expect, test } from '../support/application.ts';
import { seedMaster, seedProduct } from '../support/catalogue-over-bridge.ts';
import { asksBeforeClosing, button, field } from '../support/controls.ts';
import { holdAnswers } from '../support/held-answers.ts';
import { enterByHand } from '../support/keyboard.ts';
import { addLabelPrinter } from '../support/printing-pages.ts';
import { enterName } from '../support/product-editor.ts';
import { addLine } from '../support/purchase-entry.ts';
import { hireWithLogin, openRoute, setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';
import { openTill } from '../support/till.ts';

test('a window with an unsaved purchase asks before it closes', async ({ page, computer }) => {
  await signInAsAdministrator(page, computer, '/purchases/new');
  await page.getByLabel('Supplier Invoice No.').fill('INV-1');

  const question = page.waitForEvent('dialog');
  await page.close({ runBeforeUnload: true });
  const dialog = await question;
  expect(dialog.type()).toBe('beforeunload');
  await dialog.dismiss();

  await button(page, 'Save Draft').click();
  await expect(page).toHaveURL(/edit$/);
  const closed = page.waitForEvent('close');
  await page.close({ runBeforeUnload: true });
  await closed;
});

test('a backup that is still written keeps the window, and its end is told on any screen', async ({
  page,
  computer,
}) => {
  const answerTo = await holdAnswers(page);
  const create = button(page, 'Create Backup');
  const beginBackup = async (backupPath: string) => {
    const answered = answerTo('database:createBackup');
    await create.click();
    await answerFileDialog(page, 'Create Ormida Backup', backupPath);
    await expect(create).toBeDisabled();
    const deliver = await answered;
    await openRoute(page, '/sales');
    await expect(page).toHaveTitle(/^Sales/);
    expect(await asksBeforeClosing(page)).toBe(true);
    return deliver;
  };
  await signInAsAdministrator(page, computer, '/settings/database');

  const backupPath = path.join(computer.folder, 'shop.ormida-backup');
  const succeed = await beginBackup(backupPath);
  await openRoute(page, '/settings/database');
  await expect(create).toBeDisabled();
  succeed();
  await expect(page.getByText(`Backup created: ${backupPath}`)).toBeVisible();
  expect(await asksBeforeClosing(page)).toBe(false);

  const fail = await beginBackup(path.join(computer.folder, 'second.ormida-backup'));
  fail('The disk is full.');
  await expect(page.getByRole('alertdialog')).toContainText('No backup was created. The disk is full.');
});

test('a form with unsaved text is left only by choice', async ({ page, computer }) => {
  const forms: [route: string, opener: string, label: string][] = [
    ['/products/new', '', 'Product name'],
    ['/suppliers/new', '', 'Supplier name'],
    ['/employees', '+ New Employee', 'Name'],
    ['/expenses', '+ New Expense', 'Notes'],
    ['/settings/shop-profile', '', 'City'],
    ['/settings/users-roles', '+ New Role', 'Role Name'],
  ];
  await signInAsAdministrator(page, computer);
  const openDashboard = () => page.getByRole('navigation').getByRole('link', { name: 'Dashboard' }).click();
  for (const [route, opener, label] of forms) {
    await openRoute(page, route);
    if (opener) {
      await button(page, opener).click();
    }
    await field(page, label).fill('Asha');
    await openDashboard();
    await button(page, 'Stay').click();
    await expect(field(page, label)).toHaveValue('Asha');
    await openDashboard();
    await button(page, 'Leave').click();
    await expect(page).toHaveURL(/dashboard$/);
  }
});

test('what was typed is not dropped by a way back within the page', async ({ page, computer }) => {
  await setUpComputer(computer);
  await hireWithLogin(computer, 'CASHIER');
  await addLabelPrinter(computer);
  await seedMaster(computer, 'BRAND', 'Zari');
  const { id } = await seedProduct(computer, 'Belt', [{ quantity: 2 }]);
  await signInAsAdministrator(page, computer);
  const press = (name: string) => () => button(page, name).click();
  const openPage = (name: string) => () => page.getByRole('navigation').getByRole('link', { name }).click();
  const pressBackTwice = async () => {
    await page.goBack();
    await page.goBack();
  };
  const openBrand = async () => {
    await page.getByRole('region', { name: 'Brands' }).getByRole('button').click();
    await button(page, 'Edit Zari').click();
  };
  const openAdvances = async () => {
    await page.getByRole('row', { name: /Ravi/ }).press('Enter');
    await page.getByRole('tab', { name: 'Advance / Loan' }).click();
  };
  const cases: [route: string, open: () => Promise<void>, label: string, leave: () => Promise<void>][] = [
    ['/employees', press('+ New Employee'), 'Name', press('Back to employees')],
    ['/employees', press('+ New Employee'), 'Name', press('Cancel')],
    ['/employees', openAdvances, 'Reason', openPage('Dashboard')],
    ['/employees', press('+ New Employee'), 'Name', openPage('Employees')],
    ['/employees', openAdvances, 'Reason', press('Edit Employee')],
    ['/expenses', press('+ New Expense'), 'Notes', press('Back to expenses')],
    ['/expenses', press('+ New Expense'), 'Notes', press('Cancel')],
    ['/expenses', press('+ New Expense'), 'Notes', openPage('Expenses')],
    ['/employees', openAdvances, 'Reason', press('Attendance Entry')],
    ['/masters', openBrand, 'Brand name', () => page.keyboard.press('Escape')],
    ['/masters', openBrand, 'Brand name', press('Return to list')],
    [`/products/${id}?tab=variants`, press('Edit model rows'), 'Model of Belt', () => page.keyboard.press('Escape')],
    [`/products/${id}?tab=variants`, press('Edit model rows'), 'Model of Belt', pressBackTwice],
    ['/settings/printing/calibration', async () => undefined, 'Printer name', openPage('Dashboard')],
  ];
  for (const [route, open, label, leave] of cases) {
    await openRoute(page, route);
    await open();
    await field(page, label).fill('Asha');
    await leave();
    await button(page, 'Stay').click();
    await expect(button(page, 'Stay')).toBeHidden();
    await expect(field(page, label)).toHaveValue('Asha');
    await leave();
    await button(page, 'Leave').click();
    await expect(field(page, label)).toBeHidden();
  }
});

test('the back button and Settings ask once about a form that shares the address of its list', async ({
  page,
  computer,
}) => {
  await setUpComputer(computer);
  await signInAsAdministrator(page, computer);
  await page.getByRole('navigation').getByRole('link', { name: 'Employees' }).click();
  await button(page, '+ New Employee').click();
  await field(page, 'Name').fill('Asha');
  await page.goBack();
  await button(page, 'Stay').click();
  await expect(page).toHaveURL(/employees$/);
  await page.waitForTimeout(500);
  await expect(button(page, 'Stay')).toBeHidden();
  await page.goBack();
  await button(page, 'Leave').click();
  await expect(page).toHaveURL(/dashboard$/);

  await openRoute(page, '/employees');
  await button(page, '+ New Employee').click();
  await field(page, 'Name').fill('Asha');
  await page.getByRole('navigation').getByRole('link', { name: 'Settings' }).press('Enter');
  await button(page, 'Leave').press('Enter');
  await expect(field(page, 'Name'), 'a second Enter, before the question is read').toHaveValue('Asha');
  await button(page, 'Leave').click();
  await expect(page).toHaveURL(/shop-profile$/);
});

test('what was chosen, assigned or read from a bill is left only by choice', async ({ page, computer }) => {
  await setUpComputer(computer);
  await seedProduct(computer, 'Belt', [{}]);
  await signInAsAdministrator(page, computer);
  const changes: [route: string, change: () => Promise<void>][] = [
    ['/products/new', () => enterName(page, 'Category', 'Apparel')],
    [
      '/settings/pos/shortcuts',
      async () => {
        await button(page, 'Change shortcut for Customer').click();
        await page.keyboard.press('F9');
      },
    ],
    [
      '/purchases/ai',
      async () => {
        const bill = { name: 'bill.csv', mimeType: '', buffer: Buffer.from('1,Belt,4,90') };
        await page.locator('app-ai-purchase-page > input').setInputFiles(bill);
        await button(page, 'Process bill').click();
        await expect(button(page, 'Edit Quantity for Belt')).toBeVisible();
      },
    ],
  ];
  for (const [route, change] of changes) {
    await openRoute(page, route);
    await change();
    await page.getByRole('navigation').getByRole('link', { name: 'Dashboard' }).click();
    await button(page, 'Stay').click();
    await page.getByRole('navigation').getByRole('link', { name: 'Dashboard' }).click();
    await button(page, 'Leave').click();
    await expect(page).toHaveURL(/dashboard$/);
  }
});

test('the back button ends a stocktake only by choice', async ({ page, computer }) => {
  await setUpComputer(computer);
  const { skus } = await seedProduct(computer, 'Belt', [{ quantity: 2 }], { barcodeMode: 'PER_SKU' });
  await signInAsAdministrator(page, computer);
  await openRoute(page, '/suppliers');
  await expect(page).toHaveTitle(/Suppliers/);
  await openRoute(page, '/inventory');
  await button(page, 'Stocktake').click();
  await button(page, 'Start Stocktake').click();
  await page.getByLabel('Scan barcode').fill(skus[0]?.barcodeValue ?? '');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('group', { name: 'Scanned' })).toContainText('1');

  await page.goBack();
  await button(page, 'Keep Counting').click();
  await expect(button(page, 'Review Stocktake')).toBeVisible();
  await page.goBack();
  await button(page, 'Discard Count').click();
  await expect(page).toHaveURL(/dashboard$/);
});

test('opening stock that is left midway names the lines that are in stock', async ({ page, computer }) => {
  await setUpComputer(computer);
  for (const name of ['Belt', 'Cap', 'Scarf']) {
    await seedProduct(computer, name, [{}]);
  }
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer);
  await openRoute(page, '/products/ai-opening-stock');
  const sheet = { name: 'stock.csv', mimeType: '', buffer: Buffer.from('1,Belt,4,90\n2,Cap,5,60\n3,Scarf,6,70') };
  await page.locator('app-ai-purchase-page > input').setInputFiles(sheet);
  await button(page, 'Read Opening Stock').click();

  const firstAnswer = answerTo('inventory:create-opening-stock');
  await button(page, 'Apply Opening Stock').click();
  const deliver = await firstAnswer;
  await page.getByRole('navigation').getByRole('link', { name: 'Purchases' }).click();
  await button(page, 'Leave').click();
  await expect(page).toHaveURL(/purchases$/);
  deliver();

  await expect(page.getByText('Opening stock was not added completely.')).toContainText('Lines in stock: 1.');
  const stocked = await computer.bridge.inventory.getStockSummary();
  expect(stocked.filter((sku) => sku.quantityOnHand > 0)).toHaveLength(1);
});

test('a counted drawer and the quantities of variants are dropped only by choice', async ({ page, computer }) => {
  await setUpComputer(computer);
  await seedProduct(computer, 'Polo Tee', [{ color: 'Red' }]);
  await openTill(page, computer);
  for (const [route, title] of [
    ['/suppliers', /Suppliers/],
    ['/products', /Products/],
    ['/pos', /POS/],
  ] as const) {
    await openRoute(page, route);
    await expect(page).toHaveTitle(title);
  }
  await button(page, 'Close POS').click();
  await button(page, 'Close Shift').click();
  await field(page, '₹500 notes').fill('2');
  expect(await asksBeforeClosing(page)).toBe(true);
  await page.goBack();
  await button(page, 'Stay').click();
  await expect(field(page, '₹500 notes')).toHaveValue('2');
  await page.goBack();
  await button(page, 'Leave').click();
  await expect(page).toHaveURL(/suppliers$/);

  await openRoute(page, '/purchases/new');
  await addLine(page, 'Polo Tee');
  await button(page, 'Select Variants').click();
  await enterByHand(page.getByRole('dialog').getByRole('textbox', { name: 'Color' }), 'Red');
  await field(page, 'Qty for Red / General').fill('4');
  await button(page, 'Close variant editor').click();
  await button(page, 'Stay').click();
  await expect(field(page, 'Qty for Red / General')).toHaveValue('4');
  await button(page, 'Close variant editor').click();
  await button(page, 'Leave').click();
  await expect(button(page, 'Select Variants')).toBeVisible();
});
