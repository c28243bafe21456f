import { reloadWindow } from '#tests/support/screens';
import { TILL_PROVIDERS, payPrefilledCash, tillIn, useTill } from '#tests/till/open-till';
import { describe, expect, test, vi } from 'vitest';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { aStockedProduct } from '#tests/support/catalogue';
import { anOpenShift, aSale, rowOf } from '#tests/support/sales';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { BillBooking } from '../bills/bill-booking';
import { OpenBills } from '../bills/open-bills';

const { shop, openTill, bookedBills } = useTill();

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
    const { get, store, message } = await tillIn(reloadWindow(TILL_PROVIDERS));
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
    const { get, store, message } = await tillIn(reloadWindow(TILL_PROVIDERS));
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
    const again = await tillIn(reloadWindow(TILL_PROVIDERS));
    await again.get(BillBooking).checkSavedBills();
    const box = () => again.get(MessageBoxes).current();
    await expect.poll(() => box()?.message).toContain(`already paid as ${billNumber} for ₹100.00.`);
    box()?.answer('');

    const settled = await tillIn(reloadWindow(TILL_PROVIDERS));
    const findBill = vi.spyOn(settled.get(PosSalesClient), 'findBillByKey');
    await settled.get(BillBooking).checkSavedBills();
    expect(findBill).not.toHaveBeenCalled();
  });
});
