import type { AttendanceDay, AttendanceInput } from '#common/staff/attendance';
import type { Employee } from '#common/staff/employee';
import { formatMinutes } from '../format/dates';
import { NO_VALUE } from '../format/numbers';
import { withChanges } from '../state/changes';

const MINUTES_PER_DAY = 24 * 60;
const NO_TIMES = { checkIn: '', checkOut: '' };

export interface AttendanceRow {
  employee: Employee;
  date: string;
  /** The day as it was loaded. */
  day: AttendanceDay | undefined;
  present: boolean;
  checkIn: string;
  checkOut: string;
  reason: string;
  multipleSessions: boolean;
}

/** What saving one row writes. */
type RowChanges = Omit<AttendanceInput, 'date' | 'source'>;

/**
 * A stored day shows only what is stored. One that is not yet stored is proposed as the regular shift, or as nothing
 * when the employee joined later.
 */
export function attendanceRow(employee: Employee, date: string, day: AttendanceDay | undefined): AttendanceRow {
  const proposesShift = !day && date >= employee.joiningDate;
  return {
    employee,
    date,
    day,
    present: proposesShift || day?.status === 'PRESENT' || day?.status === 'HALF_DAY',
    ...(proposesShift ? shiftTimes(employee) : (storedTimes(day) ?? NO_TIMES)),
    reason: day?.remarks ?? '',
    multipleSessions: (day?.sessions.length ?? 0) > 1,
  };
}

/**
 * The row as it is stored now, with only what the user changed in it. Whoever entered a time knows of the employee's
 * coming, also when another window has marked them absent meanwhile.
 */
export function rebasedRow(
  present: AttendanceRow,
  opened: Partial<AttendanceRow>,
  edited: AttendanceRow,
): AttendanceRow {
  if (!present.day) {
    return edited;
  }
  const row = withChanges(present, opened, edited);
  const { checkIn, checkOut } = edited;
  const hasEnteredTime = edited.present && (checkIn !== opened.checkIn || checkOut !== opened.checkOut);
  return hasEnteredTime && !row.present ? { ...row, present: true, checkIn, checkOut } : row;
}

export function withPresence(row: AttendanceRow, present: boolean): AttendanceRow {
  if (row.present === present) {
    return row;
  }
  return { ...row, present, ...(present ? (storedTimes(row.day) ?? shiftTimes(row.employee)) : NO_TIMES) };
}

/** What the tick cannot tell, such as "WEEK OFF"; empty once the tick was changed. */
export function statusNote({ employee, date, day, present }: AttendanceRow): string {
  if (!day && !present && date < employee.joiningDate) {
    return 'NOT JOINED YET';
  }
  if (!day || day.status === 'PRESENT' || day.status === 'ABSENT') {
    return '';
  }
  return present === attendanceRow(employee, date, day).present ? day.status.replace('_', ' ') : '';
}

/** "8h 05m". A check-out before the check-in lies on the next day. */
export function workedTime({ present, checkIn, checkOut }: AttendanceRow): string {
  if (!present || !checkIn || !checkOut) {
    return NO_VALUE;
  }
  const minutes = (minuteOfDay(checkOut) - minuteOfDay(checkIn) + MINUTES_PER_DAY) % MINUTES_PER_DAY;
  return formatMinutes(minutes);
}

/**
 * Undefined for a day that is stored, or before the employee joined, and that the user left alone. Whatever the user
 * did not change goes back as it was stored. Raises for times that cannot be stored.
 */
export function rowChanges(row: AttendanceRow): RowChanges | undefined {
  const { employee, date, day, present, checkIn, checkOut, reason } = row;
  const loaded = attendanceRow(employee, date, day);
  const presenceChanged = present !== loaded.present || (!day && present);
  const timesChanged = present && (presenceChanged || checkIn !== loaded.checkIn || checkOut !== loaded.checkOut);
  if (!presenceChanged && !timesChanged && reason === loaded.reason) {
    return undefined;
  }

  if (timesChanged && checkOut && !checkIn) {
    throw new Error(`Enter the check-in time of ${employee.name}, or clear the check-out time.`);
  }

  const stored = day?.sessions.at(0);
  const tickedStatus = present ? 'PRESENT' : 'ABSENT';
  const session = { inTime: checkIn, outTime: checkOut || undefined, breakMinutes: stored?.break_minutes };
  return {
    employeeId: employee.id,
    status: day && !presenceChanged ? day.status : tickedStatus,
    breakMinutes: day?.breakMinutes,
    remarks: reason,
    verificationMethod: 'MANUAL',
    manuallyAdjusted: day !== undefined,
    expectedCapturedAt: day?.capturedAt ?? null,
    ...(timesChanged && { firstSession: checkIn ? session : null }),
  };
}

function storedTimes(day: AttendanceDay | undefined) {
  const first = day?.sessions.at(0);
  return first && { checkIn: first.in_time, checkOut: first.out_time ?? '' };
}

function shiftTimes({ shiftStart, shiftEnd }: Employee) {
  return { checkIn: shiftStart, checkOut: shiftEnd };
}

function minuteOfDay(time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * 60 + minutes;
}
