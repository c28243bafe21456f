/*
 * Records expenses in the database and keeps the cash drawer in step with them. Input is checked
 * and turned into column values first; a transaction then creates or edits the row and reads it
 * back for the caller. A new cash expense may also write a cash movement, whose id is kept in the
 * expense row. That id decides what may follow: while it is set the expense cannot be edited, and
 * a cancellation removes the movement.
 */
import { randomUUID } from 'node:crypto';
import type { ExpenseFilter, ExpenseInput, ExpenseRow, ExpenseSummary } from '#common/expenses/expense';
import { startOfLocalDay } from '#common/local-date';
import { optionalText, trimmedText } from '#common/plain-values';
import { execute, queryAll, queryOne, transaction, updateRow } from '#core/database/connection';
import { enqueueTombstones } from '#core/database/erase/erase-outbox';
import { singleInstance } from '#core/platform/single-instance';
import { type ExpenseFields, insertExpense } from '#core/pos/cash/cash-ledgers';
import { enteredAmount, insertCashMovement } from '#core/pos/cash/cash-movements';
import { openSession } from '#core/pos/cash/open-sessions';
import { requireUnchanged } from '#core/repositories/unchanged-record';

/** The shop's operating expenses. One that is paid in cash comes out of the open cash shift. */
export class ExpenseService {
  static getInstance(): ExpenseService {
    return singleInstance(ExpenseService);
  }

  /** What was entered in the period is listed whatever its date, so that a wrong date can be found and put right. */
  list(filter: ExpenseFilter = {}): ExpenseRow[] {
    // A blank search becomes the pattern '%%', which any expense type name matches, so rows
    // without notes or a reference number are still found.
    return queryAll<ExpenseRow>(
      `SELECT * FROM expenses
       WHERE (expense_date >= @start AND expense_date < @end OR created_at >= @start AND created_at < @end)
         AND @status IN ('ALL', status)
         AND (
           expense_number LIKE @pattern OR expense_type_name LIKE @pattern
           OR notes LIKE @pattern OR reference_number LIKE @pattern
         )
       ORDER BY expense_date DESC, created_at DESC`,
      {
        start: filter.start ?? 0,
        end: filter.end ?? Number.MAX_SAFE_INTEGER,
        status: filter.status ?? 'ALL',
        pattern: `%${trimmedText(filter.search)}%`,
      },
    );
  }

  /**
   * Counts by expense date alone, unlike the list, and leaves out cancelled expenses. The end is
   * exclusive, so adjoining periods never count an expense twice. TOTAL gives 0 where SUM would
   * give NULL, so an empty period yields zeros.
   */
  summary(start: number, end: number): ExpenseSummary {
    const summary = queryOne<ExpenseSummary>(
      `SELECT COUNT(*) AS count,
              ROUND(TOTAL(amount), 2) AS total,
              ROUND(TOTAL(amount) FILTER (WHERE payment_mode = 'CASH'), 2) AS cash
       FROM expenses
       WHERE expense_date >= ? AND expense_date < ? AND status = 'ACTIVE'`,
      [start, end],
    );
    return summary ?? { count: 0, total: 0, cash: 0 };
  }

  /** Those of the ids that name an expense of this database. */
  storedIds(ids: string[]): string[] {
    // The ids travel as one JSON parameter, so the statement stays the same for any number of
    // them. The result does not follow the order of the given list.
    const rows = queryAll<{ id: string }>('SELECT id FROM expenses WHERE id IN (SELECT value FROM json_each(?))', [
      JSON.stringify(ids),
    ]);
    return rows.map((row) => row.id);
  }

  /**
   * An id means an edit of an existing expense. A newId is chosen by the caller for a new one, so
   * that the same save can be sent again without a second expense. With neither, a random id is
   * drawn.
   */
  save(input: ExpenseInput | undefined): ExpenseRow {
    const fields = checkedFields(input);
    return transaction(() => {
      const id = input?.id
        ? editExpense(input.id, fields, input.expectedVersion)
        : createExpense(fields, optionalText(input?.newId), input?.expectedVersion);
      return requireExpense(id);
    });
  }

  cancel(id: string, userId: string | null = null, reason: string | null = null): ExpenseRow {
    return transaction(() => {
      const expense = requireExpense(id);
      // Returning before any write makes a repeated cancellation harmless: the first user, reason
      // and version stay as they are.
      if (expense.status === 'CANCELLED') {
        return expense;
      }
      const now = Date.now();
      // The link is cleared before the movement is deleted, so that no expense points to a
      // movement that is gone.
      updateRow('expenses', id, {
        status: 'CANCELLED',
        cash_movement_id: null,
        cancelled_at: now,
        cancelled_by: userId,
        cancel_reason: optionalText(reason) ?? 'Cancelled',
        updated_at: now,
        version: expense.version + 1,
      });
      // This row was read before the update, so it still holds the id that has just been cleared.
      // It is null for an expense that never touched the drawer.
      if (expense.cash_movement_id) {
        removeCashMovement(expense.cash_movement_id);
      }
      return requireExpense(id);
    });
  }
}

