import { expect, test } from '../support/application.ts';
import { button } from '../support/controls.ts';
import { holdAnswers } from '../support/held-answers.ts';
import { startShopNetwork } from '../support/network.ts';
import { manualRow } from '../support/sales.ts';
import { EMPLOYEE_PIN, openRoute, setUpComputer, signInAsEmployee } from '../support/sign-in.ts';
import { billsOf, openTill, replacementLabel, stockUnits, Till } from '../support/till.ts';

const PRINT_FAILED = 'Receipt printing failed. Reprint available.';

test.beforeEach(({ computer }) => setUpComputer(computer));

test('a whole sale needs no mouse and stands without a printer', async ({ page, computer }) => {
  const shirts = await stockUnits(computer, 'Cotton Shirt', 499);
  await signInAsEmployee(page, computer, 'CASHIER_BILLING', '/pos');
  const till = new Till(page);

  await expect(page.getByLabel('₹500 notes')).toBeFocused();
  await till.press('Escape', 'F2', 'Control+t');
  await expect(till.status).toContainText('Opening cash is required before cash operations.');
  await till.enter('2');
  await expect(till.status).toContainText('Shift OPEN · ₹1,000.00');
  await expect(page.getByRole('tab')).toHaveCount(1);

  await till.add(...shirts);
  await till.press('F6');
  await till.enter('10');
  await expect(till.payable).toHaveText('₹898.20');
  await till.press('Space', 'Space');
  await page.keyboard.type('1x000');
  await expect(till.dialog('Payment')).toContainText(/Balance\s*₹101.80/);
  await till.press('Space');

  await expect(till.status.getByRole('alert')).toHaveText(PRINT_FAILED);
  await expect(till.status).toContainText('Shift OPEN · ₹1,898.20');
  await expect(page.getByRole('tab')).toContainText('New Bill (1)');
  expect(await billsOf(computer)).toMatchObject([{ grand_total: 898.2, workflow_status: 'COMPLETED' }]);
  for (const { barcode } of shirts) {
    await till.enter(barcode);
    await expect(till.dialog('Already Sold')).toBeVisible();
    await till.press('Enter');
    await expect(till.scanField).toBeFocused();
  }
});

test('scans that come faster than their lookups all land, in order, before the payment opens', async ({
  page,
  computer,
}) => {
  const units = await stockUnits(computer, 'Ankle Socks', 100, 30);
  const till = await openTill(page, computer);

  await till.burst(units.map(({ barcode }) => `${barcode}\n`).join(''));
  await till.press('Space');

  await expect(till.dialog('Payment')).toContainText('₹3,000.00');
  await expect(till.lines.locator('td:nth-child(2)')).toHaveText(units.map(({ barcode }) => barcode));
});

test("a customer's code pays no bill, changes no quantity and confirms no return", async ({ page, computer }) => {
  const [socks, otherSocks] = await stockUnits(computer, 'Ankle Socks', 100);
  const [belt] = await stockUnits(computer, 'Belt', 300);
  const till = await openTill(page, computer);

  await till.burst(`${socks?.barcode}\n+ \n `);
  await expect(till.lines).toHaveCount(1);
  await till.add(belt);
  expect(await billsOf(computer)).toEqual([]);

  await till.payExactCash();
  const [bill] = await billsOf(computer);
  expect(bill?.grand_total).toBe(400);
  await till.press('F7');
  await till.burst(`${bill?.invoice_number}\n1\n`);
  await expect(till.dialog('Exchange')).toContainText('Ankle Socks');
  await till.press('Escape');
  await till.add(otherSocks);
  expect((await computer.bridge.pos.getSale(bill?.id ?? '')).exchanges).toEqual([]);
});

