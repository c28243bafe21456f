import { computed, inject, Injectable } from '@angular/core';
import { localDate } from '#common/local-date';
import type { AdvanceLoanType } from '#common/staff/payroll';
import { balanceOf } from '#common/staff/salary-recovery';
import { linkedDraft, valuesOf } from '../../parts/draft';
import { employeeApi } from '../employee-api';
import { EmployeeDetailStore } from './employee-detail-store';
import { injectNewEntryId } from './new-entry-id';

interface FinanceValues {
  type: AdvanceLoanType;
  date: string;
  amount: number | null;
  installmentAmount: number | null;
  reason: string;
}

@Injectable()
export class AdvanceLoanStore {
  private readonly detail = inject(EmployeeDetailStore);

  readonly entries = computed(() =>
    (this.detail.data().finance?.advancesLoans ?? []).map((entry) => ({
      ...entry,
      balance: balanceOf(entry),
    })),
  );

  private readonly newId = injectNewEntryId(this.entries);
  /** Empty once the entry is listed, so that nobody adds the same money again. */
  readonly financeDraft = linkedDraft<FinanceValues>(this.newId, () => ({
    type: 'ADVANCE',
    date: localDate(),
    amount: 0,
    installmentAmount: 0,
    reason: '',
  }));

  isUnsaved(): boolean {
    return Boolean(this.financeDraft.amount()) || this.financeDraft.reason() !== '';
  }

  add(): Promise<void> {
    const { amount, installmentAmount, ...values } = valuesOf(this.financeDraft);
    const entry = { ...values, newId: this.newId(), amount: amount ?? 0, installmentAmount: installmentAmount ?? 0 };
    return this.detail.write((employeeId) => employeeApi().saveAdvanceLoan({ employeeId, ...entry }));
  }
}
