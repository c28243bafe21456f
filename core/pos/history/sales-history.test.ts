import { beforeEach, expect, it } from 'vitest';
import { DAY_MS } from '#common/local-date';
import { EMPTY_HISTORY_SUMMARY, type SalesHistoryFilter } from '#common/sales/sales-history';
import { aStockedProduct } from '#tests/support/catalogue';
import {
  anExchange,
  anOpenShift,
  anUnpaidBill,
  aReservedCredit,
  aSale,
  freezeClock,
  manualRow,
  moveClock,
  rowOf,
  sales,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';

useShop();

/** Yesterday: a bill of 500 and one of 499, and a credit for the first. Today: one row of every kind. */
beforeEach(() => {
  freezeClock('2026-09-01T23:00:00');
  anOpenShift(5000);
  const credit = anExchange(aSale([manualRow(500, { manualName: 'Kurta' })]).invoiceId);
  const toRefund = aSale([manualRow(499, { manualName: 'Saree' })]);
  const { items } = aStockedProduct({ productName: 'Shirt', quantity: 2, sellingPrice: 75, gstRate: 5 });
  const discount = { discountType: 'FIXED_AMOUNT', discountValue: 10 } as const;
  const steps = [
    () => aSale([rowOf(items), manualRow(50)], { returnCashAmount: 20 }),
    () => aSale([manualRow(310)], { paymentMode: 'SPLIT', cashAmount: 100, upiAmount: 200, discount }),
    () => aSale([manualRow(1000)], { paymentMode: 'CARD', cashier: 'Ravi', referenceNumber: 'SLIP-77' }),
    () => aSale([manualRow(320)], aReservedCredit(credit)),
    () => anExchange(toRefund.invoiceId, { settlementType: 'CASH_REFUND' }),
    () => sales().cancelCompletedSale(aSale([manualRow(60)]).invoiceId),
    () => anUnpaidBill([manualRow(70)]),
  ];
  for (const step of steps) {
    moveClock(DAY_MS / 24);
    step();
  }
});

it('lists today newest first, and totals only the money that was kept', () => {
  const { rows, summary } = sales().salesHistory();
  expect(rows).toMatchObject([
    { workflow_status: 'AWAITING_PAYMENT', payment_mode: null },
    { workflow_status: 'CANCELLED', payment_mode: null },
    { bill_type: 'RETURN', invoice_number: 'EXC000002', grand_total: -499, payment_mode: 'CASH', item_quantity: 1 },
    { bill_type: 'EXCHANGE', grand_total: 320, amount_payable: -180 },
    { payment_mode: 'CARD' },
    { payment_mode: 'SPLIT' },
    { bill_type: 'SALE', line_count: 2, item_quantity: 3 },
  ]);
  expect(summary).toEqual({
    invoice_count: 7,
    total_sales: 200 + 300 + 1000 - 180 - 499,
    total_discount: 10,
    total_tax: 7.14,
    average_bill: 821 / 5,
    cash_total: 180 + 100 - 180 - 499,
    upi_total: 200,
    card_total: 1000,
    split_total: 0,
    exchange_total: 500,
  });
});

it('counts what a credit leaves over as cash, whichever mode its bill names', () => {
  const credit = anExchange(aSale([manualRow(500)]).invoiceId);
  aSale([manualRow(320)], { ...aReservedCredit(credit), paymentMode: 'CARD' });
  expect(sales().salesHistory({ paymentMode: 'CARD' }).summary).toMatchObject({ card_total: 1000, cash_total: -180 });
});

it('narrows the rows and the summary by every filter', () => {
  const cases: [SalesHistoryFilter | string, number[]][] = [
    [{ start: Date.now() - DAY_MS, end: Date.now() - 6.5 * 3_600_000 }, [499, 500]],
    [{ status: 'COMPLETED' }, [-499, -180, 1000, 300, 200]],
    [{ status: 'CANCELLED' }, [60]],
    [{ paymentMode: 'CASH' }, [-499, -180, 200]],
    [{ billType: 'RETURN' }, [-499]],
    [{ cashier: ' rAV ' }, [1000]],
    [{ deviceId: 'elsewhere' }, []],
    [{ minAmount: 200, maxAmount: 300, gstRate: null }, [300, 200]],
    [{ discountedOnly: true }, [300]],
    [{ gstRate: 5 }, [200]],
    ['slip-7', [1000]],
    ['2609020000029', [300]],
    ['000000000001', [200]],
    ['000000000002', [200]],
  ];
  for (const [filter, amounts] of cases) {
    const { rows, summary } = sales().salesHistory(filter);
    expect(
      rows.map((row) => row.amount_payable),
      JSON.stringify(filter),
    ).toEqual(amounts);
    expect(summary.invoice_count).toBe(amounts.length);
  }
  expect(sales().salesHistory('nothing').summary).toEqual(EMPTY_HISTORY_SUMMARY);
});

it('finds a bill alone by its number, though the last digit could be a check digit', () => {
  moveClock(6 * DAY_MS);
  aSale([manualRow(100)]);
  aSale([manualRow(200)]);
  expect(sales().salesHistory('260908000001').rows).toMatchObject([{ grand_total: 100 }]);
});

it('shows the whole bill when a search matches one of its lines', () => {
  expect(sales().salesHistory('shirt')).toMatchObject({
    rows: [{ line_count: 2, item_quantity: 3 }],
    summary: { total_sales: 200 },
  });
});

it('lists the exchanges of the window, or of any time those that a search finds', () => {
  expect(sales().salesHistory({ status: 'EXCHANGE' }).summary).toMatchObject({ invoice_count: 2, exchange_total: 999 });
  const [shirts] = sales().salesHistory('shirt').rows;
  anExchange(shirts?.id ?? '', { quantity: 2 });
  expect(sales().salesHistory({ status: 'EXCHANGE', search: '000000000002' }).rows).toHaveLength(1);
  moveClock(400 * DAY_MS);
  expect(sales().salesHistory({ status: 'EXCHANGE' }).rows).toEqual([]);
  expect(sales().salesHistory({ status: 'EXCHANGE', search: 'kurta' })).toMatchObject({
    rows: [{ invoice_number: 'EXC000001', payment_mode: 'CONSUMED', consumed_by_invoice_number: '260902000004' }],
    summary: { invoice_count: 1, exchange_total: 500, total_sales: 0 },
  });
});
