import type { Locator } from '@playwright/test';
import { expect, test, type WithBridge } from '../support/application.ts';
import { holdAnswers } from '../support/held-answers.ts';
import { chooseMode } from '../support/network.ts';
import { manualRow } from '../support/sales.ts';
import { EMPLOYEE_PIN, setUpComputer, signInAsEmployee } from '../support/sign-in.ts';
import { FINGER_MS } from '../support/keyboard.ts';
import { billsOf, openTill, replacementLabel, stockUnits, Till } from '../support/till.ts';

test.beforeEach(({ computer }) => setUpComputer(computer));

test('a scan changes nothing in any dialog of the till, and is reported', async ({ page, computer }) => {
  test.slow();
  await stockUnits(computer, 'Wool Scarf', 250, 4);
  const sharedBarcode = await replacementLabel(computer);
  const [sold, onBill, damaged, stray] = await stockUnits(computer, 'Silk Saree', 5000, 4);
  const { pos, inventory } = computer.bridge;
  await inventory.createAdjustment({ productItemId: damaged?.productItemId ?? '', targetStatus: 'DAMAGED' });
  await signInAsEmployee(page, computer, 'ADMIN', '/pos');
  const till = new Till(page);
  const dialogs = page.locator('app-dialog');
  const button = (name: string) => page.getByRole('button', { name }).last();

  const state = async () => ({
    dialogs: await Promise.all((await dialogs.all()).map((dialog) => dialog.ariaSnapshot())),
    bill: [await till.lines.allInnerTexts(), await till.payable.innerText(), await till.scanField.inputValue()],
    books: [await billsOf(computer), await pos.getCashSession()],
  });
  const expectScanRefused = async (name: string | RegExp) => {
    await expect(till.dialog(name)).toBeVisible();
    await expect(till.scanWarning).toBeHidden();
    const before = await state();
    await till.burst(`${stray?.barcode}\n\n`);
    await expect(till.scanWarning, String(name)).toBeVisible();
    await expect.poll(state, String(name)).toEqual(before);
  };

  await expectScanRefused('Cash session');
  await till.enter('2');
  await expect(till.missedScans).toHaveText([stray?.barcode ?? '']);
  await till.leaveOffMissed();
  await till.add(sold);
  await till.payExactCash();
  const { invoiceNumber } = await pos.completeSale({
    items: Array.from({ length: 9 }, () => manualRow(100)),
    cashier: 'Asha',
    paymentMode: 'UPI',
  });
  await till.add(onBill, { barcode: sharedBarcode });

  const keys =
    (...pressed: string[]) =>
    () =>
      till.press(...pressed);
  const scan = (barcode?: string) => () => till.enter(barcode);
  const click = (name: string) => () => button(name).click();
  const focus = (label: string | RegExp) => () => dialogs.getByLabel(label).first().focus();
  const see = (text: string) => () => expect(dialogs.last()).toContainText(text);
  const present = () =>
    dialogs
      .getByLabel(/^Present/)
      .first()
      .check();
  const untilRowIsTicked = () => expect(button('Generate Receipt')).toBeEnabled();
  const reason = async () => void (await page.locator('#pos-movement-reason').selectOption({ label: 'Transport' }));
  const cases: [dialog: string | RegExp, ...steps: (() => Promise<void>)[]][] = [
    ['Payment', keys('Space')],
    ['Payment', keys('Space', 'Enter')],
    ['Payment', keys('Space', 'Control+3')],
    ['Payment', keys('Space', 'Control+5')],
    ['Payment', keys('Space', 'Control+6')],
    ['Bill Adjustment', keys('F6')],
    [/^Return ₹5.00/, keys('F6'), () => dialogs.getByText('Return Cash').click(), keys('5', 'Enter')],
    ['Remove selected item?', click('Remove')],
    ['Discard this bill?', keys('Control+w', 'Tab')],
    ['Already Sold', scan(sold?.barcode)],
    ['Damaged Item', scan(damaged?.barcode)],
    ['Shared barcode scanned again', scan(sharedBarcode)],
    ['Add shared-barcode quantity', scan(sharedBarcode), see('Add more quantity?'), keys('Enter')],
    ['Exchange', keys('F7'), scan(invoiceNumber), see('Store Credit'), keys('1'), untilRowIsTicked],
    ['Cancel completed bill', keys('F11'), scan(invoiceNumber), see('Total'), () => button('Restore Stock').focus()],
    ['Edit completed bill', keys('F4'), scan(invoiceNumber), see('Total'), () => button('Load Bill').focus()],
    ['Inventory Check', keys('F9', 'Tab')],
    ['Employee Attendance', click('Attendance'), focus(/^Reason/)],
    ['Employee Attendance', click('Attendance'), present, focus(/^Check In/)],
    ['Cash in or out', click('Cash Movement'), reason, focus('Or enter reason')],
    ['Cash in or out', click('Cash Movement'), reason, focus('Amount')],
    ['Cash in or out', click('Cash Movement'), reason, focus('Amount'), keys('5', 'Enter'), see('Confirm Cash Out')],
    ['Leave POS', click('Close POS'), keys('Tab')],
    ['Clear open bills?', click('Clear Open Bills'), keys('Tab')],
  ];
  const looksCodesUp = ['Exchange', 'Cancel completed bill', 'Edit completed bill', 'Inventory Check'];
  const missedAt = (name: string) =>
    looksCodesUp.includes(name) ? [] : [stray, ...(name === 'Already Sold' ? [sold] : [])];
  for (const [name, ...steps] of cases) {
    for (const step of steps) {
      await step();
    }
    await expectScanRefused(name);
    while ((await dialogs.count()) > 0) {
      await till.press('Escape');
    }
    const missed = missedAt(String(name)).map((unit) => unit?.barcode ?? '');
    await expect(till.missedScans, String(name)).toHaveText(missed);
    await till.leaveOffMissed();
  }

  await till.payExactCash();
  await button('Close POS').click();
  await button('Close Shift').click();
  await expectScanRefused('Cash session');
});

