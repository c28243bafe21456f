/*
 * These tests save, edit and cancel expenses through the service and compare the cash expected in
 * the drawer before and after. The clock is frozen before each test, and the save helper moves it
 * on by a second for each expense. A test that needs a drawer opens a shift with 1000 first;
 * without a shift, expenses are only listed and summed.
 */
import { beforeEach, expect, it } from 'vitest';
import type { ExpenseInput } from '#common/expenses/expense';
import { DAY_MS, localMidnight, localNoon } from '#common/local-date';
import { expectRefusal } from '#tests/support/refusals';
import { anOpenShift, expectedCash, freezeClock, moveClock } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { ExpenseService } from './expense-service.ts';

useShop();
beforeEach(() => freezeClock());

const expenses = () => ExpenseService.getInstance();

/**
 * The given fields are spread last, so they replace the defaults. A test that leaves out the
 * payment mode therefore saves a cash expense of 350.
 */
function save(fields: Partial<ExpenseInput> = {}) {
  moveClock(1000);
  const expenseDate = Date.now();
  return expenses().save({ expenseTypeName: 'Rent', amount: 350, paymentMode: 'CASH', expenseDate, ...fields });
}

it('takes a cash expense from the drawer, and puts it back on cancellation', () => {
  anOpenShift(1000);
  save({ paymentMode: 'UPI' });
  const { id, expense_number } = save();
  expect(expense_number).toMatch(/^EXP-20260902043002-\d{3}$/);
  // Both expenses are of 350, but only the cash one counts: 1000 - 350 = 650.
  expect(expectedCash()).toBe(650);
  expectRefusal(
    () => save({ newId: id, amount: 35 }),
    `${expense_number} is saved: ₹350.00 from the cash drawer. To correct it, cancel it and enter it again.`,
  );

  const cancelled = expenses().cancel(id, 'Asha', ' ');
  expect(cancelled).toMatchObject({
    status: 'CANCELLED',
    cancel_reason: 'Cancelled',
    cancelled_by: 'Asha',
    version: 2,
  });
  // The second cancellation returns the stored row as it is, so Asha stays the one who cancelled
  // and the version stays 2.
  expect(expenses().cancel(id, 'Ravi', 'Again')).toEqual(cancelled);
  expect(expectedCash()).toBe(1000);
  expectRefusal(() => save({ id }), 'Cancelled expense cannot be edited.');
});

it('leaves the drawer alone on an edit', () => {
  anOpenShift(1000);
  const { id } = save({ paymentMode: 'UPI' });
  // The default mode makes this edit a change from UPI to CASH, which must still leave the drawer
  // at 1000.
  expect(save({ id, amount: 1.005, notes: ' Late ' })).toMatchObject({ amount: 1.01, notes: 'Late', version: 2 });
  expect(expectedCash()).toBe(1000);
});

it.each([
  ['2026-08-20', 1000],
  ['2026-09-01', 1000],
  ['2026-09-02', 650],
  ['2026-09-03', 650],
])('a cash expense of %s leaves %d in a drawer opened on 2 September, and can be cancelled', (date, cash) => {
  anOpenShift(1000);
  moveClock(DAY_MS);
  const { id } = save({ expenseDate: localNoon(date) });
  expect(expectedCash()).toBe(cash);

  const september = { start: localMidnight('2026-09-01'), end: localMidnight('2026-10-01') };
  // The expense of 20 August is found too, because it was entered in September.
  expect(expenses().list(september)).toMatchObject([{ id }]);
  expenses().cancel(id);
  expect(expectedCash()).toBe(1000);
});

it('takes a cash expense from a drawer that was opened while the clock ran ahead', () => {
  anOpenShift(1000);
  // The shift now begins 30 days ahead of the clock, so the day of the expense is compared with
  // today instead.
  moveClock(-30 * DAY_MS);
  save();
  expect(expectedCash()).toBe(650);
});

it('refuses an incomplete or unknown expense', () => {
  expectRefusal(() => save({ expenseTypeName: ' ' }), 'Expense type is required.');
  expectRefusal(() => save({ amount: 0 }), 'Amount must be greater than zero.');
  expectRefusal(() => save({ paymentMode: '' }), 'Payment mode is required.');
  expectRefusal(() => save({ expenseDate: NaN }), 'Expense date is required.');
  expectRefusal(() => save({ id: 'unknown' }), 'Expense not found.');
});

it('lists and sums by period, status and text', () => {
  save({ amount: 10, expenseDate: 100 });
  save({ amount: 20, expenseDate: 150, paymentMode: 'BANK', referenceNumber: 'NEFT-881' });
  expenses().cancel(save({ amount: 40, expenseDate: 120 }).id);
  save({ amount: 80, expenseDate: 200 });

  const amounts = (filter: object) =>
    expenses()
      .list(filter)
      .map((expense) => expense.amount);
  // The start is included and the end is not, so 80 at 200 is left out. The latest date comes
  // first, and the cancelled 40 stays in the list.
  expect(amounts({ start: 100, end: 200 })).toEqual([20, 40, 10]);
  expect(amounts({ status: 'CANCELLED' })).toEqual([40]);
  expect(amounts({ search: ' neft ' })).toEqual([20]);
  // The sum leaves out the cancelled 40: 10 + 20 = 30, of which only the 10 was cash.
  expect(expenses().summary(100, 200)).toEqual({ count: 2, total: 30, cash: 10 });
  expect(expenses().summary(0, 100)).toEqual({ count: 0, total: 0, cash: 0 });
});