test('what the cashier has just done answers at the scan field and at the amount', async ({ page, computer }) => {
  const [belt] = await stockUnits(computer, 'Belt', 300);
  const till = await openTill(page, computer);
  const payment = page.getByRole('button', { name: 'Payment' });
  const place = await payment.boundingBox();

  await till.enter('99999999');
  await expect(till.scanField).toHaveAttribute('aria-invalid', 'true');
  await till.press('Escape', 'Delete');
  await expect(till.scanField).not.toHaveAttribute('aria-invalid');

  await till.add(belt);
  await expect(payment).toHaveClass(/om-btn--primary/);
  expect(await payment.boundingBox()).toEqual(place);
  await till.payExactCash();
  await expect(page.locator('app-bill-preview app-amount-display')).toHaveClass('paid');
  await expect(payment).not.toHaveClass(/om-btn--primary/);
});

test('search, quantities, damaged and manual items are worked by key', async ({ page, computer }) => {
  const [damaged] = await stockUnits(computer, '1020 Silk Kurta', 1000, 4);
  const [hanky] = await stockUnits(computer, 'Handkerchief', 50, 9, { barcodeMode: 'PER_SKU' });
  await computer.bridge.inventory.createAdjustment({
    productItemId: damaged?.productItemId ?? '',
    targetStatus: 'DAMAGED',
  });
  const till = await openTill(page, computer);

  await till.press('1', '0', '2', '0', 'Space');
  await page.keyboard.type('kurta');
  await expect(page.getByRole('option', { name: /Silk Kurta.*Stock 3/ })).toBeVisible();
  await till.press('Enter');
  await expect(till.lines).toHaveCount(1);
  await till.press('F5');
  await till.enter('9');
  await expect(till.status).toContainText('Only 3 items available.');
  await till.press('F5', 'ArrowUp', 'Enter');
  await expect(till.payable).toHaveText('₹2,000.00');

  await till.add(hanky);
  await till.press('Tab');
  await page.keyboard.type('3');
  await till.press('F1');
  await till.enter(hanky?.barcode);
  await expect(till.payable).toHaveText('₹2,200.00');

  await till.enter(damaged?.barcode);
  await expect(till.dialog('Damaged Item')).toBeVisible();
  await till.press('Enter', 'Tab', 'Tab', 'Space');
  await expect(till.lines.last()).toContainText('Damaged');

  await till.press('F12');
  for (const text of ['2.5 m lining', '2', '12.5']) {
    await till.enterByHand(text);
  }
  await till.press('F12');
  await expect(till.lines.last()).toContainText('2.5 m lining');
  await expect(till.payable).toHaveText('₹3,225.00');

  await till.press('Tab', 'Tab', 'Home', 'Delete', 'Enter');
  await expect(till.payable).toHaveText('₹1,225.00');
  await expect(till.scanField).toBeFocused();

  await till.press('F12');
  await till.enterByHand('Bag');
  await till.press('Enter', '9', 'F12', 'Space');
  await expect(till.dialog('Not on this bill')).toContainText('Bag');
  await till.press('Escape');
  await expect(page.getByLabel('Item price')).toBeFocused();
  await till.press('F12', 'Space', 'Delete');
  await expect(till.dialog('Payment')).toContainText('₹1,225.00');
  await till.press('Escape', 'F12');
  await expect(page.getByLabel('Item name')).toBeFocused();
  await till.press('F12');
  await expect(till.scanField).toBeFocused();

  await till.enter('8907654321098');
  await till.press('F12', 'Escape');
  await expect(till.scanField).toBeFocused();
  await expect(till.missedScans, 'Esc leaves the row only').toHaveText(['8907654321098']);
});

test('a replacement label that is scanned again asks how many more', async ({ page, computer }) => {
  await stockUnits(computer, 'Wool Scarf', 250, 4);
  const barcode = await replacementLabel(computer);
  const till = await openTill(page, computer);
  const question = till.dialog('Shared barcode scanned again');
  await till.add({ barcode });

  await till.enter(barcode);
  await expect(question).toContainText('Wool Scarf is already in this bill. Add more quantity?');
  await till.press('F8', 'Tab', 'Escape');
  await expect(till.scanField).toBeFocused();

  await till.enter(barcode);
  await expect(question).toBeVisible();
  await till.press('Enter');
  await till.enter('9');
  await expect(till.status).toContainText('Only 3 items available.');
  await till.press('Backspace');
  await till.enter('3');
  await expect(till.payable).toHaveText('₹1,000.00');
  await expect(till.scanField).toBeFocused();
  await till.payExactCash();
});

