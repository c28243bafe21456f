import { roundMoneyWithEpsilon } from '../money.ts';
import { finiteNumber, sum } from '../plain-values.ts';
import type { AdvanceLoan, PayrollPreview } from './payroll.ts';

interface Payout {
  recovery: number;
  otherDeduction: number;
  paidAmount: number;
}

export function payAmount(value: unknown): number {
  return roundMoneyWithEpsilon(finiteNumber(value));
}

export function balanceOf(advance: AdvanceLoan): number {
  return Math.max(0, payAmount(advance.amount - advance.recovered_amount));
}

export function openBalance(advances: AdvanceLoan[]): number {
  return sum(advances, (advance) => (advance.status === 'OPEN' ? balanceOf(advance) : 0));
}

/** A payment recovers only what it withholds from the pay that is still due, and no more than the employee owes. */
export function coveredRecovery(payout: Payout, preview: PayrollPreview, advances: AdvanceLoan[]): number {
  const withheld = preview.unsettledEarning - payout.otherDeduction - payout.paidAmount;
  return payAmount(Math.max(0, Math.min(payout.recovery, withheld, openBalance(advances))));
}

/** What is left to hand over after a recovery and a deduction. */
export function netOf({ unsettledEarning }: PayrollPreview, recovery: number, otherDeduction: number): number {
  return payAmount(Math.max(0, unsettledEarning - recovery - otherDeduction));
}