test('a scan is neither a quantity, a price, a PIN nor the name of a folder', async ({ page, computer }) => {
  const caps = await stockUnits(computer, 'Cap', 100, 6);
  const till = await openTill(page, computer);
  await till.add(caps.pop());
  const scanInto = async (field: Locator) => {
    await field.focus();
    const before = await field.inputValue();
    await till.burst(`${caps.pop()?.barcode}\n\n`);
    return before;
  };

  await till.press('F12');
  await till.enter('Hem');
  for (const [position, label] of ['Item name', 'Item quantity', 'Item price', 'Qty'].entries()) {
    const field = page.getByLabel(label, { exact: true });
    const before = await scanInto(field);
    await expect(till.payable, label).toHaveText(`₹${position + 2}00.00`);
    await expect(field).toHaveValue(before);
  }
  await till.press('F5');
  const quantityEditor = page.locator('#pos-quantity-editor');
  await scanInto(quantityEditor);
  await expect(quantityEditor).toBeHidden();
  await expect(till.payable).toHaveText('₹600.00');

  await till.press('Control+l');
  await expect(till.dialog('Ormida locked')).toBeVisible();
  await till.burst(`${EMPLOYEE_PIN}00000000\n`);
  await expect(till.scanWarning).toBeVisible();
  await expect(till.dialog('Ormida locked')).toBeVisible();
  await page.keyboard.type(EMPLOYEE_PIN);
  await expect(till.dialog('Ormida locked')).toBeHidden();
  await expect(till.payable).toHaveText('₹600.00');

  await till.press('Escape');
  const move = page.evaluate(() => (globalThis as WithBridge).ormidaDesktop.database.changeLocation());
  const folderName = page.getByLabel('Folder name');
  await folderName.focus();
  await till.enter('8907654321098');
  await expect(till.scanWarning).toBeVisible();
  await expect(folderName).toHaveValue('');
  await till.press('Escape');
  expect(await move).toMatchObject({ cancelled: true });
});