test('open bills survive a restart, hold their items and lose those sold elsewhere', async ({ page, computer }) => {
  const [first, second, soldElsewhere] = await stockUnits(computer, 'Linen Trousers', 900, 3);
  const till = await openTill(page, computer);
  await till.add(first);
  await till.press('Control+t');
  await till.add(second, soldElsewhere);

  await page.goto('about:blank');
  await computer.restart();
  await setUpComputer(computer);
  const match = await computer.bridge.pos.lookupBarcode(soldElsewhere?.barcode ?? '');
  const row = { productId: match?.productId ?? '', skuId: match?.skuId ?? '', unitPrice: 900, sellOverride: false };
  const productItemIds = [soldElsewhere?.productItemId ?? ''];
  await computer.bridge.pos.completeSale({
    items: [{ ...row, lineType: 'INVENTORY', originalStockStatus: 'AVAILABLE', productItemIds }],
    cashier: 'Asha',
    paymentMode: 'UPI',
  });
  await signInAsEmployee(page, computer, 'ADMIN', '/pos');

  await expect(till.status).toContainText('1 unavailable saved item(s) were removed.');
  await expect(till.lines).toContainText([second?.barcode ?? '']);
  await till.enter(first?.barcode);
  await expect(till.status).toContainText('Item is already reserved in New Bill 1.');
  await till.press('Control+Tab');
  await expect(till.lines).toContainText([first?.barcode ?? '']);
  await till.press('Alt+2', 'Control+w', 'Tab', 'Enter');
  await expect(page.getByRole('tab')).toHaveCount(1);
  await expect(till.lines).toContainText([first?.barcode ?? '']);
  await till.enter(soldElsewhere?.barcode);
  await expect(till.dialog('Already Sold')).toContainText('sell it by its name');
});

test('a bill goes from the billing counter to the cashier, who takes cash and UPI', async ({ page, computer }) => {
  const units = await stockUnits(computer, 'Denim Jacket', 500);
  const till = await openTill(page, computer, 'BILLING');
  await till.add(...units);
  await till.press('1', '1', 'Space');
  await expect(till.scanField, 'the beginning of a name').toHaveValue('11 ');
  await till.press('Escape', 'Space', 'Space');
  await expect(till.status).toContainText('created and sent for payment');
  const [bill, ...others] = await computer.bridge.pos.paymentQueue();
  expect(others).toEqual([]);

  await openTill(page, computer, 'CASHIER');
  await till.enter(bill?.invoiceNumber);
  await expect(page.getByRole('button', { name: 'Payment' })).toBeEnabled();
  await expect(till.payable).toHaveText('₹1,000.00');
  await till.press('F8', 'Control+6');
  await page.keyboard.type('400');
  await expect(page.getByRole('button', { name: 'Complete & Print' })).toBeDisabled();
  await till.press('Tab', 'Space', 'Tab', 'Space');

  await expect(till.status).toContainText(`${bill?.invoiceNumber} paid successfully. ${PRINT_FAILED}`);
  await expect(page.getByText('Ready to Scan Bill')).toBeVisible();
  expect((await computer.bridge.pos.salesHistory()).summary).toMatchObject({ cash_total: 400, upi_total: 600 });
});

