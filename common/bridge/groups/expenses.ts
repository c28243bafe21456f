import type { ExpenseFilter, ExpenseInput, ExpenseRow, ExpenseSummary } from '#common/expenses/expense';

export interface ExpensesApi {
  list(filter?: ExpenseFilter): ExpenseRow[];
  summary(start: number, end: number): ExpenseSummary;
  save(input: ExpenseInput): ExpenseRow;
  cancel(id: string, userId?: string | null, reason?: string | null): ExpenseRow;
  /** The path of the stored copy, or null when no file was chosen. */
  chooseAttachment(): string | null;
}
