/*
 * Stores employees' attendance days with their work sessions and works out the minutes worked. A
 * write to a day or session runs in a transaction and ends in recomputeDay, which reads the day
 * back, stores its minutes and yields the fresh result. Readings and writes share toDay, so both
 * count the minutes alike, including night work that runs over from the day before. The day must
 * exist before a session can be written to it.
 */
import { randomUUID } from 'node:crypto';
import { optionalText, trimmedText } from '#common/plain-values';
import {
  ATTENDANCE_STATUSES,
  type AttendanceDay,
  type AttendanceInput,
  type AttendanceSession,
  type AttendanceSessionInput,
  type SessionTimes,
  UNPAID_STATUSES,
} from '#common/staff/attendance';
import { insertRow, queryAll, queryOne, queryValue, transaction, updateRow } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { requireUnchanged } from '#core/repositories/unchanged-record';
import { requireEmployee } from './employee-rows.ts';
import { requiredChoice } from './entry-checks.ts';
import { wholeMinutes, workedMinutes } from './worked-minutes.ts';

interface DayRow extends Omit<AttendanceDay, 'manuallyAdjusted' | 'sessions' | 'workedMinutes'> {
  manuallyAdjusted: number;
  /** When the paid work of the day before ended, if that was after midnight. */
  nightEnd: string | null;
}

/**
 * A session whose end is less than its start ran past midnight: 22:00 to 06:00 yields a nightEnd
 * of 06:00 for the next day. The times compare as text, a session without an end drops out because
 * a comparison with NULL is not true, and the latest of several ends counts.
 */
const SELECT_DAYS = `
  SELECT id, employee_id AS employeeId, attendance_date AS date, status, break_minutes AS breakMinutes,
         COALESCE(remarks, '') AS remarks, capture_source AS captureSource,
         verification_method AS verificationMethod, captured_device AS capturedDevice, captured_at AS capturedAt,
         manually_adjusted AS manuallyAdjusted,
         (SELECT MAX(night.out_time)
          FROM employee_attendance eve
          JOIN employee_attendance_sessions night ON night.attendance_id = eve.id AND night.out_time < night.in_time
          WHERE eve.employee_id = day.employee_id AND eve.attendance_date = date(day.attendance_date, '-1 day')
            AND eve.status NOT IN (${UNPAID_STATUSES.map((status) => `'${status}'`).join(', ')})) AS nightEnd
  FROM employee_attendance day`;

/** Sorts after every character of a date, so that "begins with" becomes a range on the index. */
const AFTER_EVERY_DATE = '\uffff';

export function listAttendance(employeeId: string, month: string): AttendanceDay[] {
  const days = queryAll<DayRow>(
    `${SELECT_DAYS}
     WHERE employee_id = ? AND attendance_date >= ? AND attendance_date < ?
     ORDER BY attendance_date DESC`,
    [employeeId, month, month + AFTER_EVERY_DATE],
  );
  const sessions = Map.groupBy(sessionsOf(days.map((day) => day.id)), (session) => session.attendance_id);
  return days.map((day) => toDay(day, sessions.get(day.id) ?? []));
}

export function saveAttendanceDay(input: AttendanceInput): AttendanceDay {
  const key = {
    employee_id: requireEmployee(trimmedText(input?.employeeId)).id,
    attendance_date: requiredText(input.date, 'Attendance date'),
  };
  const now = Date.now();
  // Left-out remarks keep the stored text, but a left-out status or source falls back to its
  // default, on a stored day too.
  const columns = {
    status: requiredChoice(ATTENDANCE_STATUSES, optionalText(input.status) ?? 'PRESENT', 'Attendance status'),
    break_minutes: wholeMinutes(input.breakMinutes),
    ...(input.remarks !== undefined && { remarks: optionalText(input.remarks) }),
    capture_source: optionalText(input.source) ?? 'MANUAL_DESKTOP',
    verification_method: optionalText(input.verificationMethod),
    captured_device: optionalText(input.capturedDevice),
    captured_at: now,
    manually_adjusted: input.manuallyAdjusted ? 1 : 0,
    updated_at: now,
  };
  return transaction(() => {
    const stored = queryOne<{ id: string; capturedAt: number | null }>(
      `SELECT id, captured_at AS capturedAt FROM employee_attendance
       WHERE employee_id = @employee_id AND attendance_date = @attendance_date`,
      key,
    );
    // captured_at is renewed at each save of the day and so serves as its version. The check
    // shares the transaction with the write. Session changes alone renew updated_at but not this
    // mark.
    requireUnchanged('attendance', input.expectedCapturedAt, stored?.capturedAt ?? null);
    const id = stored?.id ?? randomUUID();
    if (stored) {
      updateRow('employee_attendance', id, columns);
    } else {
      insertRow('employee_attendance', { id, ...key, ...columns, created_at: now });
    }
    changeFirstSession(id, input.firstSession);
    return recomputeDay(id);
  });
}

