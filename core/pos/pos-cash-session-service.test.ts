import { randomUUID } from 'node:crypto';
import { beforeEach, expect, it } from 'vitest';
import { DAY_MS } from '#common/local-date';
import { execute, queryAll } from '#core/database/connection';
import { ExpenseService } from '#core/expense/expense-service';
import { expectRefusal } from '#tests/support/refusals';
import {
  anEditedSale,
  anOpenShift,
  aSale,
  cashSessions,
  expectedCash,
  freezeClock,
  manualRow,
  moveClock,
  sales,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';

useShop();
beforeEach(() => freezeClock());

const close = (total: number, varianceReason?: string) =>
  cashSessions().close({ denominations: { total }, varianceReason });
const move = (direction: 'IN' | 'OUT', amount: number, reasonName = 'Float') =>
  cashSessions().recordMovement({ direction, amount, reasonName });
const history = () => cashSessions().history(0, Date.now() + 1);

it('keeps one shift open, and accounts for the cash moved in it', () => {
  expect(cashSessions().getStatus()).toMatchObject({ required: true, status: 'CLOSED', sessionId: null });
  expectRefusal(() => move('IN', 10), 'Open the cash session first.');
  expectRefusal(() => anOpenShift(-1), 'Opening cash is invalid.');
  expect(anOpenShift(1000).sessionNumber).toBe('CS-20260902043000');
  expectRefusal(() => anOpenShift(), 'A cash shift is already open for this shop.');
  expectRefusal(() => move('IN', 10, ' '), 'Reason is required.');
  expectRefusal(() => move('OUT', 0.004), 'Amount must be greater than zero.');

  move('IN', 1.005);
  expect(move('OUT', 75, ' Tea ')).toMatchObject({ cashIn: 1.01, cashOut: 75, expectedCash: 926.01 });
  expect(queryAll('SELECT source_name, amount FROM finance_transactions')).toEqual([
    { source_name: 'Float', amount: 1.01 },
  ]);
  expect(ExpenseService.getInstance().list()).toMatchObject([
    { expense_type_name: 'Tea', amount: 75, source: 'POS_CASH_OUT', expense_date: Date.now() },
  ]);
});

it('moves the cash once when a movement is saved again after a lost answer', () => {
  anOpenShift(1000);
  const tea = { newId: randomUUID(), direction: 'OUT', amount: 75, reasonName: 'Tea' } as const;
  cashSessions().recordMovement(tea);
  expect(cashSessions().recordMovement(tea)).toMatchObject({ cashOut: 75, expectedCash: 925 });
  expectRefusal(
    () => cashSessions().recordMovement({ ...tea, amount: 57 }),
    'This movement was saved already, as Cash Out of ₹75.00 for Tea. Cancel to enter another.',
  );
  expect(queryAll('SELECT amount FROM expenses')).toEqual([{ amount: 75 }]);
});

it('goes on with a shift that was opened on the computer that this one replaces', () => {
  const { sessionId } = anOpenShift(1000);
  execute(`UPDATE pos_cash_sessions SET shop_id = 'former-shop', device_id = 'former-computer'`);

  expectRefusal(() => anOpenShift(), 'A cash shift is already open for this shop.');
  const tea = { expenseTypeName: 'Tea', amount: 50, expenseDate: Date.now() };
  ExpenseService.getInstance().save({ ...tea, paymentMode: 'CASH' });
  expect(close(950)).toMatchObject({ sessionId, status: 'CLOSED' });
});

it('closes a drawer that does not match only with a reason', () => {
  anOpenShift(1000);
  aSale([manualRow(100)], { paymentMode: 'CARD' });
  moveClock();
  expectRefusal(() => close(NaN), 'Closing cash is invalid.');
  expectRefusal(() => close(980, ' '), 'Difference reason is required when counted cash does not match expected cash.');
  expect(close(980, 'Wrong change')).toMatchObject({ status: 'CLOSED', expectedCash: 1000 });
  expect(history()).toMatchObject([
    { variance: -20, variance_reason: 'Wrong change', cash_sales: 0, total_sales: 100 },
  ]);
  expectRefusal(() => close(980), 'Open the cash session first.');
});

it('refunds a bill of an earlier shift from the open drawer, and leaves that shift as it closed', () => {
  anOpenShift(0);
  const yesterdays = aSale([manualRow(500)]);
  sales().cancelCompletedSale(aSale([manualRow(70)]).invoiceId);
  moveClock();
  close(500);
  anOpenShift(1000);

  anEditedSale(yesterdays.invoiceId, [manualRow(600)]);
  ExpenseService.getInstance().save({
    expenseTypeName: 'Tea',
    amount: 50,
    paymentMode: 'CASH',
    expenseDate: Date.now(),
  });
  expect(expectedCash()).toBe(1050);
  expect(queryAll('SELECT reason_name, notes FROM pos_cash_movements WHERE amount = 500')).toEqual([
    { reason_name: 'Cancelled bill cash refund', notes: `Cash refund for bill ${yesterdays.invoiceNumber}` },
  ]);
  moveClock();
  close(1050.004);
  expect(history()).toMatchObject([
    { cash_sales: 600, cash_out: 550, variance: 0 },
    { cash_sales: 500, total_sales: 500, cash_out: 0 },
  ]);
});

it('counts a payment in the shift that took it, whatever the clock says', () => {
  const takings = () =>
    cashSessions()
      .history(0, Infinity)
      .map((shift) => shift.cash_sales)
      .sort();
  anOpenShift(0);
  moveClock(-600_000);
  const early = aSale([manualRow(100)]);
  sales().cancelCompletedSale(aSale([manualRow(7)]).invoiceId);
  moveClock(400 * DAY_MS);
  const late = aSale([manualRow(20)]);
  moveClock(-399 * DAY_MS);
  close(120);
  moveClock(DAY_MS);
  aSale([manualRow(3)]);
  moveClock(-2 * DAY_MS);
  expect(anOpenShift(1000).expectedCash).toBe(1000);

  sales().cancelCompletedSale(early.invoiceId);
  sales().cancelCompletedSale(late.invoiceId);
  expect([expectedCash(), takings()]).toEqual([880, [0, 120]]);
});

it('goes by time for bills of earlier versions, past midnight as long as the shift is open', () => {
  const aBillWithoutShift = (amount: number) => {
    moveClock();
    const { invoiceId } = aSale([manualRow(amount)]);
    execute('UPDATE sales_invoices SET cash_session_id = NULL WHERE id = ?', [invoiceId]);
    moveClock();
    return invoiceId;
  };
  anOpenShift(0);
  const earlier = aBillWithoutShift(500);
  close(500);
  moveClock();
  anOpenShift(1000);
  const midnight = Date.now() + DAY_MS / 2;
  moveClock(DAY_MS);
  aBillWithoutShift(40);
  sales().cancelCompletedSale(aBillWithoutShift(7));
  sales().cancelCompletedSale(earlier);

  expect(expectedCash()).toBe(540);
  expect(cashSessions().history(0, midnight)).toMatchObject([{ cash_sales: 40, cash_out: 500 }, { cash_sales: 500 }]);
});

it('closes no shift with the count of another', () => {
  const { sessionId } = anOpenShift(1000);
  close(1000);
  anOpenShift(1000);
  expectRefusal(
    () => cashSessions().close({ sessionId, denominations: { total: 1000 } }),
    'The shift that was being counted has already been closed. Nothing was changed.',
  );
});

it('numbers shifts, expenses and cash-ins of one second without a clash', () => {
  anOpenShift(0);
  close(0);
  expect(anOpenShift(0).sessionNumber).toBe('CS-20260902043001');
  // So many draws of three digits are all but certain to repeat one.
  for (let round = 0; round < 150; round += 1) {
    move('IN', 2);
    move('OUT', 1);
  }
  expect(expectedCash()).toBe(150);
});
