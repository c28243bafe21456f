import { computed, inject, Injectable } from '@angular/core';
import { localDate } from '#common/local-date';
import type { AdvanceLoanType } from '#common/staff/payroll';
import { balanceOf } from '#common/staff/salary-recovery';
import { isChanged } from '#screens/shared/state/changes';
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
  /** The form keeps what was added last. */
  private added: Partial<FinanceValues> = {};

  readonly entries = computed(() =>
    (this.detail.data().finance?.advancesLoans ?? []).map((entry) => ({
      ...entry,
      balance: balanceOf(entry),
    })),
  );

  readonly financeDraft = linkedDraft<FinanceValues>(this.detail.employee, () => ({
    newId: crypto.randomUUID(),
    type: 'ADVANCE',
    date: localDate(),
    amount: 0,
    installmentAmount: 0,
    reason: '',
  }));

  isUnsaved(): boolean {
    const values = valuesOf(this.financeDraft);
    return Boolean(values.amount || values.reason) && isChanged(this.added, values);
  }

  add(): Promise<void> {
    renewListedId(this.financeDraft.newId, this.entries());
    const { amount, installmentAmount, ...values } = valuesOf(this.financeDraft);
    const entry = { ...values, amount: amount ?? 0, installmentAmount: installmentAmount ?? 0 };
    return this.detail.write(async (employeeId) => {
      await employeeApi().saveAdvanceLoan({ employeeId, ...entry });
      this.financeDraft.newId.set(crypto.randomUUID());
      this.added = valuesOf(this.financeDraft);
    });
  }
}
