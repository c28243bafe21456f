import { computed, inject, Injectable, signal } from '@angular/core';
import { localDate } from '#common/local-date';
import type { AdvanceLoanType } from '#common/staff/payroll';
import { balanceOf } from '#common/staff/salary-recovery';
import { linkedDraft, valuesOf } from '../../parts/draft';
import { employeeApi } from '../employee-api';
import { EmployeeDetailStore } from './employee-detail-store';
import { renewListedId } from './new-entry-id';

interface FinanceValues {
  newId: string;
  type: AdvanceLoanType;
  date: string;
  amount: number | null;
  installmentAmount: number | null;
  reason: string;
}

@Injectable()
export class AdvanceLoanStore {
  private readonly detail = inject(EmployeeDetailStore);
  /** Empties the form, so that nobody adds the same money again. */
  private readonly added = signal(0);

  readonly entries = computed(() =>
    (this.detail.data().finance?.advancesLoans ?? []).map((entry) => ({
      ...entry,
      balance: balanceOf(entry),
    })),
  );

  readonly financeDraft = linkedDraft<FinanceValues>(
    () => [this.detail.employee(), this.added()],
    () => ({
      newId: crypto.randomUUID(),
      type: 'ADVANCE',
      date: localDate(),
      amount: 0,
      installmentAmount: 0,
      reason: '',
    }),
  );

  isUnsaved(): boolean {
    return Boolean(this.financeDraft.amount()) || this.financeDraft.reason() !== '';
  }

  add(): Promise<void> {
    renewListedId(this.financeDraft.newId, this.entries());
    const { amount, installmentAmount, ...values } = valuesOf(this.financeDraft);
    const entry = { ...values, amount: amount ?? 0, installmentAmount: installmentAmount ?? 0 };
    return this.detail.write(async (employeeId) => {
      await employeeApi().saveAdvanceLoan({ employeeId, ...entry });
      this.added.update((count) => count + 1);
    });
  }
}
