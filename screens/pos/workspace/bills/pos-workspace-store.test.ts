import { openWindow, reloadWindow } from '#tests/support/screens';
import { beforeEach, expect, test } from 'vitest';
import type { LookupCandidate } from '#common/sales/lookup-candidate';
import { missedText } from './missed-scans';
import { PosWorkspaceStore } from './pos-workspace-store';
import { billContents, billedTotals, receiptItems } from './submission';

const RECORD_KEY = 'ormida.pos.workspace.v2';

const shirt: LookupCandidate = {
  productId: 'shirt',
  skuId: 'shirt-m',
  productName: 'Shirt',
  skuCode: 'SH-M',
  variantLabel: 'M',
  categoryName: null,
  brandName: null,
  colorName: null,
  sizeName: null,
  sellingPrice: 105,
  taxRate: 5,
  taxMode: 'INCLUSIVE',
  isReturnable: true,
  isSellable: true,
  isProductActive: true,
  isSkuActive: true,
  barcodeOwnership: 'PER_ITEM',
  availableQuantity: 4,
  availableItems: ['a', 'b', 'c', 'd'].map((id) => ({
    productItemId: id,
    barcode: id.toUpperCase(),
    receivedAt: 0,
    sellingPrice: 105,
  })),
};

let store: PosWorkspaceStore;

const heldItems = () => store.sessions().map((bill) => bill.items.map((line) => line.productItemIds.join('')));
const billNames = () => store.sessions().map((bill) => bill.temporaryBillNumber);
const restart = () => (store = reloadWindow().get(PosWorkspaceStore));

beforeEach(() => {
  store = openWindow(undefined).get(PosWorkspaceStore);
});

test('a unit stands in one line of one bill, and a refusal changes nothing', () => {
  store.addCandidate(shirt, 1);
  store.addCandidate(shirt, 1);
  store.addCandidate(shirt, 1, 'd');
  expect(store.addCandidate(shirt, 1, 'a').message).toBe('This physical item is already in the bill.');
  store.createSession();

  const refusals = [
    store.addCandidate(shirt, 1, 'a'),
    store.addCandidate(shirt, 2),
    store.addCandidate(shirt, 1, 'unlisted'),
    store.addCandidate({ ...shirt, isProductActive: false }, 1),
    store.addCandidate({ ...shirt, isSellable: false }, 1),
    store.addManualItem(' ', 1, 1),
    store.addManualItem('Bag', 0, 1),
    store.addManualItem('Bag', 1, -1),
  ];

  expect(refusals.map(({ message }) => message)).toEqual([
    'Item is already reserved in New Bill 1.',
    'Only 1 items available.',
    'Item is out of stock.',
    'This product is inactive.',
    'This item cannot be sold.',
    'Enter a manual item name.',
    'Enter a valid quantity.',
    'Enter a valid price.',
  ]);
  expect(heldItems()).toEqual([['ab', 'd'], []]);
});

test('a quantity grows by free units and shrinks from its end, and a damaged unit stays single', () => {
  store.addCandidate(shirt, 1, 'torn', 'TORN', 'DAMAGED', true);
  store.addCandidate(shirt, 1, 'b');
  store.addCandidate(shirt, 1, 'c');
  const [damaged = '', , line = ''] = store.lines().map(({ id }) => id);
  const change = (id: string, quantity: number) => store.changeQuantity(id, quantity, shirt.availableItems).message;

  expect(change(damaged, 2)).toBe('A damaged physical item must remain a single exact item.');
  expect(change(line, 4)).toBe('Only 3 items available.');
  store.updateQuantity(3);
  expect([change(line, 3), change(line, 2)]).toEqual(['Quantity updated to 3.', 'Quantity updated to 2.']);
  expect(heldItems()).toEqual([['torn', 'b', 'ca']]);
  expect(store.selectedLine()).toMatchObject({ lineTotal: 210 });
  expect(store.activeSession().scanQuantity, 'of the next garment').toBe(1);
});

test('a bill whose last line is removed starts anew', () => {
  store.addCandidate(shirt, 1);
  store.setDiscount('PERCENTAGE', 50);
  store.setReturnCashAmount(20);
  store.updateQuantity(3);
  store.removeSelected();
  expect(store.activeSession()).toMatchObject({ discountType: null, returnCashAmount: 0, scanQuantity: 1 });
});