test('mouse, keys and scanner share a bill', async ({ page, computer }) => {
  const [kurta, other] = await stockUnits(computer, 'Kurta', 899);
  await stockUnits(computer, 'Polo Blue', 399, 1);
  await stockUnits(computer, 'Polo Red', 449, 4);
  const till = await openTill(page, computer);
  await till.add(kurta);

  await page.getByLabel('Qty', { exact: true }).click();
  await till.press('2', ...'polo');
  const red = page.getByRole('option', { name: 'Polo Red' });
  // Its second click finds the bill in place of the list.
  await red.dblclick({ delay: FINGER_MS });
  await expect(till.payable).toHaveText('₹1,797.00');
  await till.press('+');
  await expect(till.payable, 'one more polo').toHaveText('₹2,246.00');

  // The other hand presses the mouse before the last digit.
  await page.evaluate(() => {
    let keys = 0;
    window.addEventListener('keyup', ({ timeStamp }) => {
      if (++keys === 11) {
        window.dispatchEvent(Object.defineProperty(new Event('pointerdown'), 'timeStamp', { value: timeStamp }));
      }
    });
  });
  await till.enter(other?.barcode);
  await expect(till.payable).toHaveText('₹3,145.00');

  // On a small screen "Cancel" comes up under the pointer.
  await page.setViewportSize({ width: 1280, height: 665 });
  await page.getByRole('button', { name: 'Payment' }).dblclick({ delay: FINGER_MS });
  await expect(till.dialog('Payment')).toBeVisible();
  await till.press('Escape');

  await page.evaluate(() => {
    const hindi = { key: 'त', code: 'KeyL', ctrlKey: true, bubbles: true };
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', hindi));
  });
  await expect(till.dialog('Ormida locked')).toBeVisible();
});

test('a scan is no cash, however short or halting', async ({ page, computer }) => {
  const till = await openTill(page, computer);
  await till.add(...(await stockUnits(computer, 'Cap', 100, 1)));
  await till.press('Space', 'Enter');
  await expect(till.dialog('Payment')).toContainText('Cash Collection');

  const scans = [
    ['TS4521\n', 0],
    ['LP5113\n', 200],
    ['8907654321098\n\n', 200],
  ] as const;
  for (const [keys, halt] of scans) {
    await till.burst(keys, { halt });
    await page.waitForTimeout(halt);
    await expect(till.scanWarning).toBeVisible();
    await expect(page.locator(':focus')).toHaveValue('100.00');
    await till.press('Escape', 'Enter');
    await expect(till.scanWarning).toBeHidden();
  }
  await till.press('Escape', 'Escape');
  await expect(till.missedScans).toHaveText(scans.map(([keys]) => keys.trim()));
  expect(await billsOf(computer)).toEqual([]);
});

test('a scanner that sends no Enter bills what is known, and names the rest', async ({ page, computer }) => {
  const [first, second] = await stockUnits(computer, 'Cap', 100);
  const till = await openTill(page, computer);
  for (const code of ['8907654321098', first?.barcode ?? '', 'TS4521-XL', second?.barcode ?? '', 'LP5113']) {
    await till.burst(code);
    await page.waitForTimeout(600);
  }
  await expect(till.payable).toHaveText('₹200.00');
  await till.press('Space');
  await expect(till.dialog('Not on this bill').getByRole('listitem')).toHaveText([
    '8907654321098',
    'TS4521-XL',
    'LP5113',
  ]);
});

test('a scan is no PIN while a payment waits behind the lock', async ({ page, computer }) => {
  const [onBill, stray] = await stockUnits(computer, 'Cap', 100);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  const found = answerTo('pos:lookup-barcode');
  await till.enter(onBill?.barcode);
  const finishScan = await found;
  await till.press('Space', 'Enter', 'Space', 'Control+l');
  finishScan();

  await till.enter(stray?.barcode);
  await expect(till.scanWarning).toBeVisible();
  await page.keyboard.type(EMPLOYEE_PIN);
  await expect.poll(() => billsOf(computer)).toMatchObject([{ grand_total: 100 }]);
});

test('what is scanned behind a question about one garment holds back the payment', async ({ page, computer }) => {
  const [sold, first, next, last] = await stockUnits(computer, 'Kurta', 450, 4);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  await till.add(sold);
  await till.payExactCash();

  await till.add(first);
  const soldFound = answerTo('pos:lookup-barcode');
  await till.enter(sold?.barcode);
  const askAboutSold = await soldFound;
  await till.enter(next?.barcode);
  const nextFound = answerTo('pos:lookup-barcode');
  askAboutSold();
  await expect(till.dialog('Already Sold')).toBeVisible();
  const finishNext = await nextFound;
  await till.enter(last?.barcode);
  finishNext();
  await expect(till.scanWarning).toBeVisible();
  await till.enter(sold?.barcode);
  await till.press('Enter', 'Space');
  const question = till.dialog('Not on this bill');
  await expect(question.getByRole('listitem')).toHaveText([next, last, sold].map((unit) => unit?.barcode ?? ''));
  await till.press('5', '0', '0', 'Enter', 'Space', 'Escape');
  await till.add(next, last);
  await till.press('Space', 'Delete');
  await expect(till.dialog('Payment')).toContainText('₹1,350.00');
});

