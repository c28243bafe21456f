import { computed, inject, Injectable, linkedSignal } from '@angular/core';
import { localDate } from '#common/local-date';
import { sum } from '#common/plain-values';
import { PAY_HAS_CHANGED, type PayrollPreview, type SalaryPaymentMode } from '#common/staff/payroll';
import { coveredRecovery, netOf, openBalance, payAmount } from '#common/staff/salary-recovery';
import { linkedDraft, valuesOf } from '../../parts/draft';
import { OperationFeedback } from '../../parts/operation-feedback';
import { employeeApi } from '../employee-api';
import { EmployeeDetailStore } from './employee-detail-store';

interface TypedValues {
  otherDeduction: number | null;
  paymentMode: SalaryPaymentMode;
  reference: string;
}

@Injectable()
export class SalaryStore {
  private readonly detail = inject(EmployeeDetailStore);
  private readonly feedback = inject(OperationFeedback);
  private readonly advances = computed(() => this.detail.data().finance?.advancesLoans ?? []);

  readonly payroll = computed(() => this.detail.data().payroll);
  readonly payments = computed(() => this.detail.data().finance?.salaryPayments ?? []);
  /** What the month's earlier payments have paid, recovered and deducted, also beyond its earning. */
  readonly settled = computed(() => {
    const month = this.payroll()?.month;
    const earlier = this.payments().filter((payment) => payment.salary_month === month);
    return payAmount(
      sum(earlier, (payment) => payment.paid_amount + payment.advance_loan_recovery + payment.other_deduction),
    );
  });

  /** A deduction and a reference belong to one payment of one employee and month. */
  private readonly typed = linkedDraft<TypedValues>(
    computed(() => [this.detail.employee()?.id, this.detail.month(), this.payments().length].join()),
    () => ({ otherDeduction: 0, paymentMode: 'CASH', reference: '' }),
  );
  private readonly recovery = linkedSignal<number | null>(() => this.payroll()?.suggestedRecovery ?? 0);

  /** Follows the recovery and the deduction until another amount is typed; each preview fills it anew. */
  private readonly paidAmount = linkedSignal<{ payroll?: PayrollPreview; net: number }, number | null>({
    source: () => ({ payroll: this.payroll(), net: this.net() }),
    computation: ({ payroll, net }, before) =>
      before && before.source.payroll === payroll && before.value !== before.source.net ? before.value : net,
  });

  readonly payDraft = { ...this.typed, recovery: this.recovery, paidAmount: this.paidAmount };

  /** Stays while nothing changes, so that a payment whose answer was lost is recorded once when it is sent again. */
  private readonly newId = computed(() => {
    valuesOf(this.payDraft);
    this.payroll();
    return crypto.randomUUID();
  });

  /** What the payment would recover, when that is less than was typed. */
  readonly reducedRecovery = computed(() => {
    const payroll = this.payroll();
    const payout = this.payout();
    const covered = payroll && coveredRecovery(payout, payroll, this.advances());
    return covered !== undefined && covered < payout.recovery ? covered : null;
  });

  isUnsaved(): boolean {
    const { suggestedRecovery = 0 } = this.payroll() ?? {};
    const hasTyped = Boolean(this.typed.otherDeduction()) || this.typed.reference() !== '';
    return hasTyped || this.recovery() !== suggestedRecovery || this.paidAmount() !== this.net();
  }

  async recordPayment(): Promise<void> {
    const shown = this.payroll();
    const payment = {
      ...valuesOf(this.payDraft),
      ...this.payout(),
      newId: this.newId(),
      paidDate: localDate(),
      notes: '',
    };
    const typedPart = payment.paidAmount === this.net() ? Infinity : payment.paidAmount;
    await this.detail.write((employeeId) =>
      employeeApi().paySalary({ ...payment, employeeId, month: this.detail.month(), shown }),
    );
    if (this.feedback.error() === PAY_HAS_CHANGED) {
      await this.feedback.keepError(() => this.detail.reload());
      // Whoever confirms again must not pay the whole month in place of the part that was typed.
      this.paidAmount.update((due) => Math.min(due ?? 0, typedPart));
    }
  }

  private payout() {
    const { recovery, otherDeduction, paidAmount } = valuesOf(this.payDraft);
    return { recovery: withheld(recovery), otherDeduction: withheld(otherDeduction), paidAmount: paidAmount ?? 0 };
  }

  private net(): number {
    const payroll = this.payroll();
    const recovery = Math.min(withheld(this.recovery()), openBalance(this.advances()));
    return payroll ? netOf(payroll, recovery, withheld(this.typed.otherDeduction())) : 0;
  }
}

function withheld(amount: number | null): number {
  return Math.max(0, amount ?? 0);
}