/**
 * Times write the first session, null removes it, and undefined leaves the sessions as they are.
 */
function changeFirstSession(attendanceId: string, times: SessionTimes | null | undefined): void {
  if (times) {
    writePrimarySession({ ...times, attendanceId });
  } else if (times === null) {
    sessionsOf([attendanceId])
      .slice(0, 1)
      .forEach(({ id }) => removeSession(id));
  }
}

/**
 * First means the earliest start, looked up anew at each call: with sessions at 09:00 and 14:00,
 * moving the first to 18:00 makes the 14:00 one first next time.
 */
export function writePrimarySession(input: AttendanceSessionInput): AttendanceDay {
  const [first] = sessionsOf([trimmedText(input?.attendanceId)]);
  return writeSession(input, first?.id);
}

/** The same times again are a repeat after a lost answer. */
export function appendSession(input: AttendanceSessionInput): AttendanceSession[] {
  // A match is written over itself, so the list does not grow. The same times with a different
  // break are another session.
  const same = sessionsOf([trimmedText(input?.attendanceId)]).find(
    (stored) =>
      stored.in_time === trimmedText(input.inTime) &&
      stored.out_time === optionalText(input.outTime) &&
      stored.break_minutes === wholeMinutes(input.breakMinutes),
  );
  return writeSession(input, same?.id).sessions;
}

export function removeSession(id: string): void {
  transaction(() => {
    // The deleted row itself tells its day. An unknown id yields none, and the call ends without
    // an error.
    const dayId = queryValue<string>('DELETE FROM employee_attendance_sessions WHERE id = ? RETURNING attendance_id', [
      id,
    ]);
    if (dayId) {
      recomputeDay(dayId);
    }
  });
}

function writeSession(input: AttendanceSessionInput, sessionId?: string): AttendanceDay {
  const columns = {
    in_time: requiredText(input?.inTime, 'In time'),
    out_time: optionalText(input.outTime),
    break_minutes: wholeMinutes(input.breakMinutes),
    updated_at: Date.now(),
  };
  const dayId = requireDay(trimmedText(input.attendanceId)).id;
  return transaction(() => {
    if (sessionId) {
      updateRow('employee_attendance_sessions', sessionId, columns);
    } else {
      const identity = { id: randomUUID(), attendance_id: dayId };
      insertRow('employee_attendance_sessions', { ...identity, ...columns, created_at: columns.updated_at });
    }
    return recomputeDay(dayId);
  });
}

/**
 * The stored minutes are those of this moment: a later change of the day before does not rewrite
 * them, so results here come from toDay.
 */
function recomputeDay(id: string): AttendanceDay {
  const day = toDay(requireDay(id), sessionsOf([id]));
  updateRow('employee_attendance', id, { worked_minutes: day.workedMinutes, updated_at: Date.now() });
  return day;
}

function requireDay(id: string): DayRow {
  const day = queryOne<DayRow>(`${SELECT_DAYS} WHERE id = ?`, [id]);
  if (!day) {
    throw new Error('Attendance day not found.');
  }
  return day;
}

/**
 * The ids travel as one JSON parameter, so the statement is the same for any number of them, and
 * an empty list finds nothing. The order decides which session is first; the id settles equal
 * starts.
 */
function sessionsOf(dayIds: string[]): AttendanceSession[] {
  return queryAll<AttendanceSession>(
    `SELECT * FROM employee_attendance_sessions
     WHERE attendance_id IN (SELECT value FROM json_each(?))
     ORDER BY in_time, id`,
    [JSON.stringify(dayIds)],
  );
}

/** The minutes are worked out at every reading, because a change of the day before moves them too. */
function toDay({ nightEnd, ...row }: DayRow, sessions: AttendanceSession[]): AttendanceDay {
  return {
    ...row,
    workedMinutes: UNPAID_STATUSES.includes(row.status) ? 0 : workedMinutes(sessions, nightEnd),
    manuallyAdjusted: Boolean(row.manuallyAdjusted),
    sessions,
  };
}
