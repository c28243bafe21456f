import { formatDate } from '@angular/common';
import { twoDigits } from '#common/local-date';
import { NO_VALUE } from './numbers';

/** Epoch milliseconds, a date, or a text such as YYYY-MM-DD, which is read as a local date. */
export type Moment = number | string | Date | null | undefined;

/** "05 Mar 2026", or any other pattern of Angular's date pipe. */
export function formatDay(moment: Moment, pattern = 'dd MMM yyyy'): string {
  if (!moment || Number.isNaN(new Date(moment).getTime())) {
    return NO_VALUE;
  }
  return formatDate(moment, pattern, 'en-US');
}

/** "05 Mar 2026, 02:30 PM" */
export function formatDayTime(moment: Moment): string {
  return formatDay(moment, 'dd MMM yyyy, hh:mm a');
}

/** "8h 05m" */
export function formatMinutes(minutes: number): string {
  return `${Math.floor(minutes / 60)}h ${twoDigits(minutes % 60)}m`;
}