test('a missed scan goes when its code is billed, or the product that it is known to mean is sold by name', () => {
  const socks = { ...shirt, skuId: 'socks', productName: 'Socks' };
  store.addCandidate(shirt, 1, null, 'SHARED');
  const [line] = store.lines();
  store.countMissedScan(store.noteMissedScan('SHARED'), 3);
  store.noteMissedScan('unknown');
  store.noteMissedScan('polo', { offered: [shirt.skuId] });
  const missed = () => store.missedScans().map(missedText);

  store.addCandidate(shirt, 2, null, 'SHARED');
  expect(missed()).toEqual(['SHARED', 'unknown', 'polo']);
  store.changeQuantity(line?.id ?? '', 4, shirt.availableItems);
  expect(missed(), 'another quantity').toEqual(['unknown', 'polo']);
  store.removeSelected();
  store.addCandidate(socks, 1);
  store.addCandidate(shirt, 1, 'a', 'LABEL');
  expect(missed(), 'other goods').toEqual(['unknown', 'polo']);
  store.addCandidate(shirt, 1);
  expect(missed()).toEqual(['unknown']);
});

test('what was scanned for the next customer follows to whichever bill is in front', () => {
  const missed = () => store.missedScans().map(missedText);
  store.addCandidate(shirt, 1);
  store.noteMissedScan('LP5113', { duringPaymentOf: 'THIS_BILL' });
  store.closeBookedSession(store.activeSessionId());
  expect([store.lines(), missed()]).toEqual([[], ['LP5113']]);
  store.createSession();
  expect(missed(), 'New Bill').toEqual(['LP5113']);

  store.addCandidate(shirt, 2);
  const lines = store.lines();
  store.noteMissedScan('TS4521', { duringPaymentOf: 'THIS_BILL' });
  store.closeBookedSession(store.activeSessionId(), lines);
  expect([store.lines(), missed()]).toMatchObject([[{ quantity: 2 }], ['LP5113', 'TS4521']]);
});

test('a quantity that a line could not have goes with the line, or with its next quantity', () => {
  store.addCandidate(shirt, 1);
  const missOfLine = () => {
    const [line] = store.lines();
    if (line) store.noteMissedQuantity(line, 8);
    return line?.id ?? '';
  };
  const missed = () => store.missedScans().map(missedText);
  missOfLine();
  expect(missed()).toEqual(['Shirt M × 8']);
  store.changeQuantity(missOfLine(), 2, shirt.availableItems);
  expect(missed()).toEqual([]);
  missOfLine();
  store.removeSelected();
  expect(missed()).toEqual([]);
});

test('like lines are sent as one row, but manual lines merge only in the preview', () => {
  store.addCandidate(shirt, 1, 'a');
  store.addManualItem('Bag', 1, 10);
  store.addCandidate(shirt, 1, 'torn', 'TORN', 'DAMAGED', true);
  store.addCandidate(shirt, 1, 'b');
  store.addManualItem('bag', 2, 10);

  const rows = billContents(store.activeSession(), 'Asha').items;
  expect(rows.map((row) => row.productItemIds)).toEqual([['a', 'b'], [], ['torn'], []]);
  expect(receiptItems(store.lines()).map((row) => row.lineTotal)).toEqual([210, 30, 105]);
});

test.each([
  ['INCLUSIVE', 'PERCENTAGE', 10, { discountAmount: 21, taxAmount: 9, grandTotal: 189 }],
  ['EXCLUSIVE', 'PERCENTAGE', 10, { discountAmount: 21, taxAmount: 9.45, grandTotal: 198.45 }],
  ['EXCLUSIVE', 'FIXED_AMOUNT', 500, { discountAmount: 210, taxAmount: 0, grandTotal: 0 }],
] as const)('the preview of an %s bill with a %s discount of %d', (taxMode, type, value, totals) => {
  store.addCandidate({ ...shirt, taxMode }, 2);
  expect(billedTotals(store.lines(), { discountType: type, discountValue: value })).toMatchObject(totals);
});

test('ten bills are the most, a closed one hands over to its neighbour, and no name is used twice', () => {
  const created = Array.from({ length: 10 }, () => store.createSession());
  expect(created.at(-1)).toBeNull();

  store.cycleSession(1);
  store.closeSession(store.activeSessionId());
  expect(store.activeSession().temporaryBillNumber).toBe('New Bill 2');
  store.sessions().forEach(({ id }) => store.closeSession(id));
  restart();
  expect(billNames()).toEqual(['New Bill 11']);
});