test('a held key is no scan, and no key acts behind Edit Bill', async ({ page, computer }) => {
  const till = await openTill(page, computer);
  await till.add(...(await stockUnits(computer, 'Cap', 100, 1)));

  await till.press('F4', 'F8', 'Control+t');
  await expect(page.locator('app-dialog')).toHaveText(/Edit completed bill/);
  await till.press('Escape', 'F6');
  await till.burst('11111111\n', { autoRepeat: true });

  await expect(till.dialog('Bill Adjustment')).toContainText('Percentage discount cannot exceed 100%.');
  await expect(till.scanWarning).toBeHidden();
  await expect(page.getByRole('tab')).toHaveCount(1);

  await till.press('Escape');
  await page.keyboard.down('F2');
  await page.keyboard.down('F2');
  await page.keyboard.up('F2');
  await till.press('Control+2');
  await expect(page.getByRole('tab')).toHaveCount(2);
});

test('what is scanned during a payment goes whole to the next bill, unless the payment fails', async ({
  page,
  computer,
}) => {
  const [first, during, straddling, unwanted] = await stockUnits(computer, 'Kurti', 700, 4);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  const pay = async () => {
    const answer = answerTo('pos:complete-sale');
    await till.press('Space', 'Enter', 'Space');
    return answer;
  };
  await till.add(first);

  const finishSale = await pay();
  await till.enter(during?.barcode);
  await page.keyboard.type(straddling?.barcode.slice(0, 3) ?? '');
  finishSale();
  await expect(till.dialog('Payment')).toBeHidden();
  await till.enter(straddling?.barcode.slice(3));
  await expect(till.lines.locator('td:nth-child(2)')).toHaveText([during?.barcode ?? '', straddling?.barcode ?? '']);
  expect(await billsOf(computer)).toMatchObject([{ grand_total: 700 }]);

  const lost = { productItemId: during?.productItemId ?? '', targetStatus: 'LOST' } as const;
  await computer.bridge.inventory.createAdjustment(lost);
  const refuseSale = await pay();
  await till.enter(unwanted?.barcode);
  refuseSale();
  await expect(till.scanWarning).toBeVisible();
  await expect(till.payable).toHaveText('₹1,400.00');
  await till.press('Escape', 'Escape', 'Control+1');
  await expect(till.missedScans, "of the next customer's bill").toHaveText([unwanted?.barcode ?? '']);
});

test("the till's keys act in the empty scan field, and a space in a name is text", async ({ page, computer }) => {
  await stockUnits(computer, 'Polo Blue', 100, 9);
  await stockUnits(computer, 'Polo Red', 500, 9);
  const till = await openTill(page, computer);
  const typeName = () => page.keyboard.type('polo ', { delay: 60 });

  await typeName();
  await expect(till.scanField).toHaveValue('polo ');
  await till.press('ArrowDown', 'Enter', '+', '+');
  await expect(till.payable).toHaveText('₹1,500.00');
  await expect(till.scanField).toHaveValue('');
  await till.press('Delete');
  await expect(till.dialog('Remove selected item?')).toContainText('3 × Polo Red');
  await till.press('Escape');

  await till.enter('zzz');
  await expect(till.status).toContainText('Barcode not found.');
  await till.press('Space');
  await expect(till.dialog('Payment')).toBeVisible();
});

test('a scan replaces a code that was left in the scan field, and takes no command before it for its beginning', async ({
  page,
  computer,
}) => {
  const [jacket] = await stockUnits(computer, 'Jacket', 1999, 2);
  const till = await openTill(page, computer);
  await till.enter('999999999999');
  await expect(till.status).toContainText('Barcode not found.');
  await till.scanField.click();
  await till.enter(jacket?.barcode);
  await expect(till.payable).toHaveText('₹1,999.00');

  await till.burst('+LP511-32-IND\n');
  await expect(till.missedScans).toHaveText(['999999999999', 'LP511-32-IND']);
});

