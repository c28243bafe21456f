// Cash that staff move by hand is accounted for: a cash-out as an expense, a cash-in as a finance transaction.
import { randomUUID } from 'node:crypto';
import type { ExpenseRow } from '#common/expenses/expense';
import { insertRow } from '#core/database/connection';
import { callingComputer } from '../this-computer.ts';
import type { CashMovement } from './cash-movements.ts';
import { expenseNumber, financeNumber } from './cash-numbers.ts';

/**
 * What a caller decides about an expense. The id, shop, computer, number, source and status are
 * set by insertExpense.
 */
export type ExpenseFields = Pick<
  ExpenseRow,
  | 'expense_type_master_id'
  | 'expense_type_name'
  | 'amount'
  | 'payment_mode'
  | 'notes'
  | 'expense_date'
  | 'reference_number'
  | 'attachment_path'
  | 'user_id'
>;

export function insertExpense(
  fields: ExpenseFields,
  source: ExpenseRow['source'],
  cashMovementId: string | null,
  now: number,
  id: string = randomUUID(),
): string {
  // The id comes after the spread, so it replaces the one that ledgerStamp drew and a caller can
  // fix the id beforehand.
  const stamp = { ...ledgerStamp(now), id };
  insertRow('expenses', {
    ...stamp,
    ...fields,
    expense_number: expenseNumber(now),
    source,
    cash_movement_id: cashMovementId,
    status: 'ACTIVE',
  });
  return stamp.id;
}

/**
 * The movement's id is a separate argument because `movement.id` is optional: insertCashMovement
 * may have drawn one and returned it.
 */
export function accountForMovement(movement: CashMovement, movementId: string): void {
  const shared = { amount: movement.amount, payment_mode: 'CASH', notes: movement.notes, user_id: movement.userId };
  if (movement.direction === 'OUT') {
    // `movement.at` serves as expense date, number and creation time, so the three agree even when
    // the movement is booked later.
    const expense = {
      ...shared,
      expense_type_master_id: movement.reasonMasterId,
      expense_type_name: movement.reasonName,
      expense_date: movement.at,
      reference_number: null,
      attachment_path: null,
    };
    insertExpense(expense, 'POS_CASH_OUT', movementId, movement.at);
    return;
  }
  // This row names its session directly, while the expense above reaches its session only through
  // `cash_movement_id`.
  insertRow('finance_transactions', {
    ...ledgerStamp(movement.at),
    ...shared,
    finance_number: financeNumber(movement.at),
    transaction_type: 'CASH_IN',
    source_master_id: movement.reasonMasterId,
    source_name: movement.reasonName,
    source: 'POS_CASH_IN',
    cash_movement_id: movementId,
    cash_session_id: movement.sessionId,
  });
}

function ledgerStamp(now: number) {
  const { shopId, deviceId } = callingComputer();
  // Creation and update time start out equal, and each call draws a new id.
  return { id: randomUUID(), shop_id: shopId, device_id: deviceId, created_at: now, updated_at: now, version: 1 };
}