test('a cashier on another computer follows the queue, and pays no bill that has left it', async ({
  page,
  computer,
  newComputer,
}) => {
  const counter = newComputer();
  await startShopNetwork(computer, counter);
  const answerTo = await holdAnswers(page);
  const { pos } = computer.bridge;
  const submitBill = (price: number) => pos.createBill({ items: [manualRow(price)], cashier: 'Asha' });
  const till = await openTill(page, counter, 'CASHIER');

  const first = await submitBill(100);
  await expect(till.payable).toHaveText('₹100.00');
  await submitBill(900);
  await till.press('F8', 'Enter');
  await expect(till.dialog('Payment')).toContainText('₹100.00');
  await pos.cancelSale(first.saleId);

  await expect(till.status).toContainText('This bill is not awaiting payment.');
  await till.press('F8', 'Enter', 'Space');
  await expect(page.getByText('press Esc for the next bill')).toBeVisible();
  await till.press('Escape');
  await expect(till.payable).toHaveText('₹900.00');
  await till.press('F8', 'Enter', 'Space');
  await expect(page.getByText('Ready to Scan Bill')).toBeVisible();
  expect(await pos.getCashSession()).toMatchObject({ cashSales: 900 });

  await submitBill(200);
  await submitBill(300);
  await expect(till.payable).toHaveText('₹200.00');
  const paid = answerTo('pos:record-payment');
  await till.press('F8', 'Enter', 'Space');
  const deliver = await paid;
  deliver();
  await expect(till.status).toContainText('paid successfully.');
  await expect(till.payable).toHaveText('₹300.00');
});

test('a barcode that was sold on two bills asks which one it comes back from', async ({ page, computer }) => {
  const [towel] = await stockUnits(computer, 'Bath Towel', 300, 2, { barcodeMode: 'PER_SKU' });
  const till = await openTill(page, computer);
  await till.add(towel);
  await till.payExactCash();
  const [older] = await billsOf(computer);
  await till.add(towel);
  await till.payExactCash();

  await till.press('F7');
  await till.enter(towel?.barcode);
  const candidates = till.dialog('Exchange').getByRole('button', { name: /₹300.00\s*Eligible/ });
  await expect(candidates).toHaveCount(2);
  // A late Enter chooses none, and the digit is no barcode.
  await till.press('Enter', '1', 'Tab', 'Tab', 'Enter');
  await expect(page.locator('[id^="exchange-row-"]')).toBeFocused();
  await till.press('Space', 'Enter');

  await expect(till.dialog('Exchange')).toContainText('Exchange Credit Issued');
  expect((await computer.bridge.pos.getSale(older?.id ?? '')).exchanges).toHaveLength(1);
});

test('the scanned item comes back for credit, and what a bill leaves of it is paid out', async ({ page, computer }) => {
  // The line lists its items by id, so the one with the greater id is never the first by chance.
  const sarees = await stockUnits(computer, 'Chanderi Saree', 800);
  const [kept, returned] = sarees.toSorted((one, other) => (one.productItemId < other.productItemId ? -1 : 1));
  const [dupatta] = await stockUnits(computer, 'Dupatta', 500);
  const till = await openTill(page, computer);
  await till.add(kept, returned);
  await till.payExactCash();

  await till.press('F7');
  await till.enter(returned?.barcode);
  await expect(page.locator('[id^="exchange-row-"]')).toBeFocused();
  await till.press('1', 'Enter', 'Enter');
  await expect(till.dialog('Exchange')).toContainText('Exchange Credit Issued');
  await expect(page.getByRole('button', { name: 'Find' })).toBeEnabled();
  const statusOf = async (barcode = '') => (await computer.bridge.pos.lookupBarcode(barcode))?.itemStatus;
  expect([await statusOf(kept?.barcode), await statusOf(returned?.barcode)]).toEqual(['SOLD', 'AVAILABLE']);

  const creditNumber = await till.dialog('Exchange').locator('h3 .om-code').innerText();
  await till.press('Control+2');
  await till.enter(creditNumber);
  await till.add(dupatta);
  await expect(till.payable).toHaveText('₹0.00');
  await till.press('Space', 'Enter', 'Space');
  await expect(till.dialog(/^Return ₹300.00 cash/).getByRole('button', { name: 'Yes' })).toBeFocused();
  await till.press('Enter');
  await expect(till.status).toContainText('Shift OPEN · ₹2,300.00');
  await expect(till.scanField).toBeFocused();
});

