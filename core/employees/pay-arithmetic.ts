import { sum } from '#common/plain-values';
import { type AttendanceDay, type AttendanceStatus, UNPAID_STATUSES } from '#common/staff/attendance';
import type { Employee } from '#common/staff/employee';
import type { AdvanceLoan, PayrollPreview, SalaryPayment } from '#common/staff/payroll';
import { balanceOf, openBalance, payAmount } from '#common/staff/salary-recovery';

type MonthCounts = ReturnType<typeof countMonth>;

interface PayRecords {
  days: AttendanceDay[];
  /** Those already made for the month. */
  payments: SalaryPayment[];
  /** Open and closed, in the order in which they are recovered. */
  advances: AdvanceLoan[];
}

export function computePay(
  employee: Employee,
  month: string,
  { days, payments, advances }: PayRecords,
): PayrollPreview {
  const counts = countMonth(days);
  const base = basePay(employee, counts);
  const leaveDeduction = employee.salaryMethod === 'MONTHLY' ? (counts.unpaidLeaveDays * base) / daysInMonth(month) : 0;
  const earning = payAmount(base - leaveDeduction);
  const recovered = sum(payments, (payment) => payment.advance_loan_recovery);
  const settled = recovered + sum(payments, (payment) => payment.paid_amount + payment.other_deduction);
  const unsettled = payAmount(Math.max(0, earning - settled));
  const recovery = payAmount(Math.min(recoveryDue(advances, recovered), unsettled));
  return {
    month,
    baseAmount: payAmount(base),
    attendanceEarning: earning,
    leaveDeduction: payAmount(leaveDeduction),
    unsettledEarning: unsettled,
    paymentCount: payments.length,
    suggestedRecovery: recovery,
    netPayable: payAmount(unsettled - recovery),
    ...counts,
  };
}

function countMonth(days: AttendanceDay[]) {
  const count = (status: AttendanceStatus) => days.filter((day) => day.status === status).length;
  return {
    workedMinutes: sum(days, (day) => day.workedMinutes),
    presentDays: count('PRESENT'),
    halfDays: count('HALF_DAY'),
    paidLeaveDays: count('PAID_LEAVE'),
    unpaidLeaveDays: sum(UNPAID_STATUSES, count),
  };
}

function basePay(employee: Employee, counts: MonthCounts): number {
  switch (employee.salaryMethod) {
    case 'HOURLY':
      return (counts.workedMinutes / 60) * employee.hourlyRate;
    case 'DAILY':
      return (counts.presentDays + counts.halfDays / 2 + counts.paidLeaveDays) * employee.dailyRate;
    case 'MONTHLY':
      return employee.monthlySalary;
  }
}

/**
 * The month's instalments less what it has `recovered` already. An instalment depends on the balance before that
 * recovery, which went to the advances in their order and is therefore taken back from the last.
 */
function recoveryDue(advances: AdvanceLoan[], recovered: number): number {
  let instalments = 0;
  let left = recovered;
  for (const advance of advances.toReversed()) {
    const takenBack = Math.min(advance.recovered_amount, left);
    const balance = balanceOf(advance) + takenBack;
    instalments += advance.installment_amount > 0 ? Math.min(advance.installment_amount, balance) : balance;
    left -= takenBack;
  }
  return Math.max(0, Math.min(instalments - recovered, openBalance(advances)));
}

function daysInMonth(month: string): number {
  const [year, monthNumber] = month.split('-');
  return new Date(Number(year), Number(monthNumber), 0).getDate() || 1;
}