test('what is typed before the shift has been read does not start one', async ({ page, computer }) => {
  const answerTo = await holdAnswers(page);
  const answer = answerTo('pos:get-cash-session');
  await signInAsEmployee(page, computer, 'ADMIN', '/pos');
  const till = new Till(page);
  const showShift = await answer;
  await page.keyboard.type('polo', { delay: 60 });
  showShift();
  await expect(till.dialog('Cash session')).toBeVisible();
  await expect(till.scanWarning).toBeVisible();

  await till.press('Enter');
  await expect(till.status).toContainText('No shift is open. Count the drawer');
  await till.press('Enter');
  await expect(till.status).toContainText('Shift OPEN');
});

test('a quantity edit is finished before the payment opens', async ({ page, computer }) => {
  const [sock] = await stockUnits(computer, 'Socks', 100, 5);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  await till.add(sock);

  const answer = answerTo('pos:get-available-product-items');
  await till.press('F5', '3', 'Space');
  const finishEdit = await answer;
  await expect(till.dialog('Payment')).toBeHidden();
  finishEdit();
  await expect(till.dialog('Payment')).toContainText('₹300.00');
});

test('keys that fingers roll over all count', async ({ page, computer }) => {
  const [sock] = await stockUnits(computer, 'Socks', 100, 5);
  const till = await openTill(page, computer);
  await till.add(sock);
  const roll = async (...keys: string[]) => {
    await Promise.all([...keys.map((key) => page.keyboard.down(key)), ...keys.map((key) => page.keyboard.up(key))]);
    await page.waitForTimeout(FINGER_MS);
  };

  await roll('F5', '3', 'Enter');
  await expect(till.payable).toHaveText('₹300.00');
  await roll('F8', 'Enter');
  await expect(till.dialog('Payment')).toContainText('Cash Collection');
});

test('what is done while the till is busy happens once it is free', async ({ page, computer }) => {
  const [first, second, third, last] = await stockUnits(computer, 'Kurta', 450, 4);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  const actions = page.getByRole('group', { name: 'POS actions' });
  await till.add(first);

  const saved = answerTo('pos:record-cash-movement');
  await actions.getByRole('button', { name: 'Cash Movement' }).click();
  await till.press('Tab');
  await till.enterByHand('Tea');
  await till.enterByHand('60');
  await till.press('Enter');
  const finishMovement = await saved;
  await till.press('Space', 'Enter');
  finishMovement();
  await expect(till.dialog('Payment')).toContainText('Cash Collection');

  const paid = answerTo('pos:complete-sale');
  await till.press('Space');
  const finishSale = await paid;
  await till.enter(second?.barcode);
  await actions.getByRole('button', { name: 'Payment' }).click({ force: true });
  await till.press('Control+3');
  finishSale();
  await expect(till.dialog('Payment')).toContainText('₹450.00');
  await till.press('Space');
  await expect(till.lines).toHaveCount(0);

  const found = answerTo('pos:lookup-barcode');
  await till.enter(third?.barcode);
  const finishScan = await found;
  await actions.getByRole('button', { name: 'Remove' }).click({ force: true });
  finishScan();
  await expect(till.dialog('Remove selected item?')).toBeVisible();

  await till.press('Escape');
  const counted = answerTo('pos:get-available-product-items');
  await till.press('+');
  const finishCount = await counted;
  await till.press('F5', '1');
  await page.waitForTimeout(100);
  await till.burst(`${last?.barcode}\n\n`);
  finishCount();
  await expect(till.payable, 'each of them once').toHaveText('₹900.00');
});

