import { openWindow, reloadWindow } from '#tests/support/screens';
import { setTimeout as pause } from 'node:timers/promises';
import { Injector, runInInjectionContext } from '@angular/core';
import { Router } from '@angular/router';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { EraseSelection } from '#common/database/erase';
import { ALREADY_RETURNED, NEVER_SOLD } from '#common/sales/scanned-return';
import { execute } from '#core/database/connection';
import { AccessService } from '#screens/shared/access/access-service';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { aProduct, aStockedProduct, aVerifiedPurchase, itemsOf } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { aLabelPrinter, recordPrints } from '#tests/support/printers';
import {
  anEditedSale,
  anExchange,
  anOpenShift,
  anUnpaidBill,
  aPayment,
  aReservedCredit,
  aSale,
  aSaleRequest,
  cashSessions,
  freezeClock,
  moveClock,
  manualRow,
  rowOf,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory } from '#tests/support/stock';
import { CashSessionService } from '../clients/cash-session-service';
import { PosSalesClient } from '../clients/pos-sales-client';
import { BillBooking } from './bills/bill-booking';
import { BillFigures } from './bills/bill-figures';
import { OpenBills } from './bills/open-bills';
import { PosWorkspaceStore } from './bills/pos-workspace-store';
import { UnbilledGoods } from './bills/unbilled-goods';
import { BillAdjustment } from './cart/bill-adjustment';
import { LineEditing } from './cart/line-editing';
import { ManualEntry } from './cart/manual-entry';
import { CompletedBillFlow } from './completed-bills/completed-bill-flow';
import { BillingCounter } from './counters/billing-counter';
import { CashierCounter } from './counters/cashier-counter';
import { ExchangeFlow } from './exchange/exchange-flow';
import { ItemReturn } from './exchange/item-return';
import { ReturnChoices } from './exchange/return-choices';
import { Counter } from './frame/counter';
import { HostLink } from './frame/host-link';
import { InputQueue } from './frame/input-queue';
import { PosMessages } from './frame/pos-messages';
import { TillFocus } from './frame/till-focus';
import { PaymentFlow } from './payment/payment-flow';
import { ProductSearch } from './scanning/product-search';
import { ScanFlow } from './scanning/scan-flow';
import { ScannedItems } from './scanning/scanned-items';
import { CashMovementFlow } from './shift/cash-movement-flow';
import { LeaveFlow } from './shift/leave-flow';
import { ShiftFigure } from './shift/shift-figure';
import { ShiftFlow } from './shift/shift-flow';
import { InventoryCheck } from './side-tasks/inventory-check';
import { TILL_FLOWS } from './till-flows';

const shop = useShop();

beforeEach(() => chooseMode(shop, 'SINGLE'));

/** The till's flows over the real core, without a page to focus or to leave. */
const PROVIDERS = [
  TILL_FLOWS,
  { provide: TillFocus, useValue: { moveTo: vi.fn(), focusScan: vi.fn(), isWithin: () => true } },
  { provide: Router, useValue: {} },
];

async function openTill(roleCode = 'ADMIN') {
  const { accessControl } = shop.bridge;
  const access = await accessControl.get();
  const roleId = access.roles.find(({ code }) => code === roleCode)?.id ?? '';
  const users = access.users.map((user) => ({ ...user, roleId }));
  const signedIn = { ...accessControl, get: async () => ({ ...(await accessControl.get()), users }) };
  return tillIn(openWindow({ ...shop.bridge, accessControl: signedIn }, PROVIDERS));
}

async function tillIn(window: Injector) {
  await window.get(AccessService).load();
  return {
    get: window.get.bind(window),
    store: window.get(PosWorkspaceStore),
    payment: window.get(PaymentFlow),
    message: () => window.get(PosMessages).posMessage()?.text,
    isHeldBack: () => {
      const goods = window.get(UnbilledGoods);
      goods.askBefore(() => undefined);
      const isAsking = goods.isAsking();
      goods.backToBill();
      return isAsking;
    },
    scan: (code = '') => window.get(ScanFlow).takeScan(code),
    /** Presses Enter before the list of products is there. */
    type: (text: string) => {
      window.get(ScanFlow).updateScan(text);
      return window.get(ScanFlow).submitScan();
    },
    /** Waits for the list of products before the Enter. */
    enter: async (text = '') => {
      window.get(ScanFlow).updateScan(text);
      await vi.waitUntil(() => !window.get(ProductSearch).lookupBusy(), 20_000);
      await window.get(ScanFlow).submitScan();
    },
  };
}

async function payPrefilledCash(payment: PaymentFlow): Promise<void> {
  payment.selectPaymentOption('CASH');
  await payment.completePayment();
}

/** The box that says so comes before Start Shift. */
async function readThatTheShiftIsClosed(get: Injector['get']): Promise<void> {
  get(MessageBoxes).current()?.answer(null);
  await expect.poll(() => get(ShiftFlow).shiftDialog()).toBe('OPEN');
}

async function cancelBill(flow: CompletedBillFlow, invoiceNumber: string): Promise<CompletedBillFlow> {
  flow.openBillAction('CANCEL');
  flow.billActionLookup.set(invoiceNumber);
  await flow.lookupBillAction();
  await flow.confirmCancelCompletedBill();
  return flow;
}

async function bookedBills() {
  return (await shop.bridge.pos.salesHistory()).rows;
}

