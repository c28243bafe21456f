import type { AttendanceDay, AttendanceInput, AttendanceSessionInput } from '#common/staff/attendance';
import type { Employee } from '#common/staff/employee';
import { formatMinutes } from '../format/dates';
import { NO_VALUE } from '../format/numbers';

const MINUTES_PER_DAY = 24 * 60;

export interface AttendanceRow {
  employee: Employee;
  /** The day as it was loaded. */
  day: AttendanceDay | undefined;
  present: boolean;
  checkIn: string;
  checkOut: string;
  reason: string;
  multipleSessions: boolean;
}

/** What saving one row writes. */
export interface RowChanges {
  day: Omit<AttendanceInput, 'date' | 'source'>;
  firstSession?: Omit<AttendanceSessionInput, 'attendanceId'>;
}

export function attendanceRow(employee: Employee, day: AttendanceDay | undefined): AttendanceRow {
  const firstSession = day?.sessions.at(0);
  return {
    employee,
    day,
    present: day?.status !== 'ABSENT',
    checkIn: firstSession?.in_time ?? employee.shiftStart,
    checkOut: firstSession?.out_time ?? employee.shiftEnd,
    reason: day?.remarks ?? '',
    multipleSessions: (day?.sessions.length ?? 0) > 1,
  };
}

export function withPresence(row: AttendanceRow, present: boolean): AttendanceRow {
  if (!present) {
    return { ...row, present, checkIn: '', checkOut: '' };
  }
  const { shiftStart, shiftEnd } = row.employee;
  return { ...row, present, checkIn: row.checkIn || shiftStart, checkOut: row.checkOut || shiftEnd };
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
 * Undefined for a stored day that the user left alone. The list shows neither leave, half days nor breaks, so whatever
 * the user did not change goes back as it was stored.
 */
export function rowChanges(row: AttendanceRow): RowChanges | undefined {
  const { employee, day, present, checkIn, checkOut, reason } = row;
  const loaded = attendanceRow(employee, day);
  const presenceChanged = !day || present !== loaded.present;
  const timesChanged = present && (presenceChanged || checkIn !== loaded.checkIn || checkOut !== loaded.checkOut);
  if (!presenceChanged && !timesChanged && reason === loaded.reason) {
    return undefined;
  }

  const tickedStatus = present ? 'PRESENT' : 'ABSENT';
  const session = { inTime: checkIn, outTime: checkOut || undefined, breakMinutes: day?.sessions.at(0)?.break_minutes };
  return {
    day: {
      employeeId: employee.id,
      status: presenceChanged ? tickedStatus : day.status,
      breakMinutes: day?.breakMinutes,
      remarks: reason,
      verificationMethod: 'MANUAL',
      manuallyAdjusted: day !== undefined,
    },
    firstSession: timesChanged && checkIn ? session : undefined,
  };
}

function minuteOfDay(time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * 60 + minutes;
}
