/*
 * Shapes of an employee's advances, loans and salary payments, and of the preview from which a
 * month is paid. Some of the preview's figures come back in the payment input as `shown`, which
 * ties the payment to what the payer saw.
 */
import type { EmployeeMonth } from './attendance.ts';
import type { NewRecord } from '../record-envelope.ts';

export const ADVANCE_LOAN_TYPES = ['ADVANCE', 'LOAN'] as const;
export type AdvanceLoanType = (typeof ADVANCE_LOAN_TYPES)[number];
export const SALARY_PAYMENT_MODES = ['CASH', 'UPI', 'BANK', 'OTHER'] as const;
export type SalaryPaymentMode = (typeof SALARY_PAYMENT_MODES)[number];

export interface AdvanceLoan {
  id: string;
  employee_id: string;
  entry_type: AdvanceLoanType;
  entry_date: string;
  amount: number;
  /**
   * The balance still owed is `amount` less this, never below 0: 5000 with 1200 recovered leaves
   * 3800.
   */
  recovered_amount: number;
  /** 0 stands for the whole balance. */
  installment_amount: number;
  reason: string | null;
  /**
   * A CLOSED entry adds nothing to the open balance, whatever its amounts say.
   */
  status: 'OPEN' | 'CLOSED';
  created_at: number;
  updated_at: number;
}

/**
 * Takes neither a recovered amount nor a status, so these can't be entered here.
 */
export interface AdvanceLoanInput extends NewRecord {
  /** Of the entry that is changed. */
  id?: string;
  employeeId: string;
  type: AdvanceLoanType;
  date: string;
  amount: number;
  installmentAmount?: number;
  reason?: string;
}

export interface SalaryPayment {
  id: string;
  employee_id: string;
  salary_month: string;
  base_amount: number;
  attendance_earning: number;
  leave_deduction: number;
  advance_loan_recovery: number;
  other_deduction: number;
  net_payable: number;
  paid_amount: number;
  payment_mode: SalaryPaymentMode;
  reference: string | null;
  paid_date: string;
  notes: string | null;
  created_at: number;
  updated_at: number;
}

export const PAY_HAS_CHANGED =
  'This pay has changed since it was shown, and nothing was paid. Check the new figures and the payments below.';

export interface SalaryPaymentInput extends EmployeeMonth, NewRecord {
  /** What the payer was shown. Once it has changed, the payment is refused. */
  shown?: Pick<PayrollPreview, 'unsettledEarning' | 'paymentCount' | 'suggestedRecovery'>;
  /**
   * An upper wish, which `coveredRecovery` cuts to what the payment withholds and to the open
   * balance. With 10000 unsettled, 500 deducted and 9000 paid, 500 is withheld, so a recovery of
   * 800 becomes 500 at most.
   */
  recovery?: number;
  otherDeduction?: number;
  paidAmount: number;
  paymentMode: SalaryPaymentMode;
  reference?: string;
  paidDate: string;
  notes?: string;
}

export interface EmployeeFinance {
  advancesLoans: AdvanceLoan[];
  salaryPayments: SalaryPayment[];
}

export interface PayrollPreview {
  month: string;
  baseAmount: number;
  attendanceEarning: number;
  leaveDeduction: number;
  /** The earning less what the month's payments have already paid, recovered and deducted. */
  unsettledEarning: number;
  /** How many payments the month has already. */
  paymentCount: number;
  suggestedRecovery: number;
  netPayable: number;
  workedMinutes: number;
  presentDays: number;
  halfDays: number;
  paidLeaveDays: number;
  unpaidLeaveDays: number;
}