test.each([
  ['A F2 B Tab A pay', 'B', 'B was served while A looked for the purse'],
  ['A F2 B Tab Del A pay', 'B', 'A came back with another size'],
  ['A F2 B Tab pay pay', '', 'both have paid'],
  ['A F2 Tab Tab B pay', '', 'A still fetches cash'],
  ['A F2 W F2 Back Back pay', '', 'A came back past W, who waits too'],
  ['F2 A F2 B Tab Tab pay', 'B', 'A came back past an empty bill'],
  ['F2 A Tab B pay', '', 'B was served on the older bill, and A waits'],
  ['A F2 B F4 pay', 'B', 'an earlier bill was corrected meanwhile'],
  ['A F2 B F2 close Back pay', 'B', 'the second F2 was a mistake'],
])('after %s the bill in front is "%s": %s', (steps, customer) => {
  const sale = { payment: null, discountType: null, discountValue: 0, returnCashAmount: 0 };
  const commands: Record<string, () => unknown> = {
    F2: () => store.createSession(),
    F4: () => store.startCompletedBillEdit({ saleId: 'sale', invoiceNumber: '7', items: [], ...sale }),
    Tab: () => store.cycleSession(1),
    Back: () => store.cycleSession(-1),
    Del: () => store.removeSelected(),
    pay: () => store.closeBookedSession(store.activeSessionId()),
    close: () => store.closeSession(store.activeSessionId()),
  };
  for (const step of steps.split(' ')) {
    const command = commands[step] ?? (() => store.addManualItem(`Of ${step}`, 1, 100));
    command();
  }
  expect(store.lines().map(({ productName }) => productName)).toEqual(customer ? [`Of ${customer}`] : []);
});

test('an older record gets the fields that it lacks, and a broken one gives way to the first version', () => {
  store.addCandidate(shirt, 2);
  const lines = store.lines();
  const newerFields = [
    'held',
    'manualDraft',
    'lineType',
    'originalStockStatus',
    'sellOverride',
    'discountType',
    'returnCashAmount',
    'billKey',
  ];
  const older = JSON.parse(localStorage.getItem(RECORD_KEY) ?? '', (key, value) =>
    newerFields.includes(key) ? undefined : value,
  );
  localStorage.setItem(RECORD_KEY, JSON.stringify({ ...older, activeSessionId: 'gone' }));
  expect(restart().activeSession()).toMatchObject({
    items: lines,
    held: false,
    manualDraft: { name: '', quantity: '1', price: '' },
    returnCashAmount: 0,
    billKey: store.activeSessionId(),
  });

  const [bill] = older.sessions;
  localStorage.setItem(RECORD_KEY, JSON.stringify({ ...older, sessions: [{ ...bill, missedScans: ['8901'] }] }));
  expect(restart().missedScans()).toMatchObject([{ text: '8901', lineId: null }]);

  localStorage.setItem(RECORD_KEY, '{broken');
  localStorage.setItem(
    'ormida.pos.workspace.v1',
    JSON.stringify({ sessions: [{}, { id: 'x' }], activeSessionId: 'x' }),
  );
  expect(restart().activeSessionId()).toBe('x');
  store.createSession();
  expect(billNames()).toEqual(['New Bill 1', 'New Bill 2', 'New Bill 3']);
});

test('an edit takes over what was half typed or missing on the empty bill', () => {
  store.typeManualItem({ name: 'Buttons' });
  store.noteMissedScan('LP5113');
  const adjustments = { payment: null, discountType: null, discountValue: 0, returnCashAmount: 0 };
  store.startCompletedBillEdit({ saleId: 'sale', invoiceNumber: '7', items: [], ...adjustments });
  expect(store.activeSession()).toMatchObject({
    editSourceSaleId: 'sale',
    manualDraft: { name: 'Buttons' },
    missedScans: [{ text: 'LP5113' }],
  });
});

test('the check of saved items skips edit bills and judges only the items that it sent', async () => {
  store.addCandidate(shirt, 2);
  const items = store.lines();
  const adjustments = { discountType: null, discountValue: 0, returnCashAmount: 0 };
  store.startCompletedBillEdit({ saleId: 'sale', invoiceNumber: '7', items, payment: null, ...adjustments });
  store.cycleSession(1);

  const checking = store.validateRestoredAllocations({ validateCartAllocations: async () => ['b'] });
  store.addCandidate(shirt, 1, 'd');

  expect(await checking).toBe(1);
  expect(heldItems()).toEqual([['b', 'd'], ['ab']]);
});
