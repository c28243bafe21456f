import { finiteNumber, sum } from '#common/plain-values';
import type { AttendanceSession } from '#common/staff/attendance';

const MINUTES_PER_DAY = 24 * 60;

export function wholeMinutes(value: unknown): number {
  return Math.max(0, Math.round(finiteNumber(value)));
}

export function workedMinutes(sessions: AttendanceSession[]): number {
  return Math.round(sum(sessions, sessionMinutes));
}

function sessionMinutes(session: AttendanceSession): number {
  if (!session.out_time) {
    return 0;
  }
  const span = minuteOfDay(session.out_time) - minuteOfDay(session.in_time);
  const worked = (span < 0 ? span + MINUTES_PER_DAY : span) - session.break_minutes;
  return worked > 0 ? worked : 0;
}

function minuteOfDay(clockTime: string): number {
  const [hours, minutes] = clockTime.split(':');
  return Number(hours) * 60 + Number(minutes);
}
