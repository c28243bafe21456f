import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { localDate } from '#common/local-date';
import type { SalaryPaymentMode } from '#common/staff/payroll';
import { valuesOf } from '../../parts/draft';
import { employeeApi } from '../employee-api';
import { EmployeeDetailStore } from './employee-detail-store';

@Injectable()
export class SalaryStore {
  private readonly detail = inject(EmployeeDetailStore);

  readonly payroll = computed(() => this.detail.data().payroll);
  readonly payments = computed(() => this.detail.data().finance?.salaryPayments ?? []);

  /** Each preview fills the recovery and the paid amount anew; the rest stays as it was typed. */
  readonly payDraft = {
    recovery: linkedSignal<number | null>(() => this.payroll()?.suggestedRecovery ?? 0),
    otherDeduction: signal<number | null>(0),
    paidAmount: linkedSignal<number | null>(() => this.payroll()?.netPayable ?? 0),
    paymentMode: signal<SalaryPaymentMode>('CASH'),
    reference: signal(''),
  };

  recordPayment(): Promise<void> {
    const { recovery, otherDeduction, paidAmount, paymentMode, reference } = valuesOf(this.payDraft);
    return this.detail.write((employeeId) =>
      employeeApi().paySalary({
        employeeId,
        month: this.detail.month(),
        recovery: recovery ?? 0,
        otherDeduction: otherDeduction ?? 0,
        paidAmount: paidAmount ?? 0,
        paymentMode,
        reference,
        paidDate: localDate(),
        notes: '',
      }),
    );
  }
}
