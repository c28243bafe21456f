import { sum } from '#common/plain-values';
import { type AttendanceDay, type AttendanceStatus, UNPAID_STATUSES } from '#common/staff/attendance';
import type { Employee } from '#common/staff/employee';
import type { AdvanceLoan, PayrollPreview, SalaryPayment } from '#common/staff/payroll';
import { openBalance, payAmount } from '#common/staff/salary-recovery';

type MonthCounts = ReturnType<typeof countMonth>;

interface PayRecords {
  days: AttendanceDay[];
  /** Of all months. */
  payments: SalaryPayment[];
  /** Open and closed, in the order in which they are recovered. */
  advances: AdvanceLoan[];
}

export function computePay(
  employee: Employee,
  month: string,
  { days, payments: allPayments, advances }: PayRecords,
): PayrollPreview {
  const payments = allPayments.filter((payment) => payment.salary_month === month);
  const counts = countMonth(days);
  const base = basePay(employee, counts);
  const leaveDeduction = employee.salaryMethod === 'MONTHLY' ? (counts.unpaidLeaveDays * base) / daysInMonth(month) : 0;
  const earning = payAmount(base - leaveDeduction);
  const recovered = sum(payments, (payment) => payment.advance_loan_recovery);
  const settled = recovered + sum(payments, (payment) => payment.paid_amount + payment.other_deduction);
  const unsettled = payAmount(Math.max(0, earning - settled));
  const due = Math.max(0, instalmentsOf(month, advances, allPayments) - recovered);
  const recovery = payAmount(Math.min(due, openBalance(advances), unsettled));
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

/** An instalment depends on the balance without the month's own payments, which those of the other months tell. */
function instalmentsOf(month: string, advances: AdvanceLoan[], payments: SalaryPayment[]): number {
  const ofOtherMonths = payments.filter((payment) => payment.salary_month !== month);
  const balances = new Map(advances.map((advance) => [advance, advance.amount]));
  for (const payment of ofOtherMonths.toSorted((first, second) => first.created_at - second.created_at)) {
    let left = payment.advance_loan_recovery;
    for (const [advance, balance] of balances) {
      const taken = advance.created_at <= payment.created_at ? Math.min(balance, left) : 0;
      balances.set(advance, balance - taken);
      left -= taken;
    }
  }
  return sum([...balances], ([{ installment_amount }, balance]) => Math.min(installment_amount || balance, balance));
}

function daysInMonth(month: string): number {
  const [year, monthNumber] = month.split('-');
  return new Date(Number(year), Number(monthNumber), 0).getDate() || 1;
}