/** No trigger captures this deletion, and a restore from the cloud would take the cash out of the shift again. */
function removeCashMovement(id: string): void {
  execute('DELETE FROM pos_cash_movements WHERE id = ?', [id]);
  enqueueTombstones([{ table: 'pos_cash_movements', id, version: 1 }]);
}

function requireExpense(id: string): ExpenseRow {
  const expense = queryOne<ExpenseRow>('SELECT * FROM expenses WHERE id = ?', [id]);
  if (!expense) {
    throw new Error('Expense not found.');
  }
  return expense;
}

/**
 * The checks stop at the first failure, so input with several gaps reports only one of them.
 */
function checkedFields(input: ExpenseInput | undefined): ExpenseFields {
  const typeName = trimmedText(input?.expenseTypeName);
  if (!input || !typeName) {
    throw new Error('Expense type is required.');
  }
  const amount = enteredAmount(input.amount);
  if (!trimmedText(input.paymentMode)) {
    throw new Error('Payment mode is required.');
  }
  if (!Number.isFinite(input.expenseDate)) {
    throw new Error('Expense date is required.');
  }
  const typeId = optionalText(input.expenseTypeMasterId);
  if (typeId && !queryOne('SELECT 1 FROM masters WHERE id = ?', [typeId])) {
    throw new Error('Expense type was not found.');
  }
  // The keys are column names. An edit writes this object to the row as it stands, and a repeated
  // save is compared with the stored row key by key, so a field added here takes part in both.
  return {
    expense_type_master_id: typeId,
    expense_type_name: typeName,
    amount,
    payment_mode: input.paymentMode,
    notes: optionalText(input.notes),
    expense_date: input.expenseDate,
    reference_number: optionalText(input.referenceNumber),
    attachment_path: optionalText(input.attachmentPath),
    user_id: input.userId ?? null,
  };
}

function createExpense(fields: ExpenseFields, newId: string | null, expectedVersion?: number): string {
  const id = newId ?? randomUUID();
  const stored = queryOne<ExpenseRow>('SELECT * FROM expenses WHERE id = ?', [id]);
  // A newId that is already stored comes from a repeated save. With equal fields, the stored
  // expense is returned and no cash is taken again. With different fields, say 35 instead of 350,
  // it is treated as an edit, under all the rules of one.
  if (stored) {
    return isSameExpense(stored, fields) ? id : editExpense(id, fields, expectedVersion);
  }
  const now = Date.now();
  // The movement comes first because the expense row stores its id.
  const cashMovementId = fields.payment_mode === 'CASH' ? takeFromDrawer(fields, now) : null;
  return insertExpense(fields, 'MANUAL', cashMovementId, now, id);
}

function isSameExpense(stored: ExpenseRow, fields: ExpenseFields): boolean {
  // Compares only what was entered, so the number, status and version play no part. Values must be
  // strictly equal; a different expense date alone makes it another expense.
  return Object.entries(fields).every(([column, value]) => Reflect.get(stored, column) === value);
}

/**
 * An expense dated before the shift's day was paid before this drawer was counted. A shift that begins in the future was
 * opened before the clock was put back.
 */
function takeFromDrawer(expense: ExpenseFields, now: number): string | null {
  const session = openSession();
  // With a shift opened on 2 September, an expense of 1 September gives null and one of 2
  // September takes cash, whatever the hour. Without an open shift the expense is saved with no
  // movement.
  if (!session || expense.expense_date < startOfLocalDay(Math.min(session.opened_at, now))) {
    return null;
  }
  return insertCashMovement({
    sessionId: session.id,
    direction: 'OUT',
    reasonMasterId: expense.expense_type_master_id,
    reasonName: expense.expense_type_name,
    amount: expense.amount,
    notes: expense.notes,
    userId: expense.user_id,
    at: now,
  });
}

/** An edit corrects the record only. It never touches the drawer, even when the mode becomes "CASH". */
function editExpense(id: string, fields: ExpenseFields, expectedVersion?: number): string {
  const expense = requireExpense(id);
  // The version is compared before anything else, so a stale edit is refused as such. An edit that
  // names no version is let through.
  requireUnchanged('expense', expectedVersion, expense.version);
  if (expense.status === 'CANCELLED') {
    throw new Error('Cancelled expense cannot be edited.');
  }
  // Changing the amount here would leave the movement with the old sum, so cash expenses are
  // cancelled and entered again instead.
  if (expense.cash_movement_id) {
    const saved = `${expense.expense_number} is saved: ₹${expense.amount.toFixed(2)} from the cash drawer.`;
    throw new Error(`${saved} To correct it, cancel it and enter it again.`);
  }
  // All the entered fields are replaced: notes left out of the input become null.
  updateRow('expenses', id, { ...fields, updated_at: Date.now(), version: expense.version + 1 });
  return id;
}
