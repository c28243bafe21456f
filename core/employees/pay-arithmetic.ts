import { roundMoneyWithEpsilon } from '#common/money';
import { finiteNumber, sum } from '#common/plain-values';
import type { AttendanceDay, AttendanceStatus } from '#common/staff/attendance';
import type { Employee } from '#common/staff/employee';
import type { AdvanceLoan, PayrollPreview } from '#common/staff/payroll';

type MonthCounts = ReturnType<typeof countMonth>;

export function payAmount(value: unknown): number {
  return roundMoneyWithEpsilon(finiteNumber(value));
}

export function balanceOf(advance: AdvanceLoan): number {
  return Math.max(0, payAmount(advance.amount - advance.recovered_amount));
}

export function computePay(
  employee: Employee,
  month: string,
  days: AttendanceDay[],
  openAdvances: AdvanceLoan[],
): PayrollPreview {
  const counts = countMonth(days);
  const base = basePay(employee, counts);
  const leaveDeduction = employee.salaryMethod === 'MONTHLY' ? (counts.unpaidLeaveDays * base) / daysInMonth(month) : 0;
  const earning = base - leaveDeduction;
  const recovery = sum(openAdvances, nextInstalment);
  return {
    month,
    baseAmount: payAmount(base),
    attendanceEarning: payAmount(earning),
    leaveDeduction: payAmount(leaveDeduction),
    suggestedRecovery: payAmount(recovery),
    netPayable: payAmount(Math.max(0, earning - recovery)),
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
    unpaidLeaveDays: count('UNPAID_LEAVE') + count('ABSENT'),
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

function nextInstalment(advance: AdvanceLoan): number {
  const balance = balanceOf(advance);
  return advance.installment_amount > 0 ? Math.min(advance.installment_amount, balance) : balance;
}

function daysInMonth(month: string): number {
  const [year, monthNumber] = month.split('-');
  return new Date(Number(year), Number(monthNumber), 0).getDate() || 1;
}
