/*
 * Checks what a bill key promises: the same request sent again answers with the first bill, and
 * another request under that key books nothing. The cases run through paid sales, edits and
 * pending bills, and through a GST change between two attempts. Expected texts hold whole bill
 * numbers, so they depend on the frozen clock and on the order in which each test books its bills.
 */
import { beforeEach, expect, it } from 'vitest';
import type { SaleCompletionRequest } from '#common/sales/bill-requests';
import { execute, queryValue } from '#core/database/connection';
import { aStockedProduct } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import {
  anEditedSale,
  anUnpaidBill,
  aPayment,
  aSale,
  aSaleRequest,
  freezeClock,
  manualRow,
  rowOf,
  sales,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { PosSaleService } from '../pos-sale-service.ts';

useShop();
beforeEach(() => freezeClock());

const billCount = () => queryValue<number>('SELECT COUNT(*) FROM sales_invoices');

it('answers a repeated sale, edit or pending bill with the first result', async () => {
  const { items } = aStockedProduct();
  const rows = [rowOf(items.slice(0, 1)), manualRow(100)];

  const request = aSaleRequest(rows, { billKey: 'sale', receivedAmount: 2000 });
  const sale = await PosSaleService.getInstance().complete(request);
  expect(await PosSaleService.getInstance().complete(request)).toEqual({ ...sale, duplicate: true });
  // One audit row after two calls shows that the repeat wrote nothing.
  expect(queryValue('SELECT COUNT(*) FROM sales_audit')).toBe(1);

  const edit = () => anEditedSale(sale.invoiceId, rows, { billKey: 'edit' });
  // The left edit runs first and books the bill; the right one is the repeat, so the duplicate
  // mark is added to the left.
  expect({ ...edit(), duplicate: true }).toEqual(edit());

  const send = () => anUnpaidBill([rowOf(items.slice(1, 2))], { billKey: 'pending' });
  const pending = send();
  expect(send()).toEqual({ ...pending, duplicate: true });
  aPayment(pending);
  // A repeat reports the bill as it stands now, so after the payment it is COMPLETED and no longer
  // awaits payment.
  expect(send()).toMatchObject({ saleId: pending.saleId, status: 'COMPLETED' });
  // The sale, the bill that replaced it and the pending bill; the edited sale keeps its row.
  expect(billCount()).toBe(3);
});

it('books nothing for a repeat that differs, and names the stored bill', () => {
  const { items } = aStockedProduct();
  const unit = (index: number, unitPrice = 200) => rowOf(items.slice(index, index + 1), { unitPrice });
  const rows = [unit(0), manualRow(100)];
  // This takes the first number of the day, so the bill under test ends in 2. It also serves below
  // as a bill to edit with a key that is already taken.
  const other = aSale([manualRow(1)]);
  const { invoiceId } = aSale(rows, { billKey: 'key' });
  const refusal = 'This bill was already paid as 260902000002 for ₹300.00. Nothing new was booked.';

  // Each entry changes one thing about a bill of 200 + 100 = 300. The bag costs 0, so the sum
  // alone would not show it, and unit(1) is another unit at the same price.
  const changes: Partial<SaleCompletionRequest>[] = [
    { items: [...rows, manualRow(0, { manualName: 'Bag' })] },
    { items: [unit(0)] },
    { items: [unit(1), manualRow(100)] },
    { items: [unit(0, 150), manualRow(100)] },
    { items: [unit(0), manualRow(100, { manualName: 'Lining' })] },
    { discount: { discountType: 'PERCENTAGE', discountValue: 10 } },
    { returnCashAmount: 20 },
    { shownTotal: 310 },
    { paymentMode: 'UPI' },
    { receivedAmount: 500 },
  ];
  for (const change of changes) {
    expectRefusal(() => aSale(rows, { billKey: 'key', ...change }), refusal);
  }
  expectRefusal(() => anEditedSale(other.invoiceId, rows, { billKey: 'key' }), refusal);

  sales().cancelCompletedSale(invoiceId);
  expectRefusal(
    () => aSale(rows, { billKey: 'key' }),
    'This bill was booked as 260902000002 for ₹300.00 and has since been cancelled. Nothing new was booked.',
  );
});

it('refuses a total other than the one shown, but still answers a repeat', () => {
  const { items } = aStockedProduct();
  const setGst = (rate: number) => execute('UPDATE product_skus SET gst_rate = ?', [rate]);
  const rows = [rowOf(items.slice(0, 1), { unitPrice: 1000 })];
  execute(`UPDATE products SET gst_mode = 'EXCLUSIVE'`);
  setGst(18);

  const refusal = 'The bill total has changed from ₹1050.00 to ₹1180.00. Nothing was booked.';
  // The refused attempt must not use up the key: the same key books the bill a few lines below.
  expectRefusal(() => aSale(rows, { billKey: 'key', paymentMode: 'UPI', shownTotal: 1050 }), refusal);
  expectRefusal(() => anUnpaidBill(rows, { shownTotal: 1050 }), refusal);

  const pay = () => aSale(rows, { billKey: 'key', shownTotal: 1180 });
  expect(pay()).toMatchObject({ grandTotal: 1180, duplicate: false });
  // Priced again, 1000 would now come to 1050. The repeat still answers 1180, because its shown
  // total is compared with the stored bill.
  setGst(5);
  expect(pay()).toMatchObject({ grandTotal: 1180, duplicate: true });
});
