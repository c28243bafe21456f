import { payPrefilledCash, useTill } from '#tests/till/open-till';
import { describe, expect, test, vi } from 'vitest';
import { anOpenShift, anUnpaidBill, aPayment, cashSessions, manualRow } from '#tests/support/sales';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { BillAdjustment } from '../cart/bill-adjustment';
import { CashierCounter } from '../counters/cashier-counter';
import { InputQueue } from '../frame/input-queue';
import { ShiftFlow } from '../shift/shift-flow';

const { openTill } = useTill();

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
