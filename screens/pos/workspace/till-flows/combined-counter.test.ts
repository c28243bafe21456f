import { openWindow, reloadWindow } from '#tests/support/screens';
import {
  TILL_PROVIDERS,
  cancelBill,
  payPrefilledCash,
  readThatTheShiftIsClosed,
  tillIn,
  useTill,
} from '#tests/till/open-till';
import { Injector, runInInjectionContext } from '@angular/core';
import { describe, expect, test, vi } from 'vitest';
import { execute } from '#core/database/connection';
import { aStockedProduct, aVerifiedPurchase, itemsOf } from '#tests/support/catalogue';
import { aLabelPrinter, recordPrints } from '#tests/support/printers';
import {
  anExchange,
  anOpenShift,
  anUnpaidBill,
  aReservedCredit,
  aSale,
  aSaleRequest,
  cashSessions,
  freezeClock,
  moveClock,
  manualRow,
  rowOf,
} from '#tests/support/sales';
import { batchOf, inventory } from '#tests/support/stock';
import { CashSessionService } from '../../clients/cash-session-service';
import { BillBooking } from '../bills/bill-booking';
import { BillFigures } from '../bills/bill-figures';
import { OpenBills } from '../bills/open-bills';
import { UnbilledGoods } from '../bills/unbilled-goods';
import { LineEditing } from '../cart/line-editing';
import { ManualEntry } from '../cart/manual-entry';
import { CompletedBillFlow } from '../completed-bills/completed-bill-flow';
import { HostLink } from '../frame/host-link';
import { TillFocus } from '../frame/till-focus';
import { LeaveFlow } from '../shift/leave-flow';
import { ShiftFigure } from '../shift/shift-figure';
import { ShiftFlow } from '../shift/shift-flow';
import { InventoryCheck } from '../side-tasks/inventory-check';

const { shop, openTill, bookedBills } = useTill();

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
    const reloaded = await tillIn(reloadWindow(TILL_PROVIDERS));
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

    const reloaded = await tillIn(reloadWindow(TILL_PROVIDERS));
    const editing = reloaded.get(LineEditing);
    editing.beginQuantityEdit();
    editing.updateQuantityDraft('3');
    await editing.confirmQuantityEdit();
    const lines = [
      { quantity: 2, rate: 150 },
      { quantity: 1, rate: sku.sellingPrice },
    ];
    expect(reloaded.store.lines()).toMatchObject(lines);

    const again = await tillIn(reloadWindow(TILL_PROVIDERS));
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