test('keys typed ahead in a dialog wait for the bill that it finds', async ({ page, computer }) => {
  const units = await stockUnits(computer, 'Stole', 600, 3);
  const scarves = await stockUnits(computer, 'Scarf', 300, 1);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  for (const goods of [units.slice(0, 1), units.slice(1, 2), [...units.slice(2), ...scarves]]) {
    await till.add(...goods);
    await till.payExactCash();
  }
  const numbers = (await billsOf(computer)).map((bill) => bill.invoice_number).toSorted();
  const statusOf = async (number = '') =>
    (await billsOf(computer)).find((bill) => bill.invoice_number === number)?.workflow_status;

  const found = answerTo('pos:lookup-sale-by-receipt');
  await till.press('F11');
  await till.enter(numbers[0]);
  const showBill = await found;
  await till.press('Tab', 'Tab', 'Tab', 'Enter', 'F4');
  await till.enter(numbers[1]);
  await till.press('Tab', 'Tab', 'Tab', 'Enter');
  showBill();
  await expect(till.status).toContainText(`Editing bill ${numbers[1]}`);
  expect([await statusOf(numbers[0]), await statusOf(numbers[1])]).toEqual(['CANCELLED', 'COMPLETED']);
  await till.payExactCash();

  const sold = answerTo('pos:lookup-exchange-sale');
  await till.press('F7');
  await till.enter(units[2]?.barcode);
  const showSale = await sold;
  await till.press('1', 'Enter');
  // Nothing seems to happen.
  await till.press('1', 'Enter', 'Escape');
  showSale();
  await expect(till.status).toContainText(/Exchange .* created/);
  await expect(till.dialog('Exchange')).toBeHidden();
  expect(await computer.bridge.pos.lookupExchangeSale(numbers[2] ?? '')).toMatchObject({
    items: [{ remainingQuantity: 0 }, { remainingQuantity: 1 }],
  });

  const unanswered = answerTo('pos:lookup-sale-by-receipt');
  await till.press('F11');
  await till.enter(numbers[1]);
  await unanswered;
  await till.press('Escape');
  await till.add(units[0]);

  const cancelled = answerTo('pos:cancel-completed-sale');
  await till.press('F11');
  await till.enter((await billsOf(computer)).find((bill) => !numbers.includes(bill.invoice_number))?.invoice_number);
  await till.press('Tab', 'Tab', 'Tab', 'Enter');
  const loseCancellation = await cancelled;
  loseCancellation('The answer is lost.');
  await expect(till.dialog('Cancel completed bill')).toContainText('The answer is lost.');
  await till.press('Enter');
  await expect(till.dialog('Cancel completed bill')).toContainText('This bill is already cancelled.');
});

test('a click after a dialog that was left early waits for the scans before it', async ({ page, computer }) => {
  const [sold, first, second] = await stockUnits(computer, 'Kurta', 450, 3);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  await till.add(sold);
  await till.payExactCash();
  await till.add(first);

  const returned = answerTo('pos:confirm-exchange');
  await till.press('F7');
  await till.enter(sold?.barcode);
  await expect(page.locator('[id^="exchange-row-"]')).toBeFocused();
  await till.press('1', 'Enter');
  const finishReturn = await returned;
  await till.press('Escape');
  await till.enter(second?.barcode);
  await page.getByRole('group', { name: 'POS actions' }).getByRole('button', { name: 'Payment' }).click();
  finishReturn();
  await expect(till.dialog('Payment')).toContainText('₹900.00');
});

test('a press beside a payment that closes before the button comes up still counts', async ({ page, computer }) => {
  const [sold] = await stockUnits(computer, 'Kurta', 450);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  await till.add(sold);
  const exchange = page.getByRole('group', { name: 'POS actions' }).getByRole('button', { name: 'Exchange' });
  await exchange.hover();

  const paid = answerTo('pos:complete-sale');
  await till.press('Space', 'Enter', 'Space');
  const finishPayment = await paid;
  await page.mouse.down();
  finishPayment();
  await expect(till.dialog('Payment')).toBeHidden();
  await page.mouse.up();
  await expect(till.dialog('Exchange')).toBeVisible();
});

test('the count of the drawer waits for "Close Shift"', async ({ page, computer }) => {
  await stockUnits(computer, 'Number One', 100, 1);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  const count = async (...keys: string[]) => {
    await page.getByRole('button', { name: 'Close POS' }).click();
    const read = answerTo('pos:get-cash-session');
    await page.getByRole('button', { name: 'Close Shift' }).click();
    const answer = await read;
    await till.press(...keys);
    return answer;
  };

  const loseShift = await count('1', 'Enter');
  loseShift('The answer is lost.');
  await expect(till.scanWarning).toBeVisible();
  await expect(till.lines).toHaveCount(0);
  const showShift = await count('1', 'Tab', '2');
  showShift();
  await expect(till.dialog('Cash session')).toContainText(/Counted Cash\s*₹900.00/);
});

