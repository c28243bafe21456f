import { finiteNumber } from '#common/plain-values';
import type { AttendanceSession } from '#common/staff/attendance';

const MINUTES_PER_DAY = 24 * 60;

export function wholeMinutes(value: unknown): number {
  return Math.max(0, Math.round(finiteNumber(value)));
}

/**
 * No minute counts twice: each session adds only what lies after those that began before it. `countedUntil` is the
 * clock time at which a session of the day before ended, if one ran past midnight.
 */
export function workedMinutes(sessions: AttendanceSession[], countedUntil: string | null): number {
  const spans = sessions.flatMap((session) => spanOf(session) ?? []);
  let reached = countedUntil ? minuteOfDay(countedUntil) : 0;
  let total = 0;
  for (const { start, end, rest } of spans.sort(
    (first, second) => first.start - second.start || second.rest - first.rest,
  )) {
    total += Math.max(0, end - Math.max(start, reached) - rest);
    reached = Math.max(reached, end);
  }
  return Math.round(total);
}

/** In minutes from the start of the session's day. An open session has none. */
function spanOf({ in_time, out_time, break_minutes }: AttendanceSession) {
  const start = minuteOfDay(in_time);
  const end = out_time ? minuteOfDay(out_time) : NaN;
  if (Number.isNaN(start) || Number.isNaN(end)) {
    return undefined;
  }
  return { start, end: end < start ? end + MINUTES_PER_DAY : end, rest: break_minutes };
}

function minuteOfDay(clockTime: string): number {
  const [hours, minutes] = clockTime.split(':');
  return Number(hours) * 60 + Number(minutes);
}