test('garments of one bill come back by their scans, one after another', async ({ page, computer }) => {
  const units = [];
  for (const name of ['Saree', 'Shawl', 'Kurta']) {
    units.push(...(await stockUnits(computer, name, 100, 1)));
  }
  const till = await openTill(page, computer);
  await till.add(...units);
  await till.payExactCash();

  await till.press('F7');
  for (const [position, unit] of [units[0], units[2]].entries()) {
    await till.enter(unit?.barcode);
    await expect(
      page.locator('[id^="exchange-row-"]').filter({ hasText: position === 0 ? 'Saree' : 'Kurta' }),
    ).toBeFocused();
    await till.press('Space', 'Enter');
    await expect
      .poll(async () => (await computer.bridge.pos.lookupBarcode(unit?.barcode ?? ''))?.itemStatus)
      .toBe('AVAILABLE');
    await expect(page.getByRole('button', { name: 'Find' })).toBeEnabled();
  }
  expect((await computer.bridge.pos.lookupBarcode(units[1]?.barcode ?? ''))?.itemStatus).toBe('SOLD');
});

test('an edit replaces a completed bill, and a cancellation restores its stock', async ({ page, computer }) => {
  const [removed, kept] = await stockUnits(computer, 'Polo Shirt', 600);
  const till = await openTill(page, computer);
  await till.add(removed, kept);
  await till.payExactCash();
  const [original] = await billsOf(computer);

  await till.press('F4');
  await till.enter(original?.invoice_number);
  await page.getByRole('button', { name: 'Load Bill for Edit' }).click();
  await page.getByRole('button', { name: 'Remove' }).click();
  await till.press('Enter');
  await expect(till.payable).toHaveText('₹600.00');
  await till.press('Space');
  await expect(till.dialog('Payment')).toContainText('Cash ₹1,200.00. Choose the same mode and hand back ₹600.00.');
  await till.press('Enter');
  await expect(till.dialog('Payment')).toContainText('Enter the whole cash amount, not the difference.');
  await till.press('Space');
  await expect(till.lines).toHaveCount(0);

  const replacement = (await billsOf(computer)).find(({ id }) => id !== original?.id);
  expect((await computer.bridge.pos.getSale(original?.id ?? '')).sale.workflow_status).toBe('CANCELLED');
  expect(replacement?.invoice_number).not.toBe(original?.invoice_number);
  await till.add(removed);

  await till.press('F11');
  await till.enter(replacement?.invoice_number);
  await page.getByRole('button', { name: 'Cancel Bill & Restore Stock' }).click();
  await expect(till.status).toContainText('cancelled. Sold inventory has been restored.');
  await till.add(kept);
});

test('a drawer that is short after a cash out and a refund closes only with a reason', async ({ page, computer }) => {
  const [cap] = await stockUnits(computer, 'Cap', 100);
  const [shirt] = await stockUnits(computer, 'Shirt', 400);
  const till = await openTill(page, computer);
  await till.add(cap, shirt);
  await till.payExactCash();

  await page.getByRole('button', { name: 'Cash Movement' }).click();
  await till.press('Tab');
  await till.enterByHand('Courier');
  await till.enter('250');
  await till.press('Enter');
  await expect(till.status).toContainText('Shift OPEN · ₹1,250.00');

  await openRoute(page, '/dashboard');
  await expect(till.scanField).toBeHidden();
  await openRoute(page, `/pos?exchange=${(await billsOf(computer))[0]?.invoice_number}`);
  await page.getByLabel(/^Select Cap/).check();
  await page.getByLabel('Return Amount (Cash)').check();
  await till.press('Enter');
  await expect(till.dialog('Exchange')).toContainText('Cash refund recorded in this shift.');
  await page.getByRole('button', { name: 'Cancel', exact: true }).click();

  await page.getByRole('button', { name: 'Close POS' }).click();
  await page.getByRole('button', { name: 'Close Shift' }).click();
  await page.getByLabel('₹500 notes').fill('2');
  await page.getByLabel('Coins').fill('140');
  await till.press('Enter');
  await expect(till.status).toContainText('Cash difference is -₹10.00. Enter a Difference Reason');
  await till.enterByHand('Change given twice');
  await expect(page).toHaveURL(/dashboard/);
  await expect(till.dialog('Shift closed. Short ₹10.00.').getByRole('button')).toBeFocused();
});

