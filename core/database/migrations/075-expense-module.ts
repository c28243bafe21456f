/*
 * Extends expenses with their own date, a reference, an attachment and the details of a
 * cancellation.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration075ExpenseModule: Migration = {
  version: 75,
  name: 'expense-module-details',
  up(database) {
    addMissingColumns(database, 'expenses', {
      expense_date: 'INTEGER',
      reference_number: 'TEXT',
      attachment_path: 'TEXT',
      status: `TEXT NOT NULL DEFAULT 'ACTIVE'`,
      cancelled_at: 'INTEGER',
      cancelled_by: 'TEXT',
      cancel_reason: 'TEXT',
    });
    // The date column is added without a value, so older expenses take their creation time.
    // Filling only nulls keeps a date that was already entered.
    database.exec(`
      UPDATE expenses SET expense_date = created_at WHERE expense_date IS NULL;
      CREATE INDEX IF NOT EXISTS ix_expenses_date_status ON expenses (expense_date DESC, status);
    `);
  },
};