describe('scanning', () => {
  test('a half-typed barcode adds nothing, and a whole one needs no Enter and is added once', async () => {
    const { items } = aStockedProduct();
    const { get, store } = await openTill();
    const scanning = get(ScanFlow);

    scanning.updateScan('0000000001');
    await vi.waitUntil(() => !get(ProductSearch).lookupBusy(), 20_000);
    expect(store.lines()).toEqual([]);

    scanning.updateScan(items[1]?.barcode ?? '');
    await vi.waitUntil(() => store.lines().length > 0, 20_000);
    await scanning.submitScan();
    expect(store.reservedProductItemIds()).toEqual([items[1]?.id]);
  });

  test('an unknown text comes back into the field, unless the next scan has begun', async () => {
    const { get, store, type, message } = await openTill();
    await type('nothing');
    expect([message(), store.activeSession().scanInput]).toEqual(['Barcode not found.', 'nothing']);

    const unknown = type('nothing');
    get(ScanFlow).updateScan('0');
    await unknown;
    expect(store.activeSession().scanInput).toBe('0');
  });

  test('a short number sells nothing before it is chosen with an arrow key, and then its own garment', async () => {
    const { items } = aStockedProduct({ productName: 'Saree 500' });
    const { get, store, enter, message, isHeldBack } = await openTill();
    const search = get(ProductSearch);
    const number = items[1]?.barcode.replace(/^0+/, '') ?? '';
    for (const text of [number, number, '500']) {
      await enter(text);
      expect([store.lines(), search.searchResults().length, search.highlighted()], text).toEqual([[], 1, undefined]);
    }
    expect(message()).toContain('500 is not on the bill.');

    await enter(number);
    search.moveHighlight(1);
    await get(ScanFlow).submitScan();
    expect([store.reservedProductItemIds(), isHeldBack()]).toEqual([[items[1]?.id], false]);
  });

  test('a scan without an answer is repeated, and one that still has none stays named and holds back the payment', async () => {
    anOpenShift();
    const [repeated, missed, after] = aStockedProduct().items;
    const { get, store, scan, payment, isHeldBack } = await openTill();
    const lookup = vi.spyOn(shop.bridge.pos, 'lookupBarcode');
    const noAnswer = new Error('No answer.');

    lookup.mockRejectedValueOnce(noAnswer);
    await scan(repeated?.barcode);
    lookup.mockRejectedValueOnce(noAnswer).mockRejectedValueOnce(noAnswer);
    await scan(missed?.barcode);
    await scan(after?.barcode);
    expect(store.reservedProductItemIds()).toEqual([repeated?.id, after?.id]);

    payment.openPayment();
    expect([payment.paymentVisible(), store.missedScans()]).toMatchObject([false, [{ text: missed?.barcode }]]);
    get(UnbilledGoods).backToBill();
    await scan(missed?.barcode);
    payment.openPayment();
    expect([payment.paymentVisible(), store.lines().length]).toEqual([true, 3]);
    expect(isHeldBack()).toBe(false);
  });

  test('a silence of the core is not repeated, and ends at once for every scan behind it', async () => {
    const [unit] = aStockedProduct().items;
    const shared = aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 3 }).sku.barcodeValue ?? '';
    const { get, store, scan } = await openTill();
    const missed = () => store.missedScans().map(({ text }) => text);
    vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] });
    const lookup = vi.spyOn(shop.bridge.pos, 'lookupBarcode').mockImplementationOnce(() => {
      vi.advanceTimersByTime(30_000);
      expect(get(InputQueue).isSlow()).toBe(true);
      return Promise.reject(new Error('No answer.'));
    });
    await Promise.all([unit?.barcode, unit?.barcode, shared, shared].map(scan));
    expect([lookup.mock.calls.length, missed()]).toEqual([1, [unit?.barcode, unit?.barcode, shared, shared]]);
    expect(get(InputQueue).isSlow()).toBe(false);

    vi.advanceTimersByTime(1000);
    await scan(unit?.barcode);
    await scan(shared);
    expect([store.lines().length, missed()]).toEqual([2, [shared]]);
  });

  test('a name is sold although its list was never seen', async () => {
    aStockedProduct({ productName: 'Polo' });
    aStockedProduct({ productName: 'Belt' });
    const { store, type } = await openTill();
    await Promise.all([type('polo'), type('belt')]);
    expect(store.lines()).toMatchObject([{ productName: 'Polo' }, { productName: 'Belt' }]);
  });

  test('what is missing is asked for before the payment, and what was scanned since is of the next bill', async () => {
    anOpenShift();
    const [unit, another] = aStockedProduct().items;
    const { get, store, scan, payment } = await openTill();
    const goods = get(UnbilledGoods);
    const missed = () => store.missedScans().map(({ text }) => text);
    const part = another?.barcode.slice(0, -1) ?? '';
    await scan('8901234567894');
    await scan(unit?.barcode);
    await scan(part);
    payment.openPayment();
    expect([payment.paymentVisible(), missed()]).toEqual([false, ['8901234567894', part]]);
    get(ScanFlow).noteTurnedAway('TS4521');
    goods.backToBill();
    expect(missed()).toEqual(['8901234567894', part, 'TS4521']);

    payment.openPayment();
    goods.leaveOff();
    expect([payment.paymentVisible(), missed()]).toEqual([true, ['TS4521']]);
    payment.selectPaymentOption('CASH');
    payment.tender.updateReceived('500');
    get(ScanFlow).noteTurnedAway('TS9999');
    await payment.completePayment();
    expect([goods.isAsking(), payment.tender.paymentStep(), payment.tender.receivedAmount()]).toEqual([
      true,
      'CASH',
      '500',
    ]);
    await goods.leaveOff();
    expect([(await bookedBills()).length, store.lines(), missed()]).toEqual([1, [], ['TS4521', 'TS9999']]);
  });

  test('a scanned code sells nothing that it resembles, and a typed name nothing that leaves a choice', async () => {
    aStockedProduct({ productName: 'TS4521 Polo', variants: [{ size: 'M' }] });
    const { get, store, scan, type, isHeldBack } = await openTill();
    await scan('TS4521');
    expect([store.lines(), get(ProductSearch).searchResults()]).toMatchObject([[], [{}]]);
    get(ScanFlow).closeSearch();
    expect(isHeldBack(), 'with its list closed').toBe(true);
    await type('polo');
    expect([store.lines().length, isHeldBack()]).toEqual([1, false]);

    aStockedProduct({ productName: 'Polo Red' });
    await type('polo');
    expect([store.lines().length, isHeldBack()]).toEqual([1, false]);
  });

  test('a garment that is already sold stays named until one of its kind is billed by name', async () => {
    const { items } = aStockedProduct({ productName: 'Dupatta' });
    aSale([rowOf(items.slice(0, 1))]);
    const { get, store, scan, type, isHeldBack } = await openTill();
    await scan(items[0]?.barcode);
    get(ScannedItems).cancelStatusScan();
    await scan(items[1]?.barcode);
    expect([store.reservedProductItemIds().length, isHeldBack()]).toEqual([1, true]);
    await type('dupatta');
    expect([store.reservedProductItemIds().length, isHeldBack()]).toEqual([2, false]);
  });

  test('a quantity behind an unknown code is of that code', async () => {
    const [garment] = aStockedProduct().items;
    const { get, store, scan } = await openTill();
    await scan(garment?.barcode);
    await scan('8901234567894');
    for (const quantity of ['3', '2']) {
      get(LineEditing).beginQuantityEdit();
      get(LineEditing).updateQuantityDraft(quantity);
      await get(LineEditing).confirmQuantityEdit();
    }
    expect(store.lines()).toMatchObject([{ quantity: 1 }]);
    expect(store.missedScans()).toMatchObject([{ text: '8901234567894', quantity: 2 }]);
  });

  test("the customer's slips are no goods, and the till says where they belong", async () => {
    anOpenShift();
    const { invoiceNumber } = aSale([manualRow(100)]);
    const { creditNumber } = anExchange(invoiceNumber);
    const { scan, message, isHeldBack } = await openTill();
    for (const [slip, advice] of [
      [creditNumber, 'Press F7 for Exchange'],
      [invoiceNumber, 'Press F7 to take goods back'],
    ] as const) {
      await scan(slip);
      expect([isHeldBack(), message()]).toEqual([false, expect.stringContaining(advice)]);
    }
  });

  test('a code that was not found on one bill holds back no other', async () => {
    const { store, scan, isHeldBack } = await openTill();
    await scan('8901234567894');
    store.createSession();
    await scan(aStockedProduct().items[0]?.barcode);
    expect(isHeldBack()).toBe(false);
  });

  test('a quantity without an answer holds back the payment until it is set', async () => {
    aStockedProduct({ productName: 'Polo' });
    const { get, store, type, isHeldBack } = await openTill();
    await type('polo');
    const noAnswer = new Error('No answer.');
    vi.spyOn(shop.bridge.pos, 'getAvailableProductItems')
      .mockRejectedValueOnce(noAnswer)
      .mockRejectedValueOnce(noAnswer);
    await get(LineEditing).stepSelectedQuantity(1);
    expect(isHeldBack()).toBe(true);
    await get(LineEditing).stepSelectedQuantity(1);
    expect([isHeldBack(), store.lines()]).toMatchObject([false, [{ quantity: 2 }]]);
  });

  test('goods that the books no longer hold, or another open bill has, hold back the payment', async () => {
    const socks = aStockedProduct({ productName: 'Socks', barcodeMode: 'PER_SKU', quantity: 2 }).sku.barcodeValue ?? '';
    const [garment] = aStockedProduct().items;
    const { get, store, scan, isHeldBack } = await openTill();
    const setQuantity = (quantity: string) => {
      get(LineEditing).beginQuantityEdit();
      get(LineEditing).updateQuantityDraft(quantity);
      return get(LineEditing).confirmQuantityEdit();
    };
    await scan(socks);
    await setQuantity('3');
    expect([isHeldBack(), store.missedScans()]).toMatchObject([true, [{ text: 'Socks', quantity: 2 }]]);
    await setQuantity('2');
    expect(isHeldBack()).toBe(false);
    await scan(socks);
    expect(isHeldBack()).toBe(true);
    store.settleCode(socks);
    await setQuantity('3');
    get(LineEditing).confirmRemoveSelected();
    expect(isHeldBack(), 'taken off the bill').toBe(false);

    await scan(garment?.barcode);
    await scan(garment?.barcode);
    expect(isHeldBack(), 'scanned twice').toBe(false);
    store.createSession();
    await scan(garment?.barcode);
    expect(isHeldBack()).toBe(true);
  });

  test('of a product that is out of stock, the list comes back to choose another', async () => {
    aProduct({ productName: 'Polo Blue' });
    aStockedProduct({ productName: 'Polo Red' });
    const { get, store, message, enter, isHeldBack } = await openTill();
    await enter('polo');
    expect([message(), store.activeSession().scanInput]).toEqual(['Item is out of stock.', 'polo']);
    get(ProductSearch).moveHighlight(1);
    get(ScanFlow).selectSearchResult();
    expect([isHeldBack(), store.lines()]).toMatchObject([false, [{ productName: 'Polo Red' }]]);
  });

  test('a garment is billed by its own label although the till had chosen its unit for one sold by name', async () => {
    const { items } = aStockedProduct({ productName: 'Polo', quantity: 3 });
    const { store, scan, type, message } = await openTill();
    await type('polo');
    const [chosen] = items.filter(({ id }) => store.reservedProductItemIds().includes(id));

    await scan(chosen?.barcode);
    expect(store.lines().map(({ quantity }) => quantity)).toEqual([1, 1]);
    expect(store.lines()[1]?.productItemIds).toEqual([chosen?.id]);

    await scan(chosen?.barcode);
    expect([store.lines().length, message()]).toEqual([2, 'This physical item is already in the bill.']);
  });

  test('a quantity that was typed before a garment is scanned does not count, and the till says so', async () => {
    const { items } = aStockedProduct({ quantity: 3 });
    const { store, scan, message } = await openTill();
    store.updateQuantity(3);
    await scan(items[0]?.barcode);
    expect(message()).toMatch(/^Only the scanned item was added/);
    await scan(items[1]?.barcode);
    await scan(items[2]?.barcode);
    expect(store.reservedProductItemIds()).toHaveLength(3);
  });

  test('a shared barcode that is scanned again asks how many more', async () => {
    const { items } = aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 4 });
    const { get, store, message, isHeldBack } = await openTill();
    const scanned = get(ScannedItems);
    const match = await shop.bridge.pos.lookupBarcode(items[0]?.barcode ?? '');
    const scanShared = () => match && scanned.handleExactScan({ ...match, barcodeType: 'SHARED' });
    const addMore = (quantity: string) => {
      scanned.sharedBarcodeQuantityDraft.set(quantity);
      scanned.addSharedBarcodeQuantity();
    };

    scanShared();
    scanShared();
    scanned.openSharedBarcodeQuantity();
    // The other two of them were scanned behind the question.
    get(ScanFlow).noteTurnedAway(match?.barcode ?? '');
    get(ScanFlow).noteTurnedAway(match?.barcode ?? '');
    addMore('9');
    expect(message()).toBe('Only 3 items available.');
    addMore('1');
    expect([store.lines()[0]?.quantity, isHeldBack()]).toEqual([2, true]);
    scanShared();
    scanned.openSharedBarcodeQuantity();
    addMore('2');
    expect([store.lines()[0]?.quantity, scanned.sharedBarcodeQuantity()]).toEqual([4, null]);
    expect(isHeldBack()).toBe(false);
  });
});

