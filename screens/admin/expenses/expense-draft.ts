import type { ExpenseInput, ExpenseRow } from '#common/expenses/expense';
import { localDate, localNoon } from '#common/local-date';
import { RecordDraft } from '../parts/record-draft';

function formValues(row?: ExpenseRow) {
  const amount: number | null = row?.amount ?? 0;
  return {
    amount,
    expenseTypeMasterId: row?.expense_type_master_id ?? '',
    expenseTypeName: row?.expense_type_name ?? '',
    paymentMode: row?.payment_mode ?? 'CASH',
    expenseDate: localDate(row?.expense_date),
    notes: row?.notes ?? '',
    referenceNumber: row?.reference_number ?? '',
    attachmentPath: row?.attachment_path ?? '',
  };
}

/** An expense in the form. */
export class ExpenseDraft extends RecordDraft<ReturnType<typeof formValues>> {
  readonly id: string;

  /** @param saved Absent for a new expense. */
  constructor(readonly saved?: ExpenseRow) {
    super(formValues(saved));
    this.id = saved?.id ?? crypto.randomUUID();
  }

  showPresent(row: ExpenseRow): void {
    this.takeIn(formValues(row));
  }

  toInput(present: ExpenseRow | undefined): ExpenseInput {
    const { amount, expenseDate, ...values } = this.takeValuesOver(present && formValues(present));
    return {
      ...(this.saved ? { id: this.id } : { newId: this.id }),
      ...values,
      expectedVersion: present?.version,
      amount: amount ?? 0,
      expenseDate: localNoon(expenseDate),
    };
  }
}
