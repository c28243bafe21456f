import type { ExpenseInput, ExpenseRow } from '#common/expenses/expense';
import { localDate, localNoon } from '#common/local-date';
import { isChanged, withChanges, withoutSent } from '#screens/shared/state/changes';
import { type Draft, draftOf, valuesOf } from '../parts/draft';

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

type ExpenseValues = ReturnType<typeof formValues>;

/** An expense in the form. */
export class ExpenseDraft {
  readonly id: string;
  readonly fields: Draft<ExpenseValues>;
  private opened: Partial<ExpenseValues>;

  /** @param saved Absent for a new expense. */
  constructor(readonly saved?: ExpenseRow) {
    this.id = saved?.id ?? crypto.randomUUID();
    const opened = formValues(saved);
    this.opened = opened;
    this.fields = draftOf(opened);
  }

  isChanged(): boolean {
    return isChanged(this.opened, valuesOf(this.fields));
  }

  /** Call it as a save begins. */
  markSent(): void {
    this.opened = withoutSent(this.opened, valuesOf(this.fields));
  }

  /** Only what was changed here, over the expense as it is now. */
  toInput(present: ExpenseRow | undefined): ExpenseInput {
    const typed = valuesOf(this.fields);
    const { amount, expenseDate, ...values } = present ? withChanges(formValues(present), this.opened, typed) : typed;
    return {
      ...(this.saved ? { id: this.id } : { newId: this.id }),
      ...values,
      expectedVersion: present?.version,
      amount: amount ?? 0,
      expenseDate: localNoon(expenseDate),
    };
  }
}