test('of a list that is cut, Enter sells the product that is named in full', async () => {
  aProduct({ productName: 'Blue kurta', variants: Array.from({ length: 30 }, (_, size) => ({ size: `${size}` })) });
  const { sku } = aStockedProduct({ productName: 'Kurta' });
  const { get, store, enter } = await openTill();
  get(ProductSearch).scheduleSearch('kurta');
  await get(ProductSearch).untilAnswered();
  expect(get(ProductSearch).isCut()).toBe(true);
  await enter('kurta');
  expect(store.lines()).toMatchObject([{ skuId: sku.id }]);
});

test('the inventory check answers for what was scanned last', async () => {
  const [first, last] = aStockedProduct().items;
  const { get } = await openTill();
  const check = get(InventoryCheck);
  const ask = (barcode = '') => {
    check.inventoryCheckQuery.set(barcode);
    return check.checkInventoryBarcode();
  };
  await Promise.all([ask(first?.barcode), ask(last?.barcode)]);
  expect(check.inventoryCheckResult()).toMatchObject({ barcode: last?.barcode });
});

describe('goods in stock at two prices', () => {
  test('sell at the price of each unit, whether found by name or added by quantity', async () => {
    const { sku } = aStockedProduct({ quantity: 2, sellingPrice: 569, productName: 'Kurta' });
    aVerifiedPurchase({ lines: [{ sku, quantity: 2, sellingPrice: 149 }] });
    execute('UPDATE product_skus SET selling_price = 99');
    const { get, store, type } = await openTill();
    const lines = () => store.lines().map(({ quantity, rate }) => `${quantity} × ${rate}`);

    get(ScanFlow).updateScan('kurta');
    await vi.waitFor(() => expect(get(ProductSearch).highlighted()?.sellingPrice).toBe(569));
    get(ScanFlow).selectSearchResult();
    await get(LineEditing).stepSelectedQuantity(1);
    expect(lines()).toEqual(['2 × 569']);

    await get(LineEditing).stepSelectedQuantity(1);
    await type('kurta');
    expect(lines()).toEqual(['2 × 569', '2 × 149']);
  });
});

describe('a unit that the till chose, and another counter sold', () => {
  async function tillThatLostItsUnit() {
    anOpenShift();
    const { sku } = aStockedProduct({ barcodeMode: 'PER_SKU' });
    const till = await openTill();
    await till.scan(sku.barcodeValue ?? '');
    aSale([rowOf(till.store.reservedProductItemIds().map((id) => ({ id })))]);
    return till;
  }

  test('gives way at the payment', async () => {
    const { store, payment } = await tillThatLostItsUnit();
    payment.openPayment();
    await payPrefilledCash(payment);
    expect([store.lines(), (await bookedBills()).length]).toEqual([[], 2]);
  });

  test('gives way when its bill is restored', async () => {
    const lost = (await tillThatLostItsUnit()).store.reservedProductItemIds();
    const { get, store, message } = await tillIn(reloadWindow(PROVIDERS));
    await get(BillBooking).checkSavedBills();
    expect([store.lines().length, message()]).toEqual([1, undefined]);
    expect(store.reservedProductItemIds()).not.toEqual(lost);
  });
});

describe('a bill whose answer is lost', () => {
  /** The payment is booked, and then the desktop core cannot be reached for a while. */
  async function payUnanswered() {
    anOpenShift();
    const till = await openTill();
    const sales = till.get(PosSalesClient);
    const { complete } = sales;
    vi.spyOn(sales, 'complete').mockImplementationOnce((request) =>
      complete(request).then(() => Promise.reject(new Error('No answer.'))),
    );
    vi.spyOn(sales, 'findBillByKey').mockRejectedValueOnce(new Error('No answer.'));
    till.store.addManualItem('Alteration', 1, 100);
    till.payment.openPayment();
    await payPrefilledCash(till.payment);
    expect(till.payment.paymentFailureMessage()).toBe('No answer.');
    const [bill] = await bookedBills();
    return { ...till, billId: bill?.id ?? '', billNumber: bill?.invoice_number };
  }

  test('is not paid again', async () => {
    const { store, payment, message, billNumber } = await payUnanswered();
    await payPrefilledCash(payment);
    expect(message()).toContain(`${billNumber} was already paid. No new payment was recorded.`);
    expect([store.lines(), (await bookedBills()).length]).toEqual([[], 1]);
  });

  test('leaves what was added since on a new bill', async () => {
    const { store, payment, message, billNumber } = await payUnanswered();
    payment.closePayment();
    store.addManualItem('Alteration', 2, 100);
    payment.openPayment();
    await payPrefilledCash(payment);
    expect(message()).toContain(`already paid as ${billNumber} for ₹100.00.`);
    expect([payment.paymentVisible(), store.lines()]).toMatchObject([false, [{ lineTotal: 200 }]]);

    payment.openPayment();
    await payPrefilledCash(payment);
    expect((await bookedBills()).map((bill) => bill.grand_total).toSorted()).toEqual([100, 200]);
  });

  test('has nothing to do with what is sold in its tab once its lines are removed', async () => {
    const { store, payment } = await payUnanswered();
    payment.closePayment();
    store.removeSelected();
    store.addManualItem('Alteration', 1, 100);
    store.addManualItem('Kurti', 1, 650);
    store.setDiscount('PERCENTAGE', 10);
    payment.openPayment();
    payment.selectPaymentOption('UPI');
    await payment.completePayment();
    expect((await bookedBills()).map((bill) => bill.grand_total).toSorted()).toEqual([100, 675]);
  });

  test('can be paid anew once its booking has been cancelled', async () => {
    const { payment, billId } = await payUnanswered();
    await shop.bridge.pos.cancelCompletedSale(billId);
    await payPrefilledCash(payment);
    expect(payment.paymentFailureMessage()).toContain('has since been cancelled.');
    await payPrefilledCash(payment);
    expect(await shop.bridge.pos.getCashSession()).toMatchObject({ cashSales: 100 });
  });

  test('is closed when it is restored', async () => {
    const { billNumber } = await payUnanswered();
    const { get, store, message } = await tillIn(reloadWindow(PROVIDERS));
    await get(BillBooking).checkSavedBills();
    expect(message()).toBe(`This bill was already paid as ${billNumber} for ₹100.00. It has been closed here.`);
    expect(store.activeSession()).toMatchObject({ items: [], billKey: null });
  });

  test.each(['cleared', 'emptied'])('is named after it was %s, also after a reload', async (removal) => {
    const { get, store, payment, billNumber } = await payUnanswered();
    payment.closePayment();
    if (removal === 'cleared') {
      get(OpenBills).discardAll();
    } else {
      store.removeSelected();
    }
    const again = await tillIn(reloadWindow(PROVIDERS));
    await again.get(BillBooking).checkSavedBills();
    const box = () => again.get(MessageBoxes).current();
    await expect.poll(() => box()?.message).toContain(`already paid as ${billNumber} for ₹100.00.`);
    box()?.answer('');

    const settled = await tillIn(reloadWindow(PROVIDERS));
    const findBill = vi.spyOn(settled.get(PosSalesClient), 'findBillByKey');
    await settled.get(BillBooking).checkSavedBills();
    expect(findBill).not.toHaveBeenCalled();
  });
});

