import { beforeEach, expect, it } from 'vitest';
import type { SaleCompletionRequest } from '#common/sales/bill-requests';
import { billRefund } from '#common/sales/bill-refund';
import { execute } from '#core/database/connection';
import {
  anEditedSale,
  anExchange,
  anOpenShift,
  anUnpaidBill,
  aSale,
  cashSessions,
  eligibilityOf,
  expectedCash,
  freezeClock,
  manualRow,
  sales,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';

useShop();
beforeEach(() => {
  freezeClock();
  anOpenShift(1000);
});

const aShirtSale = (fields: Partial<SaleCompletionRequest> = {}) =>
  aSale([manualRow(500)], { returnCashAmount: 100, ...fields }).invoiceId;

function drawerChangeBy(step: () => unknown): number {
  const before = expectedCash();
  step();
  return expectedCash() - before;
}

function changeShift(): void {
  cashSessions().close({ denominations: { total: expectedCash() } });
  anOpenShift(1000);
}

it('values returned goods net of their share', () => {
  expect(anExchange(aShirtSale()).amount).toBe(400);

  const { invoiceId } = aSale([manualRow(100), manualRow(100), manualRow(100), manualRow(0)], { returnCashAmount: 10 });
  expect(eligibilityOf(invoiceId).items.map((line) => line.exchangeValue)).toEqual([96.67, 96.66, 96.67, 0]);
});

it('takes it off the rest when an earlier version has refunded a unit in full', () => {
  const { invoiceId } = aSale([manualRow(500, { quantity: 2 })]);
  anExchange(invoiceId);
  execute('UPDATE sales_invoices SET cash_return_amount = 100');
  expect(anExchange(invoiceId).amount).toBe(400);
});

it.each<[Partial<SaleCompletionRequest>, number, number]>([
  [{ paymentMode: 'CASH' }, 400, 0],
  [{ paymentMode: 'UPI' }, 0, 400],
  [{ paymentMode: 'CARD' }, 0, 400],
  [{ paymentMode: 'SPLIT', cashAmount: 300, upiAmount: 200 }, 200, 200],
  [{ paymentMode: 'SPLIT', cashAmount: 60, upiAmount: 440 }, 0, 400],
])('cancels %o with %d in cash and %d without, in its own shift or a later one', (fields, cash, cashless) => {
  const [first, second] = [aShirtSale(fields), aShirtSale(fields)];
  const { payment } = sales().getSale(first);
  expect(payment && billRefund(payment, 100)).toEqual({ cash, cashless });

  expect(drawerChangeBy(() => sales().cancelCompletedSale(first))).toBe(0 - cash);
  changeShift();
  expect(drawerChangeBy(() => sales().cancelCompletedSale(second))).toBe(0 - cash);
});

it.each([
  [undefined, 100, 100],
  [100, 100, 100],
  [150, 150, 50],
  [0, 0, 200],
])('edits a bill of 500 to 600 with Return Cash %s', (returnCashAmount, stored, drawerChange) => {
  const edit = (saleId: string) =>
    anEditedSale(saleId, [manualRow(600)], { returnCashAmount, billKey: `edit of ${saleId}` });
  const [first, second] = [aShirtSale(), aShirtSale()];

  expect(drawerChangeBy(() => edit(first))).toBe(drawerChange);
  changeShift();
  expect(drawerChangeBy(() => edit(second))).toBe(drawerChange);
  expect(sales().getSale(edit(second).invoiceId).sale.cash_return_amount).toBe(stored);
});

it('pays it out when the edited bill had never been paid', () => {
  const { saleId } = anUnpaidBill([manualRow(500)], { returnCashAmount: 100 });
  expect(drawerChangeBy(() => anEditedSale(saleId, [manualRow(500)]))).toBe(400);
});
