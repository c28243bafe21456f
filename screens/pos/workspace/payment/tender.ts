import { computed, type Signal, signal } from '@angular/core';
import { roundMoney } from '#common/money';
import { finiteNumber } from '#common/plain-values';
import type { PaymentMode } from '#common/sales/bill';
import { NoteCount } from '../controls/note-count';
import { numericInputValue } from '../controls/typed-numbers';

type PaymentStep = PaymentMode | 'MODE';

/** What the customer hands over for an amount payable, and whether that is enough. */
export class Tender {
  readonly paymentStep = signal<PaymentStep>('MODE');
  readonly receivedAmount = signal('');
  readonly splitCashAmount = signal('0');
  readonly splitUpiConfirmed = signal(false);
  readonly notes = new NoteCount('RUPEES');

  readonly takesCash = computed(() => this.paymentStep() === 'CASH' || this.paymentStep() === 'SPLIT');
  readonly isEditingDenominations = computed(() => this.takesCash() && this.countsNotes());
  private readonly cash = computed(() => {
    const typed = this.paymentStep() === 'SPLIT' ? this.splitCashAmount() : this.receivedAmount();
    return this.isEditingDenominations() ? this.notes.total() : finiteNumber(typed);
  });
  readonly splitUpiAmount = computed(() => Math.max(0, roundMoney(this.payableTotal() - this.cash())));
  readonly totalPaymentAmount = computed(() => {
    const upiAmount = this.paymentStep() === 'SPLIT' ? this.splitUpiAmount() : 0;
    return this.takesCash() ? roundMoney(this.cash() + upiAmount) : this.payableTotal();
  });
  readonly paymentBalance = computed(() => roundMoney(this.totalPaymentAmount() - this.payableTotal()));
  readonly refusal = computed(() => this.findRefusal());
  readonly paymentValid = computed(() => this.paymentStep() !== 'MODE' && this.refusal() === null);

  constructor(
    readonly payableTotal: Signal<number>,
    private readonly countsNotes: Signal<boolean>,
  ) {}

  startStep(step: PaymentStep): void {
    this.paymentStep.set(step);
    this.receivedAmount.set(this.payableTotal().toFixed(2));
    this.splitCashAmount.set('0');
    this.splitUpiConfirmed.set(false);
    this.notes.clear();
  }

  updateReceived(text: string): void {
    this.receivedAmount.set(numericInputValue(text));
  }

  updateSplitCash(text: string): void {
    this.splitCashAmount.set(numericInputValue(text));
  }

  amountsFor(mode: PaymentMode): { cashAmount: number; upiAmount: number; receivedAmount: number } {
    const payable = this.payableTotal();
    switch (mode) {
      case 'CASH':
        return { cashAmount: payable, upiAmount: 0, receivedAmount: this.cash() };
      case 'UPI':
        return { cashAmount: 0, upiAmount: payable, receivedAmount: payable };
      case 'SPLIT':
        return { cashAmount: this.cash(), upiAmount: this.splitUpiAmount(), receivedAmount: this.totalPaymentAmount() };
      case 'CARD':
        return { cashAmount: 0, upiAmount: 0, receivedAmount: 0 };
    }
  }

  private findRefusal(): { message: string; about: 'CASH' | 'CONFIRMATION' } | null {
    const step = this.paymentStep();
    if (step === 'CASH' && this.cash() < this.payableTotal()) {
      return { message: 'Collected cash is less than the bill total.', about: 'CASH' };
    }
    if (step === 'SPLIT' && this.cash() > this.payableTotal()) {
      return { message: 'Cash must be between zero and the bill total.', about: 'CASH' };
    }
    if (step === 'SPLIT' && !this.splitUpiConfirmed()) {
      return { message: 'Confirm the Paytm payment before completing the sale.', about: 'CONFIRMATION' };
    }
    return null;
  }
}