describe('the combined counter', () => {
  test('gives the next customer a bill of his own, whichever other bills are open', async () => {
    anOpenShift();
    const { store, payment } = await openTill();
    store.addManualItem('Of another customer', 1, 900);
    store.createSession();
    store.addManualItem('Alteration', 1, 100);
    payment.openPayment();
    const paid = payPrefilledCash(payment);
    store.updateInput('0000');
    await paid;
    expect(store.activeSession()).toMatchObject({ items: [], scanInput: '0000' });
    expect(store.sessions()).toHaveLength(2);
  });

  test('takes no money while a manual item is typed and not added to that bill', async () => {
    anOpenShift();
    const { get, store, payment } = await openTill();
    store.addManualItem('Alteration', 1, 100);
    const entry = get(ManualEntry);
    entry.toggleManualEntry();
    entry.type({ name: 'Buttons', price: '50' });
    store.createSession();
    store.addManualItem('Of another customer', 1, 900);
    payment.openPayment();
    expect(payment.paymentVisible()).toBe(true);
    payment.closePayment();
    store.cycleSession(1);
    entry.toggleManualEntry();
    payment.openPayment();
    const goods = get(UnbilledGoods);
    expect([payment.paymentVisible(), entry.manualEntryVisible(), goods.manualItem()]).toEqual([
      false,
      true,
      'Buttons',
    ]);
    goods.backToBill();
    entry.addManualItem();
    payment.openPayment();
    expect([payment.paymentVisible(), payment.payableTotal()]).toEqual([true, 150]);
  });

  test('keeps a half-typed manual item with its bill, and forgets that of an empty bill when the till is left', async () => {
    const { get, store } = await openTill();
    store.addManualItem('Alteration', 1, 100);
    store.typeManualItem({ name: 'Buttons' });
    store.createSession();
    get(ManualEntry).type({ name: 'Bag' });
    const entry = runInInjectionContext(get(Injector), () => new ManualEntry());
    expect(entry.draft().name).toBe('');
    store.cycleSession(1);
    expect(entry.manualEntryVisible()).toBe(true);
    const reloaded = await tillIn(reloadWindow(PROVIDERS));
    expect(reloaded.store.sessions().map((bill) => bill.manualDraft.name)).toEqual(['Buttons', '']);
  });

  test('books no other amount than it shows, and then shows the present one', async () => {
    anOpenShift();
    const { items } = aStockedProduct({ gstMode: 'EXCLUSIVE', variants: [{ sellingPrice: 1000, gstRate: 5 }] });
    const { scan, payment } = await openTill();
    await scan(items[0]?.barcode);
    payment.openPayment();
    execute('UPDATE product_skus SET gst_rate = 18');

    await payPrefilledCash(payment);
    expect(payment.paymentFailureMessage()).toContain('from ₹1050.00 to ₹1180.00');
    expect([payment.payableTotal(), await bookedBills()]).toEqual([1180, []]);
    await payPrefilledCash(payment);
    expect(await bookedBills()).toMatchObject([{ grand_total: 1180 }]);
  });

  test('counts an emptied edit as unfinished, and loads no bill that cannot be replaced', async () => {
    anOpenShift();
    const [plain, returned] = [aSale([manualRow(100)]), aSale([manualRow(200)])];
    const spender = aSale([manualRow(300)], aReservedCredit(anExchange(returned.invoiceNumber)));
    const { get, store, payment } = await openTill();
    const completedBills = get(CompletedBillFlow);
    const lookUp = async ({ invoiceNumber }: typeof plain) => {
      completedBills.billActionLookup.set(invoiceNumber);
      await completedBills.lookupBillAction();
      return completedBills.billActionError();
    };
    completedBills.openBillAction('EDIT');

    expect(await lookUp(returned)).toContain('has an exchange/return');
    expect(await lookUp(spender)).toContain('was paid with an exchange credit');
    await lookUp(plain);
    completedBills.startCompletedBillEdit();
    const { billKey } = store.activeSession();
    store.removeSelected();
    expect([get(OpenBills).unfinishedBillCount(), payment.replacedBillNumber()]).toEqual([1, plain.invoiceNumber]);
    expect(store.activeSession()).toMatchObject({ items: [], billKey });
  });

  test('closes an edit whose bill is cancelled, and leaves what was added to it on a bill of its own', async () => {
    anOpenShift();
    const { items } = aStockedProduct({ quantity: 2 });
    const { invoiceNumber } = aSale([rowOf(items.slice(0, 1))]);
    const { get, store, scan, payment } = await openTill();
    const completedBills = get(CompletedBillFlow);
    completedBills.openBillAction('EDIT');
    completedBills.billActionLookup.set(invoiceNumber);
    await completedBills.lookupBillAction();
    completedBills.startCompletedBillEdit();
    await scan(items[1]?.barcode);
    await cancelBill(completedBills, invoiceNumber);
    expect(store.reservedProductItemIds()).toEqual([items[1]?.id]);
    expect(payment.replacedBillNumber()).toBeNull();
  });

  test('lets an edit have the units of its own sale again, at the price that was paid', async () => {
    anOpenShift();
    const { items, sku } = aStockedProduct({ quantity: 3 });
    const sold = items.slice(0, 2);
    const { invoiceNumber } = aSale([rowOf(sold, { unitPrice: 150 })]);
    const { get, store, scan } = await openTill();
    const completedBills = get(CompletedBillFlow);
    completedBills.openBillAction('EDIT');
    completedBills.billActionLookup.set(invoiceNumber);
    await completedBills.lookupBillAction();
    completedBills.startCompletedBillEdit();

    store.lines().forEach(() => store.removeSelected());
    await scan(sold[1]?.barcode);
    expect(store.lines()).toMatchObject([{ productItemIds: [sold[1]?.id], rate: 150 }]);

    const reloaded = await tillIn(reloadWindow(PROVIDERS));
    const editing = reloaded.get(LineEditing);
    editing.beginQuantityEdit();
    editing.updateQuantityDraft('3');
    await editing.confirmQuantityEdit();
    const lines = [
      { quantity: 2, rate: 150 },
      { quantity: 1, rate: sku.sellingPrice },
    ];
    expect(reloaded.store.lines()).toMatchObject(lines);

    const again = await tillIn(reloadWindow(PROVIDERS));
    await again.get(BillBooking).checkSavedBills();
    expect(again.store.lines()).toMatchObject(lines);
    again.payment.openPayment();
    await payPrefilledCash(again.payment);
    expect(await bookedBills()).toMatchObject([
      { grand_total: 300 + sku.sellingPrice },
      { invoice_number: invoiceNumber },
    ]);
  });

  test('bills under a replacement label only units of its own batch, also those that an edit has back', async () => {
    anOpenShift();
    freezeClock();
    const { items, sku } = aStockedProduct({ quantity: 1 });
    moveClock();
    const { id: sourceId } = aVerifiedPurchase({ lines: [{ sku, quantity: 2 }] });
    const [first, second] = itemsOf(sku)
      .slice(1)
      .toSorted((one, other) => (one.id < other.id ? -1 : 1));
    aLabelPrinter();
    recordPrints({ id: sourceId });
    const batch = { ...batchOf(sku), purchasePrice: 100, sourceType: 'PURCHASE', sourceId };
    const { scanCode } = inventory().replaceLostLabels({ ...batch, copies: 1 });

    const { get, store, scan, message } = await openTill();
    const unitsBilled = () => store.lines().map((line) => line.productItemIds);
    await scan(scanCode);
    await scan(first?.barcode);
    expect(unitsBilled()).toEqual([[second?.id], [first?.id]]);
    const check = get(InventoryCheck);
    check.inventoryCheckQuery.set(scanCode);
    await check.checkInventoryBarcode();
    expect(check.inventoryCheckResult()?.availableQuantity).toBe(3);
    store.discardActiveBills();

    const sold = aSale([rowOf(items, { unitPrice: 150 }), rowOf([first, second].flatMap((unit) => unit ?? []))]);
    await scan(scanCode);
    expect([message(), unitsBilled()]).toEqual(['No available inventory remains for this shared barcode.', []]);
    store.discardActiveBills();

    const completedBills = get(CompletedBillFlow);
    completedBills.openBillAction('EDIT');
    completedBills.billActionLookup.set(sold.invoiceNumber);
    await completedBills.lookupBillAction();
    completedBills.startCompletedBillEdit();
    store.lines().forEach(() => store.removeSelected());
    await scan(scanCode);
    expect(store.lines()).toMatchObject([{ productItemIds: [first?.id], rate: 200 }]);
    await scan(first?.barcode);
    expect(unitsBilled()).toEqual([[second?.id], [first?.id]]);
  });

  test('shows exactly the total and the GST that the core will store', async () => {
    anOpenShift();
    const { get, scan, payment } = await openTill();
    for (const sellingPrice of [99.1, 49.1, 19.1]) {
      const product = aStockedProduct({ gstMode: 'EXCLUSIVE', variants: [{ size: 'M', sellingPrice, gstRate: 5 }] });
      await scan(product.items[0]?.barcode);
    }
    payment.openPayment();
    const payable = payment.payableTotal();
    const { taxAmount } = get(BillFigures).totals();

    await payPrefilledCash(payment);
    expect((await shop.bridge.pos.salesHistory()).rows).toMatchObject([
      { grand_total: payable, tax_amount: taxAmount },
    ]);
  });

  test('keeps the bill and the dialog when the core refuses the sale', async () => {
    anOpenShift();
    const { items } = aStockedProduct({ quantity: 1 });
    const { store, scan, payment } = await openTill();
    await scan(items[0]?.barcode);
    aSale([rowOf(items)]);
    payment.openPayment();
    await payPrefilledCash(payment);

    expect(payment.paymentFailureMessage()).toContain(`(${items[0]?.barcode}) is no longer sellable.`);
    expect([payment.paymentVisible(), store.lines().length]).toEqual([true, 1]);
  });

  test('goes on to the payment once the rest of a split one is confirmed', async () => {
    const { get, store, payment } = await openTill();
    store.addManualItem('Alteration', 1, 100);
    payment.openPayment();
    payment.selectPaymentOption('SPLIT');
    const focused = vi.mocked(get(TillFocus)).moveTo.mock;
    payment.confirmUpi(true);
    expect(focused.lastCall, 'the cash is still to come').toEqual(['pos-payment-cash']);
    payment.tender.updateSplitCash('40');
    payment.confirmUpi(true);
    expect(focused.lastCall).toEqual(['pos-payment-complete']);
  });

  test('cancels a bill that nobody has paid', async () => {
    const { invoiceNumber } = anUnpaidBill([rowOf(aStockedProduct().items)]);
    const { get, message } = await openTill();
    await cancelBill(get(CompletedBillFlow), invoiceNumber);
    expect([message(), await shop.bridge.pos.paymentQueue()]).toEqual([expect.stringContaining('cancelled.'), []]);
  });

  test('asks for a shift in place of the payment when it has been closed elsewhere', async () => {
    anOpenShift(0);
    const { get, store, payment } = await openTill();
    await get(ShiftFlow).refreshCashSession();
    cashSessions().close({ denominations: { total: 0 } });
    store.addManualItem('Alteration', 1, 100);
    payment.openPayment();
    await payPrefilledCash(payment);
    expect([get(ShiftFlow).shiftDialog(), payment.paymentVisible(), store.lines().length]).toEqual([null, false, 1]);
    await readThatTheShiftIsClosed(get);
    await get(ShiftFlow).confirmShift();
    expect(cashSessions().getStatus().status).toBe('OPEN');
  });

  test('lets nobody past Start Shift, but out of the till while the Main / Host is away', async () => {
    const { get, message } = await openTill();
    const exit = vi.spyOn(get(LeaveFlow), 'exitPos').mockReturnValue();
    const shift = get(ShiftFlow);
    shift.prepareShiftDialog('OPEN');
    shift.cancelShiftDialog();
    expect([message(), exit.mock.calls.length]).toEqual(['Opening cash is required before cash operations.', 0]);

    get(HostLink).isDown.set(true);
    shift.cancelShiftDialog();
    expect(exit).toHaveBeenCalledOnce();
  });

  test('reads the shift when the Main / Host is back', async () => {
    anOpenShift();
    const { cloudSync } = shop.bridge;
    const status = await cloudSync.getStatus();
    const getStatus = vi.fn<typeof cloudSync.getStatus>();
    const window = openWindow({ ...shop.bridge, cloudSync: { ...cloudSync, getStatus } }, [HostLink]);
    for (const connection of ['DISCONNECTED', 'CONNECTED'] as const) {
      getStatus.mockResolvedValue({ ...status, operationMode: 'MULTI_TERMINAL', terminalRole: 'GENERAL', connection });
      await window.get(HostLink).watch();
    }
    await expect.poll(window.get(CashSessionService).isOpen).toBe(true);
  });

  test('claims nothing of a shift that the Main / Host has not told, and asks again', async () => {
    anOpenShift();
    const { cloudSync, pos } = shop.bridge;
    const status = {
      ...(await cloudSync.getStatus()),
      operationMode: 'MULTI_TERMINAL',
      connection: 'CONNECTED',
    } as const;
    const getCashSession = vi.fn(pos.getCashSession).mockRejectedValueOnce(new Error('No answer.'));
    const bridge = {
      ...shop.bridge,
      cloudSync: { ...cloudSync, getStatus: async () => status },
      pos: { ...pos, getCashSession },
    };
    const window = openWindow(bridge, [HostLink]);
    const shift = window.get(CashSessionService);
    await expect(shift.refresh()).rejects.toThrow('No answer.');
    expect(shift.isKnown()).toBe(false);
    await window.get(HostLink).watch();
    await expect.poll(() => [shift.isKnown(), shift.isOpen()]).toEqual([true, true]);
  });

  test('shows in the shift what another counter takes', async () => {
    anOpenShift(0);
    const window = openWindow(shop.bridge, [ShiftFigure]);
    window.get(ShiftFigure);
    const { invoiceNumber } = await shop.bridge.pos.completeSale(aSaleRequest([manualRow(250)]));
    const expectedCash = () => window.get(CashSessionService).status().expectedCash;
    await expect.poll(expectedCash).toBe(250);
    await shop.bridge.pos.cancelCompletedSale(invoiceNumber);
    await expect.poll(expectedCash).toBe(0);
  });

  test('lets the user out of the start of a shift that another counter has started', async () => {
    const { get, message } = await openTill();
    const shift = get(ShiftFlow);
    await shift.refreshCashSession();
    anOpenShift();
    await shift.confirmShift();
    expect([shift.shiftDialog(), message()]).toEqual([null, expect.stringMatching(/^The shift is open/)]);
  });

  test('takes no count of notes for the reason of a difference', async () => {
    anOpenShift(1000);
    const { get } = await openTill();
    const shift = get(ShiftFlow);
    await shift.closeShift();
    for (const [reason, status] of [
      ['2', 'OPEN'],
      ['2 notes torn', 'CLOSED'],
    ] as const) {
      shift.shiftDifferenceReason.set(reason);
      await shift.confirmShift();
      expect(cashSessions().getStatus().status).toBe(status);
    }
  });
});