test('whoever double-clicks begins one bill, and may type a discount before its kind is chosen', async ({
  page,
  computer,
}) => {
  const [belt] = await stockUnits(computer, 'Belt', 300);
  const till = await openTill(page, computer);
  await till.add(belt);
  await button(page, 'Discount').click();
  await till.press('5', '0');
  for (let click = 0; click < 2; click++) {
    await button(page, '₹ Discount').click();
  }
  await till.press('Enter');
  await expect(till.payable).toHaveText('₹250.00');
  await button(page, 'New Bill (0)').dblclick();
  await expect(page.getByRole('tab')).toHaveCount(2);
});

test('nothing reaches the cart beneath the lock', async ({ page, computer }) => {
  const [first, second, third] = await stockUnits(computer, 'Kurti', 700, 3);
  const till = await openTill(page, computer);
  await till.add(first, second);

  await till.press('Control+l', 'F8', 'Control+w');
  const lock = till.dialog('Ormida locked');
  // To the lock a barcode is three wrong PINs. It drops digits during a check, so each check is waited for.
  for (const digits of third?.barcode.match(/\d{4}/g) ?? []) {
    await page.keyboard.type(digits.slice(0, 3));
    await expect(lock.getByRole('img', { name: 'PIN length: 3 of 4' })).toBeVisible();
    await page.keyboard.type(digits.slice(3));
    await expect(lock).toContainText('Incorrect PIN.');
  }
  await till.press('Enter');
  await page.keyboard.type(EMPLOYEE_PIN);

  await expect(till.scanField).toBeFocused();
  await expect(till.scanField).toHaveValue('');
  await expect(till.lines).toHaveCount(2);
  await expect(page.locator('app-dialog')).toHaveCount(0);
});

test('an edit carries the Return Cash, and the cancellation names the net refund', async ({ page, computer }) => {
  const till = await openTill(page, computer);
  const sale = { items: [manualRow(500)], cashier: 'Asha', paymentMode: 'UPI' as const, returnCashAmount: 100 };
  const { invoiceNumber } = await computer.bridge.pos.completeSale(sale);

  await till.press('F4');
  await till.enter(invoiceNumber);
  await page.getByRole('button', { name: 'Load Bill for Edit' }).click();
  await expect(page.locator('app-bill-preview')).toContainText(/Cash Return\s*-₹100.00/);
  await till.press('Space');
  await expect(till.dialog('Payment')).toContainText(
    'Also hand out ₹100.00 Return Cash, less what the old bill handed out.',
  );
  await expect(page.locator('#pos-payment-UPI')).toBeFocused();
  await till.press('Control+1');
  await expect(page.getByLabel('Cash Received')).toBeFocused();
  await expect(till.dialog('Payment')).not.toContainText('whole cash amount');
  await till.press('Space');
  await expect(till.status).toContainText('Shift OPEN · ₹1,400.00');
  await expect(till.status).not.toContainText('Printer Ready');

  await till.press('F11');
  await till.enter((await billsOf(computer))[0]?.invoice_number);
  await expect(till.dialog('Cancel completed bill')).toContainText(/Refund in cash\s*₹400.00/);
  await page.getByRole('button', { name: 'Cancel Bill & Restore Stock' }).click();
  await expect(till.status).toContainText('Shift OPEN · ₹1,000.00');
});