test('a scan without an answer holds back the payment, however often that is tried', async ({ page, computer }) => {
  const [onBill, missed, next] = await stockUnits(computer, 'Stole', 600, 3);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  await till.add(onBill);

  const firstAnswer = answerTo('pos:lookup-barcode');
  await till.enter(missed?.barcode);
  const loseFirst = await firstAnswer;
  await till.press('Space', 'ArrowDown', 'Enter', '5', '0', '0', 'Space');
  await till.enter(next?.barcode);
  await till.press('Space', 'Control+3', 'Space');
  const secondAnswer = answerTo('pos:lookup-barcode');
  loseFirst('The answer is lost.');
  const loseSecond = await secondAnswer;
  loseSecond('The answer is lost.');

  const question = till.dialog('Not on this bill');
  await expect(question.getByRole('listitem')).toHaveText([missed, next].map((unit) => unit?.barcode ?? ''));
  await expect(till.payable).toHaveText('₹600.00');
  await expect(till.dialog('Payment')).toBeHidden();
});

test('a cashier who pays a slip that was not found pays no other with the same keys', async ({ page, computer }) => {
  const { pos } = computer.bridge;
  const bills = await Promise.all(
    [100, 200].map((price) =>
      pos.createBill({ items: [manualRow(price)], cashier: 'Asha', customerName: '', pendingPrintCopies: 1 }),
    ),
  );
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer, 'CASHIER');

  const looked = answerTo('pos:lookup-sale-by-receipt');
  await till.enter(bills[1]?.invoiceNumber);
  const answer = await looked;
  await till.press('Space', 'ArrowDown', 'Enter', 'Space');
  await till.enter(bills[0]?.invoiceNumber);
  await till.press('Space', 'Control+3', 'Space');
  answer('The answer is lost.');

  await expect.poll(async () => (await pos.getSale(bills[0]?.saleId ?? '')).payment?.payment_mode).toBe('CARD');
  expect((await pos.getSale(bills[1]?.saleId ?? '')).payment).toBeFalsy();
});

test('a cashier pays and cancels slips while others are sent', async ({ page, computer }) => {
  await chooseMode(computer, 'HOST');
  const { pos } = computer.bridge;
  const send = (price: number) =>
    pos.createBill({ items: [manualRow(price)], cashier: 'Asha', customerName: '', pendingPrintCopies: 1 });
  const [unwanted, paid] = [await send(100), await send(200)];
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer, 'CASHIER');
  const action = (name: string) => page.getByRole('group', { name: 'POS actions' }).getByRole('button', { name });
  await expect(till.payable).toHaveText('₹100.00');

  const reloaded = answerTo('pos:payment-queue');
  await send(300);
  const showQueue = await reloaded;
  const cancelled = answerTo('pos:cancel-sale');
  await action('Cancel Bill').click();
  await page.getByRole('button', { name: 'Yes' }).click();
  const finishCancelling = await cancelled;
  await till.enter(paid.invoiceNumber);
  await action('Payment').click({ force: true });
  await till.press('Enter', 'Space');
  finishCancelling();
  showQueue();

  await expect.poll(async () => (await pos.getSale(paid.saleId)).payment?.payment_mode).toBe('CASH');
  expect((await pos.getSale(unwanted.saleId)).sale.workflow_status).toBe('CANCELLED');
});

test('a paid bill is closed after a reload without its answer, and after a restart with older storage', async ({
  page,
  computer,
}) => {
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);
  await till.press('F12');
  for (const text of ['Alteration', '1', '100']) {
    await till.enterByHand(text);
  }
  await till.press('F12');
  await expect(till.payable).toHaveText('₹100.00');
  const storageBefore = await page.evaluate(() => ({ ...localStorage }));
  const expectOneClosedBill = async () => {
    const [bill, ...others] = await billsOf(computer);
    await expect(till.status).toContainText(`already paid as ${bill?.invoice_number} for ₹100.00.`);
    await expect(till.lines).toHaveCount(0);
    expect(others).toEqual([]);
  };

  const answer = answerTo('pos:complete-sale');
  await till.press('Space', 'Enter', 'Space');
  await answer;
  await page.reload();
  await expectOneClosedBill();

  await page.evaluate((stored) => void Object.assign(localStorage, stored), storageBefore);
  await page.goto('about:blank');
  await computer.restart();
  await setUpComputer(computer);
  await openTill(page, computer);
  await expectOneClosedBill();
});