describe('the billing counter', () => {
  test('sends every bill, and changes none that is on its way', async () => {
    const { get, store, message } = await openTill('BILLING');
    const billing = get(BillingCounter);
    const sendBill = (name: string) => {
      store.addManualItem(name, 1, 100);
      return billing.createPendingBill();
    };
    const sent = [sendBill('Alteration'), sendBill('Gift wrap')];
    expect(store.lines()).toEqual([]);
    await Promise.all(sent);
    expect(await shop.bridge.pos.paymentQueue()).toMatchObject([{ grandTotal: 100 }, { grandTotal: 100 }]);

    vi.spyOn(get(PosSalesClient), 'createBill').mockRejectedValueOnce(new Error('Refused.'));
    await sendBill('Hem');
    expect(message()).toBe('Refused. Still open, send again: tab 2.');
    // The next customer's scan may be on its way to the bill in front.
    store.addManualItem('Of the next customer', 1, 50);
    expect(store.sessions().map((bill) => bill.items.length)).toEqual([1, 1]);
    await billing.createPendingBill();
    expect(message()).toMatch(/ created and sent for payment.* Still open, send again: tab 2\.$/);
  });

  test('sends a bill once, and puts what is scanned meanwhile on the next one', async () => {
    const { items } = aStockedProduct();
    const { get, store, scan } = await openTill('BILLING');
    const billing = get(BillingCounter);
    store.addManualItem('Alteration', 1, 100);

    await Promise.all([billing.createPendingBill(), billing.createPendingBill(), scan(items[0]?.barcode)]);

    expect(await shop.bridge.pos.paymentQueue()).toMatchObject([{ grandTotal: 100 }]);
    expect(store.lines()).toMatchObject([{ productItemIds: [items[0]?.id] }]);
  });

  test('keeps a scan off the bill that a waiting key is about to send', async () => {
    const { items } = aStockedProduct();
    const { get, store, scan } = await openTill('BILLING');
    const sales = get(PosSalesClient);
    const { createBill } = sales;
    vi.spyOn(sales, 'createBill').mockImplementation((request) => pause(100).then(() => createBill(request)));

    const lastOfBill = scan(items[0]?.barcode);
    void get(InputQueue).lineUp(() => get(BillingCounter).createPendingBill());
    await Promise.all([lastOfBill, scan(items[1]?.barcode)]);

    expect(store.lines()).toMatchObject([{ productItemIds: [items[1]?.id] }]);
  });

  test('begins no edit, and does not send one as a second bill', async () => {
    anOpenShift();
    const { invoiceNumber } = aSale([manualRow(100)]);
    const { get, message } = await openTill('BILLING');
    const completedBills = get(CompletedBillFlow);
    completedBills.openBillAction('EDIT');
    expect(completedBills.billActionMode()).toBeNull();
    expect(message()).toContain('cancel the bill and make a new one');

    // It was begun here by someone who may take payment.
    completedBills.billActionLookup.set(invoiceNumber);
    await completedBills.lookupBillAction();
    completedBills.startCompletedBillEdit();
    await get(BillingCounter).createPendingBill();
    expect(message()).toBe('An edited bill must be completed at a counter that takes payment.');
    expect(await shop.bridge.pos.paymentQueue()).toEqual([]);
  });

  test('obeys the permissions of its role, and never takes money', async () => {
    const { get } = await openTill('BILLING');
    const [access, counter] = [get(AccessService), get(Counter)];
    const role = access.activeRole();
    expect(counter.canAction('POS_CANCEL_BILL')).toBe(true);

    await access.saveRole({ name: '', code: '', ...role, permissions: {}, actions: ['POS_PAYMENT'] });
    expect([counter.canAction('POS_CANCEL_BILL'), counter.canAction('POS_PAYMENT')]).toEqual([false, false]);
  });
});

