/*
 * Builds the short texts for salary, shift and employment that several employee views share.
 */
import type { Employee } from '#common/staff/employee';
import { formatMoney, NO_VALUE } from '#screens/shared/format/numbers';

export function salaryLabel({ salaryMethod, monthlySalary, dailyRate, hourlyRate }: Employee): string {
  if (salaryMethod === 'MONTHLY') {
    return formatMoney(monthlySalary);
  }
  // A method other than MONTHLY and DAILY is shown with the hourly rate.
  return salaryMethod === 'DAILY' ? `${formatMoney(dailyRate)}/day` : `${formatMoney(hourlyRate)}/hr`;
}

export function shiftLabel({ shiftStart, shiftEnd }: Employee): string {
  return `${shiftStart || NO_VALUE} → ${shiftEnd || NO_VALUE}`;
}

export function employmentLabel({ employmentType }: Employee): string {
  // Only the first underscore is replaced: FULL_TIME becomes FULL TIME.
  return employmentType.replace('_', ' ');
}
