import { randomUUID } from 'node:crypto';
import { optionalText, trimmedText } from '#common/plain-values';
import {
  ADVANCE_LOAN_TYPES,
  type AdvanceLoan,
  type AdvanceLoanInput,
  type EmployeeFinance,
  PAY_HAS_CHANGED,
  type PayrollPreview,
  SALARY_PAYMENT_MODES,
  type SalaryPayment,
  type SalaryPaymentInput,
} from '#common/staff/payroll';
import { balanceOf, coveredRecovery, netOf, payAmount } from '#common/staff/salary-recovery';
import { insertRow, queryAll, queryOne, transaction, updateRow } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { listAttendance } from './attendance.ts';
import { saveEmployeeEntry } from './employee-entry.ts';
import { requireEmployee } from './employee-rows.ts';
import { requiredChoice } from './entry-checks.ts';
import { computePay } from './pay-arithmetic.ts';

export function readFinance(employeeId: string): EmployeeFinance {
  return {
    advancesLoans: queryAll<AdvanceLoan>(
      'SELECT * FROM employee_advances_loans WHERE employee_id = ? ORDER BY entry_date DESC',
      [employeeId],
    ),
    salaryPayments: queryAll<SalaryPayment>(
      'SELECT * FROM employee_salary_payments WHERE employee_id = ? ORDER BY salary_month DESC, paid_date DESC',
      [employeeId],
    ),
  };
}

export function saveAdvance(input: AdvanceLoanInput): EmployeeFinance {
  saveEmployeeEntry('employee_advances_loans', input, {
    entry_type: requiredChoice(ADVANCE_LOAN_TYPES, input?.type, 'Entry type'),
    entry_date: requiredText(input.date, 'Entry date'),
    amount: lentAmount(input.amount),
    installment_amount: payAmount(input.installmentAmount),
    reason: optionalText(input.reason),
  });
  return readFinance(input.employeeId);
}

export function previewPay(employeeId: string, month: string): PayrollPreview {
  return computePay(requireEmployee(employeeId), month, {
    days: listAttendance(employeeId, month),
    payments: readFinance(employeeId).salaryPayments,
    advances: advancesInOrder(employeeId),
  });
}

export function recordSalaryPayment(input: SalaryPaymentInput): EmployeeFinance {
  const newId = optionalText(input?.newId);
  if (newId && queryOne('SELECT id FROM employee_salary_payments WHERE id = ?', [newId])) {
    return readFinance(input.employeeId);
  }
  const preview = previewPay(input?.employeeId, trimmedText(input?.month));
  assertPayIsAsShown(preview, input.shown);
  const advances = advancesInOrder(input.employeeId);
  const otherDeduction = Math.max(0, payAmount(input.otherDeduction));
  const paidAmount = payAmount(input.paidAmount);
  const recovery = coveredRecovery(
    { recovery: payAmount(input.recovery), otherDeduction, paidAmount },
    preview,
    advances,
  );
  const now = Date.now();
  transaction(() => {
    insertRow('employee_salary_payments', {
      id: newId ?? randomUUID(),
      employee_id: input.employeeId,
      salary_month: requiredText(input.month, 'Salary month'),
      base_amount: preview.baseAmount,
      attendance_earning: preview.attendanceEarning,
      leave_deduction: preview.leaveDeduction,
      advance_loan_recovery: recovery,
      other_deduction: otherDeduction,
      net_payable: netOf(preview, recovery, otherDeduction),
      paid_amount: paidAmount,
      payment_mode: requiredChoice(SALARY_PAYMENT_MODES, input.paymentMode, 'Payment mode'),
      reference: optionalText(input.reference),
      paid_date: requiredText(input.paidDate, 'Paid date'),
      notes: optionalText(input.notes),
      created_at: now,
      updated_at: now,
    });
    recoverInOrder(advances, recovery);
  });
  return readFinance(input.employeeId);
}

function assertPayIsAsShown(pay: PayrollPreview, shown: SalaryPaymentInput['shown']): void {
  if (
    shown &&
    (shown.unsettledEarning !== pay.unsettledEarning ||
      shown.paymentCount !== pay.paymentCount ||
      shown.suggestedRecovery !== pay.suggestedRecovery)
  ) {
    throw new Error(PAY_HAS_CHANGED);
  }
}

function lentAmount(value: unknown): number {
  const amount = payAmount(value);
  if (amount <= 0) {
    throw new Error('Amount must be greater than zero.');
  }
  return amount;
}

function recoverInOrder(advances: AdvanceLoan[], recovery: number): void {
  let left = recovery;
  for (const advance of advances.filter(({ status }) => status === 'OPEN')) {
    if (left <= 0) {
      return;
    }
    const taken = Math.min(balanceOf(advance), left);
    const recovered = payAmount(advance.recovered_amount + taken);
    updateRow('employee_advances_loans', advance.id, {
      recovered_amount: recovered,
      status: recovered >= advance.amount ? 'CLOSED' : 'OPEN',
      updated_at: Date.now(),
    });
    left = payAmount(left - taken);
  }
}

/**
 * Oldest first, but an advance that is due in one sum before all others: it would be withheld again next month if an
 * older loan had taken its recovery.
 */
function advancesInOrder(employeeId: string): AdvanceLoan[] {
  return queryAll<AdvanceLoan>(
    `SELECT * FROM employee_advances_loans WHERE employee_id = ?
     ORDER BY installment_amount > 0 AND installment_amount < amount, entry_date, id`,
    [employeeId],
  );
}