describe('the cashier counter', () => {
  async function startPaying() {
    anOpenShift();
    const first = anUnpaidBill([manualRow(100)]);
    const till = await openTill('CASHIER');
    const cashier = till.get(CashierCounter);
    await cashier.refreshSalesQueue();
    const second = anUnpaidBill([manualRow(900)]);
    till.payment.openPayment();
    return { ...till, cashier, first, second };
  }

  test('closes the payment of a bill that has left the queue, and pays no other', async () => {
    const { payment, cashier, first, second, message } = await startPaying();
    await cashier.refreshSalesQueue();
    expect(payment.paymentVisible()).toBe(true);

    aPayment(first);
    await cashier.refreshSalesQueue();
    expect([payment.paymentVisible(), message()]).toEqual([false, 'This bill is not awaiting payment.']);

    // The last key of a payment opens one too.
    await cashier.refreshSalesQueue();
    payment.openPayment();
    expect([cashier.loadedSale(), payment.paymentVisible()]).toEqual([null, false]);
    await cashier.showNextBill();
    payment.openPayment();
    expect([cashier.loadedSale()?.id, payment.paymentVisible()]).toEqual([second.saleId, true]);
  });

  test('pays no bill in place of one that left the queue while it was being read', async () => {
    const { get, payment, cashier, first } = await startPaying();
    payment.closePayment();
    const sales = get(PosSalesClient);
    const { paymentQueue } = sales;
    vi.spyOn(sales, 'paymentQueue').mockImplementationOnce(async (search) => {
      const queue = await paymentQueue(search);
      aPayment(first);
      return queue;
    });
    await cashier.refreshSalesQueue();
    await cashier.refreshSalesQueue();
    payment.openPayment();
    expect([cashier.loadedSale(), payment.paymentVisible()]).toEqual([null, false]);
  });

  test('takes money at once for a bill that comes to an empty queue', async () => {
    anOpenShift();
    const paidElsewhere = anUnpaidBill([manualRow(100)]);
    const { get, payment } = await openTill('CASHIER');
    const cashier = get(CashierCounter);
    await cashier.refreshSalesQueue();
    aPayment(paidElsewhere);
    await cashier.refreshSalesQueue();
    anUnpaidBill([manualRow(900)]);
    await cashier.refreshSalesQueue();
    payment.openPayment();
    expect(payment.paymentVisible()).toBe(true);
  });

  test('says that a bill is paid when only the answer to its own payment was lost', async () => {
    const { get, payment, cashier, first, second, message } = await startPaying();
    const sales = get(PosSalesClient);
    const { recordPayment } = sales;
    const noAnswer = () => Promise.reject(new Error('No answer.'));
    vi.spyOn(sales, 'recordPayment').mockImplementationOnce((request) => recordPayment(request).then(noAnswer));
    vi.spyOn(sales, 'getSale').mockImplementationOnce(noAnswer);
    await payPrefilledCash(payment);
    expect(payment.paymentFailureMessage()).toBe('No answer.');

    await cashier.refreshSalesQueue();
    await expect.poll(message).toContain(`${first.invoiceNumber} is paid.`);
    expect(payment.paymentVisible()).toBe(false);
    await cashier.refreshSalesQueue();
    expect(cashier.loadedSale()?.id).toBe(second.saleId);
  });

  test('counts the drawer in spite of a draft that it cannot show, and closes no later shift with that count', async () => {
    anOpenShift(0);
    const { get, store, message } = await openTill('CASHIER');
    const shift = get(ShiftFlow);
    store.addManualItem('Alteration', 1, 100);
    await shift.closeShift();
    expect(shift.shiftDialog()).toBe('CLOSE');

    cashSessions().close({ denominations: { total: 0 } });
    anOpenShift(0);
    await shift.confirmShift();
    expect([shift.shiftDialog(), cashSessions().getStatus().status]).toEqual([null, 'OPEN']);
    expect(message()).toMatch(/^The shift that was being counted has already been closed/);
  });

  test('a scan wins over the reloads of the queue before and after it', async () => {
    anOpenShift();
    const [, scanned] = [anUnpaidBill([manualRow(100)]), anUnpaidBill([manualRow(900)])];
    const { get, payment } = await openTill('CASHIER');
    const cashier = get(CashierCounter);

    const before = cashier.refreshSalesQueue();
    cashier.queueSearch.set(scanned.invoiceNumber);
    const scan = cashier.scanCashierBill();
    void get(InputQueue).lineUp(() => payment.openPayment());
    await Promise.all([before, scan, cashier.refreshSalesQueue()]);

    expect([payment.paymentVisible(), payment.payableTotal()]).toEqual([true, 900]);
  });

  test('stays empty after a scanned bill was paid elsewhere, until a number is typed', async () => {
    anOpenShift();
    const [first, scanned] = [anUnpaidBill([manualRow(100)]), anUnpaidBill([manualRow(900)])];
    const cashier = (await openTill('CASHIER')).get(CashierCounter);
    cashier.queueSearch.set(scanned.invoiceNumber);
    await cashier.scanCashierBill();
    aPayment(scanned);
    await cashier.refreshSalesQueue();
    await cashier.refreshSalesQueue();
    expect(cashier.loadedSale()).toBeNull();
    cashier.queueSearch.set(first.invoiceNumber.slice(-3));
    await cashier.refreshSalesQueue();
    expect(cashier.loadedSale()?.id).toBe(first.saleId);
  });

  test('shows the waiting bills again after a slip that is paid already', async () => {
    const { payment, cashier, first, second, message } = await startPaying();
    aPayment(first);
    payment.closePayment();
    cashier.queueSearch.set(first.invoiceNumber);
    await cashier.scanCashierBill();
    await cashier.refreshSalesQueue();
    expect([cashier.loadedSale(), message()]).toEqual([null, 'This bill is not awaiting payment.']);
    await cashier.showNextBill();
    expect(cashier.loadedSale()?.id).toBe(second.saleId);
  });

  test('says so when another cashier was first', async () => {
    const { payment, first, message } = await startPaying();
    aPayment(first, { idempotencyKey: `payment:${first.saleId}` });
    await payPrefilledCash(payment);
    expect(message()).toBe(`${first.invoiceNumber} was already paid. No new payment was recorded.`);
  });

  test('shows no bill whose details cannot be read, and adjusts no bill that it does not show', async () => {
    const { get, store, cashier, first } = await startPaying();
    aPayment(first);
    await cashier.refreshSalesQueue();
    vi.spyOn(get(PosSalesClient), 'getSale').mockRejectedValue(new Error('Offline.'));
    await cashier.showNextBill();
    store.addManualItem('Alteration', 1, 100);
    get(BillAdjustment).openDiscount();
    expect([cashier.loadedSale(), get(BillAdjustment).discountVisible()]).toEqual([null, false]);
  });
});

