/*
 * Checks bill numbering through the calls that create, cancel and pay bills, against a stored
 * counter and stored invoices. The clock stands at the last millisecond of a day, so moveClock(1)
 * is enough to reach the next one. Some tests edit the tables directly to make the counter and the
 * bills disagree.
 */
import { beforeEach, expect, it } from 'vitest';
import { execute, queryValue } from '#core/database/connection';
import { aStockedProduct } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import { anUnpaidBill, aPayment, freezeClock, manualRow, moveClock, rowOf, sales } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';

useShop();
beforeEach(() => freezeClock('2026-09-02T23:59:59.999'));

const aBill = () => anUnpaidBill([manualRow(10)]);
/**
 * Writes past the counter, which keeps its value while the stored bill gets another number.
 */
const renumber = (saleId: string, number: string) =>
  execute('UPDATE sales_invoices SET invoice_number = ? WHERE id = ?', [number, saleId]);

it('counts through the local day, past cancelled bills, and starts again at midnight', () => {
  // The cancelled bill keeps 000001, so the next bill gets 000002.
  expect(sales().cancelSale(aBill().saleId).invoiceNumber).toBe('260902000001');
  expect(aBill().invoiceNumber).toBe('260902000002');
  moveClock(1);
  expect(aBill().invoiceNumber).toBe('260903000001');
});

it('continues past whichever is further on, the counter or the stored bills', () => {
  renumber(aBill().saleId, '260902000041');
  renumber(aBill().saleId, '2609029ABCDE');
  execute('DELETE FROM pos_daily_bill_sequences');
  // With the counter row gone, the stored 000041 decides; 2609029ABCDE is twelve characters long
  // but not counted.
  expect(aBill().invoiceNumber).toBe('260902000042');
  execute('UPDATE pos_daily_bill_sequences SET current_number = 999998');
  // The counter at 999998 now outranks the stored 000042. 999999 is still issued, and the bill
  // after it is refused.
  expect(aBill().invoiceNumber).toBe('260902999999');
  expectRefusal(aBill, 'The POS bill-number sequence for 260902 is exhausted.');
});

it('numbers a bill that still carries a placeholder when it is paid', () => {
  const bill = anUnpaidBill([rowOf(aStockedProduct().items)]);
  renumber(bill.saleId, `PENDING-${bill.saleId}`);
  // Creating the bill already used 000001, so payment issues 000002. The stock note below shows
  // that the number is replaced before the units are booked as sold.
  expect(aPayment(bill).invoiceNumber).toBe('260902000002');
  expect(sales().getSale('260902000002').sale.id).toBe(bill.saleId);
  expect(queryValue(`SELECT notes FROM inventory_stock_movements WHERE movement_type = 'SALE'`)).toBe(
    'Sale 260902000002',
  );
});
