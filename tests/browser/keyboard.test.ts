// What every desktop program lets the keyboard do. Tests that fill and click fields would not miss it.
import { expect, test } from '../support/application.ts';
import { seedMaster, seedProduct } from '../support/catalogue-over-bridge.ts';
import { button, field } from '../support/controls.ts';
import { FINGER_MS, pressKeys } from '../support/keyboard.ts';
import { openRoute, setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';
import { StockRoom } from '../support/stock-room.ts';
import { billsOf, openTill, stockUnits } from '../support/till.ts';

test('a purchase is entered without a mouse', async ({ page, computer }) => {
  await setUpComputer(computer);
  await computer.bridge.suppliers.create({ supplierName: 'Bombay Textiles' });
  await computer.bridge.suppliers.create({ supplierName: 'Om Creations' });
  await signInAsAdministrator(page, computer, '/purchases/new');
  const type = (text: string) => page.keyboard.type(text, { delay: FINGER_MS });

  await field(page, 'Supplier').focus();
  await type('om');
  await pressKeys(page, 'Tab', 'Shift+Tab');
  // It stands inside "Bombay", but nobody has typed that name.
  await type('bay');
  await pressKeys(page, 'Tab');
  await page.locator('app-expense-type-picker').getByRole('button').press('Enter');
  await type('pack');
  await pressKeys(page, 'Enter', 'Tab', 'Tab');
  await type('70');
  await expect(field(page, 'Value')).toHaveValue('70');

  await pressKeys(page, 'Control+s');
  await expect(page).toHaveURL(/edit$/);
  const saved = { supplierName: 'Om Creations', expenses: [{ expenseTypeName: 'Packing', value: 70 }] };
  expect(await computer.bridge.purchases.search()).toMatchObject([saved]);
});

test('a purchase is entered by mouse and keys in turn, and kept for an article that is yet to be created', async ({
  page,
  computer,
}) => {
  await setUpComputer(computer);
  await computer.bridge.suppliers.create({ supplierName: 'Shreeganesh Textiles' });
  await seedProduct(computer, 'Kurta', [{}]);
  await seedProduct(computer, 'Saree', [{}]);
  await page.setViewportSize({ width: 1366, height: 657 });
  await signInAsAdministrator(page, computer, '/purchases/new');

  await field(page, 'Supplier').click();
  await page.keyboard.type('ganesh', { delay: FINGER_MS });
  await page.getByText('Shreeganesh Textiles').dblclick({ delay: FINGER_MS });
  await pressKeys(page, 'Tab');
  await page.keyboard.type('B-7', { delay: FINGER_MS });
  await field(page, 'Add product').click();
  // The page scrolls under its second click.
  await page.getByRole('option', { name: 'Saree' }).dblclick({ delay: FINGER_MS });
  await page.keyboard.type('vest', { delay: FINGER_MS });
  await button(page, 'Review Purchase').click();
  await expect(page.getByText('"vest" is typed, but not added.')).toBeVisible();

  await button(page, 'Save Draft').click();
  await expect(page.getByText('Left out without a quantity: Saree, vest.')).toBeVisible();
  const saved = { supplierName: 'Shreeganesh Textiles', supplierInvoiceNumber: 'B-7' };
  expect(await computer.bridge.purchases.search()).toMatchObject([saved]);
});

test('a screen that was just opened scrolls, and a list changes by an arrow key', async ({ page, computer }) => {
  await signInAsAdministrator(page, computer);
  await page.setViewportSize({ width: 1100, height: 500 });
  await page.getByRole('link', { name: 'Settings' }).press('Enter');
  const settings = page.getByRole('group', { name: 'Settings page' });
  await expect(settings).toBeFocused();
  await expect(field(page, 'GSTIN')).toBeVisible();
  await pressKeys(page, 'End');
  await expect.poll(() => settings.evaluate((content) => content.scrollTop)).toBeGreaterThan(0);

  await openRoute(page, '/sales');
  await field(page, 'Date range').press('ArrowDown');
  await expect(field(page, 'Date range')).toHaveValue('YESTERDAY');
  await openRoute(page, '/products/new');
  await field(page, 'Product type').press('ArrowDown');
  await expect(field(page, 'Product type')).toHaveValue('VARIANT');
});

test('a dialog takes the focus to its first free field', async ({ page, computer }) => {
  const room = await StockRoom.open(computer);
  const polo = await room.product('Polo', { color: 'Red', sizes: ['M'] });
  await room.openingStock(polo, 1);
  await signInAsAdministrator(page, computer, `/products/${polo.id}`);
  await page.getByRole('tab', { name: 'Variants' }).click();
  await page.getByRole('button', { name: /^No Model/ }).click();
  await page.getByRole('button', { name: /^Red/ }).click();
  await button(page, 'Add stock').press('Enter');
  await expect(field(page, 'Qty')).toBeFocused();
  await page.keyboard.type('7');
  await expect(field(page, 'Qty')).toHaveValue('7');
  await button(page, 'Cancel').click();

  await openRoute(page, '/purchases/new');
  await field(page, 'Add product').pressSequentially('polo', { delay: FINGER_MS });
  await pressKeys(page, 'Enter');
  await expect(button(page, 'Select Variants')).toBeVisible();
  await pressKeys(page, 'Control+s');
  await expect(page.getByRole('alert')).toBeVisible();
  await button(page, 'Select Variants').press('Enter');
  await expect(field(page, 'Qty')).toBeFocused();
});

test('the focus stays in a drawer whose row is deleted', async ({ page, computer }) => {
  await setUpComputer(computer);
  await seedMaster(computer, 'COLOR', 'Blue');
  await signInAsAdministrator(page, computer, '/masters');
  await page.getByRole('region', { name: 'Colors' }).getByRole('button', { name: 'Manage' }).click();
  await button(page, 'Delete Blue').press('Enter');
  await button(page, 'Delete').click();
  await expect(page.getByText('Color deleted successfully.')).toBeVisible();
  await pressKeys(page, 'Tab');
  await expect(page.locator('app-drawer :focus')).toHaveCount(1);
});

test('Tab leaves a tree of labels, and the focus outlives a print', async ({ page, computer }) => {
  const room = await StockRoom.open(computer);
  await room.openingStock(await room.product('Kurta'), 60);
  await signInAsAdministrator(page, computer, '/barcode-center');
  await button(page, 'Expand All').click();
  const rows = page.getByRole('treeitem');

  await rows.first().focus();
  await pressKeys(page, 'PageDown', 'PageDown', 'PageDown', 'Space');
  await expect(page.getByText('1 selected')).toBeVisible();
  await pressKeys(page, 'Shift+Tab');
  await expect(page.getByRole('treeitem').and(page.locator(':focus'))).toHaveCount(0);

  await button(page, 'Print All Pending').press('Enter');
  await button(page, 'Print 60 Labels').press('Enter');
  await expect(page.getByText('All labels are printed')).toBeVisible();
  await expect(page.locator('main :focus')).toHaveCount(1);
});

test('Enter presses the button that has the focus in a dialog of the till', async ({ page, computer }) => {
  await setUpComputer(computer);
  const till = await openTill(page, computer);
  await expect(button(page, 'Remove'), 'without a line').toBeDisabled();
  await till.add(...(await stockUnits(computer, 'Cap', 100, 1)));
  await till.press('Delete');
  await till.dialog('Remove selected item?').getByRole('button', { name: 'Cancel' }).press('Enter');
  await expect(till.dialog('Remove selected item?')).toBeHidden();
  await expect(till.lines).toHaveCount(1);

  await till.payExactCash();
  const [bill] = await billsOf(computer);
  const exchange = till.dialog('Exchange');
  const cancel = exchange.getByRole('button', { name: 'Cancel' });
  const findBill = async () => {
    await till.press('F7');
    await till.enter(bill?.invoice_number);
  };
  await findBill();
  await till.press('1');
  await expect(exchange.getByRole('checkbox')).toBeChecked();
  await cancel.press('Enter');
  await expect(exchange).toBeHidden();
  await findBill();
  await till.press('1', 'Enter');
  await expect(exchange).toContainText('Exchange Credit Issued');
  expect((await computer.bridge.pos.getSale(bill?.id ?? '')).exchanges).toHaveLength(1);

  // Now that nothing is left to return, "Cancel" has the focus, and a late Enter must not close the dialog.
  await till.press('Escape');
  await findBill();
  await expect(cancel).toBeFocused();
  await till.press('Enter');
  await expect(exchange).toBeVisible();
  await till.press('Escape');

  await button(page, 'Cash Movement').click();
  await field(page, 'Or enter reason').fill('Change');
  await field(page, 'Amount').fill('50');
  await button(page, 'Cash In').click();
  await expect(button(page, 'Cash In')).toHaveAttribute('aria-pressed', 'true');
  await till.press('Enter');
  await expect(page.getByRole('heading', { name: 'Confirm Cash In' })).toBeVisible();
});

test('Space presses the button that somebody went to at the till, or completes the payment', async ({
  page,
  computer,
}) => {
  await setUpComputer(computer);
  const till = await openTill(page, computer);
  await till.add(...(await stockUnits(computer, 'Saree', 950, 1)));
  await till.press('F6');
  await button(page, '₹ Discount').press('Space');
  await field(page, 'Adjustment value').pressSequentially('100', { delay: FINGER_MS });
  await till.press('Enter');
  await expect(till.payable).toHaveText('₹850.00');

  const payment = till.dialog('Payment');
  await till.press('Space', 'ArrowDown', 'Enter');
  await payment.getByRole('button', { name: 'Split Cash + UPI' }).press('Space');
  await expect(payment).toContainText('Split Payment Details');
  await payment.getByRole('button', { name: 'Cancel' }).press('Space');
  await expect(payment).toBeHidden();
  await till.press('Delete', 'Space');
  await till.dialog('Remove selected item?').getByRole('button', { name: 'Cancel' }).press('Space');
  await expect(till.lines).toHaveCount(1);
  expect(await billsOf(computer)).toEqual([]);

  await till.press('Space', 'Enter', 'Tab', 'Space');
  await expect(till.lines).toHaveCount(0);
  expect(await billsOf(computer)).toMatchObject([{ payment_mode: 'CASH' }]);
});

test('a held Backspace stops at the empty field, and marked text opens no row', async ({ page, computer }) => {
  await setUpComputer(computer);
  await seedMaster(computer, 'CATEGORY', 'Kurtas');
  await seedProduct(computer, 'Cotton Shirt', [{}]);
  await signInAsAdministrator(page, computer, '/products');

  const name = page.getByRole('cell').getByText('Cotton Shirt');
  const dragOverName = async (distance: number, slip = 0) => {
    const { x, y, height } = (await name.boundingBox()) ?? { x: 0, y: 0, height: 0 };
    await page.mouse.move(x + 1, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + 1 + distance, y + height / 2 + slip, { steps: 4 });
    await page.mouse.up();
  };
  // A hurried click.
  await dragOverName(8, 9);
  await expect(page).toHaveURL(/products\/./);
  await page.goBack();
  await dragOverName(60);
  expect(await page.evaluate(() => getSelection()?.toString())).toContain('otton');

  await button(page, 'New Product').click();
  await field(page, 'Category').pressSequentially('kurt', { delay: FINGER_MS });
  await pressKeys(page, 'Enter');
  await expect(button(page, 'Remove Kurtas')).toBeVisible();
  await field(page, 'Category').pressSequentially('ap', { delay: FINGER_MS });
  for (let repeat = 0; repeat < 5; repeat++) {
    await page.keyboard.down('Backspace');
  }
  await page.keyboard.up('Backspace');
  await expect(field(page, 'Category')).toHaveValue('');
  await expect(button(page, 'Remove Kurtas')).toBeVisible();
});