describe('exchanges', () => {
  beforeEach(() => void anOpenShift());

  test('a confirmed return is reported as done even when the bill cannot be read again', async () => {
    const { invoiceNumber } = aSale([manualRow(100, { quantity: 3 })]);
    const { get, message } = await openTill();
    const [itemReturn, choices] = [get(ItemReturn), get(ReturnChoices)];
    itemReturn.exchangeLookupDraft.set(invoiceNumber);
    await itemReturn.lookupExchange();
    choices.toggleExchangeItemByNumber(1);

    vi.spyOn(get(PosSalesClient), 'lookupExchangeSale').mockRejectedValue(new Error('Offline.'));
    await itemReturn.confirmExchangeReturn();

    expect(message()).toMatch(/^Exchange \S+ created\./);
    expect([itemReturn.exchangeResult()?.amount, choices.exchangeSale()]).toEqual([100, null]);
  });

  async function findForReturn(code = '', opening = openTill()) {
    const till = await opening;
    const [itemReturn, choices] = [till.get(ItemReturn), till.get(ReturnChoices)];
    itemReturn.exchangeLookupDraft.set(code);
    await itemReturn.lookupExchange();
    return { ...till, itemReturn, choices };
  }

  function loseNextReturnAnswer(sales: PosSalesClient): void {
    const { confirmExchange } = sales;
    vi.spyOn(sales, 'confirmExchange').mockImplementationOnce((request) =>
      confirmExchange(request).then(() => Promise.reject(new Error('No answer.'))),
    );
  }

  test('the scanned unit gets the focus and goes back, and no choice of its bill returns it again', async () => {
    const { items } = aStockedProduct({ quantity: 2 });
    const unit = items.toSorted((first, second) => (first.id < second.id ? -1 : 1)).slice(1);
    const { invoiceId } = anEditedSale(aSale([rowOf(items)]).invoiceId, [manualRow(5000), rowOf(items)]);
    const { itemReturn, choices, message } = await findForReturn(unit[0]?.barcode);
    choices.toggleActiveExchangeItem();
    await itemReturn.confirmExchangeReturn();
    expect(itemReturn.exchangeResult()?.amount).toBe(200);

    const advice = 'If another of its kind was booked in its place, scan the receipt.';
    const refusal = `${ALREADY_RETURNED} ${advice}`;
    await itemReturn.lookupExchange();
    expect([message(), choices.exchangeSale()]).toEqual([refusal, null]);

    aSale([rowOf(unit)]);
    await itemReturn.lookupExchange();
    for (const candidate of itemReturn.exchangeCandidates().filter(({ saleId }) => saleId === invoiceId)) {
      await itemReturn.chooseExchangeCandidate(candidate);
    }
    expect([message(), choices.exchangeSale()]).toEqual([refusal, null]);

    itemReturn.exchangeLookupDraft.set(invoiceId);
    await itemReturn.lookupExchange();
    expect(choices.exchangeSale()).not.toBeNull();
    itemReturn.exchangeLookupDraft.set(aStockedProduct({ quantity: 1 }).items[0]?.barcode ?? '');
    await itemReturn.lookupExchange();
    expect([message(), choices.exchangeSale()]).toEqual([`${NEVER_SOLD} ${advice}`, null]);
  });

  test('a refund whose answer is lost is paid out once, also after a reload, and the next one is new', async () => {
    const { invoiceNumber } = aSale([manualRow(100, { quantity: 3 })]);
    const before = await findForReturn(invoiceNumber);
    loseNextReturnAnswer(before.get(PosSalesClient));
    before.itemReturn.exchangeSettlementType.set('CASH_REFUND');
    before.choices.toggleExchangeItemByNumber(1);
    await before.itemReturn.confirmExchangeReturn();

    const reloaded = tillIn(reloadWindow(PROVIDERS));
    const { itemReturn, choices, message } = await findForReturn(invoiceNumber, reloaded);
    itemReturn.exchangeSettlementType.set('CASH_REFUND');
    choices.toggleExchangeItemByNumber(1);
    await itemReturn.confirmExchangeReturn();
    expect([cashSessions().getStatus().cashOut, message()]).toEqual([100, expect.stringContaining('already created')]);

    choices.toggleExchangeItemByNumber(1);
    await itemReturn.confirmExchangeReturn();
    expect(cashSessions().getStatus().cashOut).toBe(200);
  });

  test('a closed dialog opens no bill under the keys of the next sale', async () => {
    const { get, itemReturn, choices } = await findForReturn(aSale([manualRow(100)]).invoiceNumber);
    const lookup = itemReturn.lookupExchange();
    get(ExchangeFlow).closeExchange();
    await lookup;
    expect(choices.exchangeSale()).toBeNull();
  });

  test('another article of a bill is returned although the answer to the first return was lost', async () => {
    const { invoiceNumber } = aSale([manualRow(100), manualRow(70)]);
    const { get, itemReturn, choices } = await findForReturn(invoiceNumber);
    loseNextReturnAnswer(get(PosSalesClient));
    itemReturn.exchangeSettlementType.set('CASH_REFUND');
    choices.toggleExchangeItemByNumber(1);
    await itemReturn.confirmExchangeReturn();
    await itemReturn.lookupExchange();
    choices.toggleExchangeItemByNumber(1);
    await itemReturn.confirmExchangeReturn();
    expect(cashSessions().getStatus().cashOut).toBe(170);
  });

  test('a refund or a cash-out that finds the shift closed elsewhere asks for one, and then goes on', async () => {
    const { get, itemReturn, choices } = await findForReturn(aSale([manualRow(100)]).invoiceNumber);
    const [shift, movement] = [get(ShiftFlow), get(CashMovementFlow)];
    itemReturn.exchangeSettlementType.set('CASH_REFUND');
    choices.toggleExchangeItemByNumber(1);
    movement.cashMovementReason.set('Tea');
    movement.cashMovementAmount.set('100');

    for (const payOut of [() => itemReturn.confirmExchangeReturn(), () => movement.confirmCashMovement()]) {
      cashSessions().close({ denominations: { total: 0 }, varianceReason: 'Banked' });
      await payOut();
      await readThatTheShiftIsClosed(get);
      await shift.confirmShift();
      await payOut();
      expect(cashSessions().getStatus().cashOut).toBe(100);
    }
  });

  test('a cash-out that a closed shift refused does not fill the next dialog', async () => {
    const { get } = await openTill();
    const [shift, movement] = [get(ShiftFlow), get(CashMovementFlow)];
    await shift.refreshCashSession();
    await movement.openCashMovement();
    movement.cashMovementReason.set('Tea');
    movement.cashMovementAmount.set('100');
    cashSessions().close({ denominations: { total: 0 }, varianceReason: 'Banked' });
    await movement.confirmCashMovement();
    movement.cancelCashMovement();
    await readThatTheShiftIsClosed(get);
    await shift.confirmShift();
    await movement.openCashMovement();
    expect(movement.cashMovementAmount()).toBe('');
  });

  test('a scanned garment that cannot be returned chooses no other in its place', async () => {
    const vest = aStockedProduct({ productName: 'Vest', isReturnable: false });
    const shirt = aStockedProduct({ productName: 'Shirt' });
    const { invoiceNumber } = aSale([rowOf(vest.items.slice(0, 1)), rowOf(shirt.items.slice(0, 1))]);
    const { choices, itemReturn } = await findForReturn(vest.items[0]?.barcode);
    choices.toggleActiveExchangeItem();
    expect(choices.selections()).toEqual([]);

    itemReturn.exchangeLookupDraft.set(invoiceNumber);
    await itemReturn.lookupExchange();
    choices.toggleActiveExchangeItem();
    expect(choices.selections()).toHaveLength(1);
  });

  test('a cash movement without an answer is shown again, even after a reload, and booked once', async () => {
    const { get } = await openTill();
    await get(ShiftFlow).refreshCashSession();
    let movement = get(CashMovementFlow);
    const enter = async (reason: string, amount: string) => {
      await movement.openCashMovement();
      movement.cashMovementReason.set(reason);
      movement.cashMovementAmount.set(amount);
      await movement.confirmCashMovement();
      movement.cancelCashMovement();
    };
    const { recordCashMovement } = shop.bridge.pos;
    vi.spyOn(shop.bridge.pos, 'recordCashMovement').mockImplementationOnce(async (request) => {
      await recordCashMovement(request);
      throw new Error('No answer.');
    });

    await enter('Tea', '40');
    const reloaded = await tillIn(reloadWindow(PROVIDERS));
    await reloaded.get(ShiftFlow).refreshCashSession();
    movement = reloaded.get(CashMovementFlow);
    await movement.openCashMovement();
    expect([movement.cashMovementReason(), movement.cashMovementAmount()]).toEqual(['Tea', '40']);
    await enter('Soap', '30');
    expect(cashSessions().getStatus().cashOut).toBe(40);
    await enter('Soap', '30');
    expect(cashSessions().getStatus().cashOut).toBe(70);
  });

  test('a role that takes no payment gives store credit, but no cash by return or by cancellation', async () => {
    const { invoiceNumber } = aSale([manualRow(100)]);
    const { get, itemReturn, choices, message } = await findForReturn(invoiceNumber, openTill('BILLING'));
    const completedBills = await cancelBill(get(CompletedBillFlow), invoiceNumber);
    expect(completedBills.billActionError()).toMatch(/^You do not have permission to refund cash/);

    choices.toggleExchangeItemByNumber(1);
    itemReturn.exchangeSettlementType.set('CASH_REFUND');
    await itemReturn.confirmExchangeReturn();
    expect(message()).toMatch(/^You do not have permission to refund cash/);
    itemReturn.exchangeSettlementType.set('STORE_CREDIT');
    await itemReturn.confirmExchangeReturn();
    expect(itemReturn.exchangeResult()).toMatchObject({ status: 'CREDIT_ISSUED' });
  });

  test('a failed release is told, and a bill whose credit was taken over goes on without it', async () => {
    freezeClock();
    const credit = anExchange(aSale([manualRow(100)]).invoiceNumber);
    const { get, store, payment, message } = await openTill();
    const applyCredit = () => {
      get(ExchangeFlow).exchangeCreditDraft.set(credit.creditNumber);
      return get(ExchangeFlow).applyExchangeCredit();
    };
    await applyCredit();
    vi.spyOn(get(PosSalesClient), 'releaseExchangeCredit').mockRejectedValue(new Error('Offline.'));
    get(OpenBills).discardAll();
    await expect.poll(message).toMatch(/^Exchange credit EXC000001 could not be released/);

    moveClock(31 * 60_000);
    await applyCredit();
    store.addManualItem('Shirt', 1, 499);
    moveClock(31 * 60_000);
    aReservedCredit(credit, 'another counter');
    payment.openPayment();
    await payPrefilledCash(payment);
    expect(payment.paymentFailureMessage()).toContain('EXC000001 has been taken off it.');
    expect([payment.payableTotal(), payment.tender.paymentStep()]).toEqual([499, 'MODE']);
    expect(vi.mocked(get(TillFocus)).moveTo.mock.lastCall).toEqual(['pos-payment-CASH']);
  });

  test('a bill goes on without a credit that an erase or a restore has removed', async () => {
    const credit = anExchange(aSale([manualRow(100)]).invoiceNumber);
    const { get, store, payment } = await openTill();
    get(ExchangeFlow).exchangeCreditDraft.set(credit.creditNumber);
    await get(ExchangeFlow).applyExchangeCredit();
    store.addManualItem('Shirt', 1, 499);
    const selection: EraseSelection = { categories: ['SALES'], scope: 'LOCAL_ONLY' };
    await shop.bridge.database.eraseData({ selection, confirmation: 'ERASE' });

    payment.openPayment();
    await payPrefilledCash(payment);
    expect(payment.paymentFailureMessage()).toContain('EXC000001 has been taken off it.');
    await payPrefilledCash(payment);
    expect(await bookedBills()).toHaveLength(1);
  });

  test('a bill holds a credit only for as long as it is reserved', async () => {
    const aCredit = () => anExchange(aSale([manualRow(296.65)]).invoiceNumber);
    const [free, taken] = [aCredit(), aCredit()];
    aReservedCredit(taken);
    const { get, store } = await openTill();
    const apply = ({ creditNumber }: typeof free) => {
      get(ExchangeFlow).exchangeCreditDraft.set(creditNumber);
      return get(ExchangeFlow).applyExchangeCredit();
    };
    store.addManualItem('Shirt', 1, 499);

    await apply(free);
    expect(get(BillFigures).payableTotal()).toBe(202.35);
    await apply(taken);
    expect([store.activeSession().exchangeCreditId, get(BillFigures).payableTotal()]).toEqual([null, 499]);

    await apply(free);
    get(OpenBills).discardAll();
    await expect
      .poll(() => shop.bridge.pos.lookupExchangeCredit(free.creditNumber))
      .toMatchObject({ status: 'ISSUED' });
  });
});
