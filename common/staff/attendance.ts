import type { NewRecord } from '../record-envelope.ts';

export const ATTENDANCE_STATUSES = [
  'PRESENT',
  'ABSENT',
  'HALF_DAY',
  'PAID_LEAVE',
  'UNPAID_LEAVE',
  'WEEK_OFF',
  'HOLIDAY',
] as const;
export type AttendanceStatus = (typeof ATTENDANCE_STATUSES)[number];

/** Such a day earns nothing, whatever times are stored with it. */
export const UNPAID_STATUSES: readonly AttendanceStatus[] = ['ABSENT', 'UNPAID_LEAVE'];

export interface AttendanceSession {
  id: string;
  attendance_id: string;
  in_time: string;
  /** Null while the session is open. */
  out_time: string | null;
  break_minutes: number;
  created_at: number;
  updated_at: number;
}

export interface AttendanceDay {
  id: string;
  employeeId: string;
  date: string;
  status: AttendanceStatus;
  breakMinutes: number;
  workedMinutes: number;
  remarks: string;
  captureSource: string;
  verificationMethod: string | null;
  capturedDevice: string | null;
  capturedAt: number | null;
  manuallyAdjusted: boolean;
  sessions: AttendanceSession[];
}

export interface AttendanceInput {
  employeeId: string;
  date: string;
  status?: AttendanceStatus;
  breakMinutes?: number;
  /** Absent, a stored day keeps its own. */
  remarks?: string;
  source?: string;
  verificationMethod?: string | null;
  capturedDevice?: string | null;
  manuallyAdjusted?: boolean;
  /** Null removes the day's first session. Absent, the sessions stay as they are. */
  firstSession?: SessionTimes | null;
  /** The `capturedAt` of the stored day that this was entered over, or null where none was stored. */
  expectedCapturedAt?: number | null;
}

export interface SessionTimes {
  inTime: string;
  outTime?: string | null;
  breakMinutes?: number;
}

export interface AttendanceSessionInput extends SessionTimes {
  attendanceId: string;
}

export interface EmployeeMonth {
  employeeId: string;
  /** YYYY-MM */
  month: string;
}

export const LEAVE_TYPES = ['PAID', 'UNPAID'] as const;
export type LeaveType = (typeof LEAVE_TYPES)[number];
export const LEAVE_STATUSES = ['PENDING', 'APPROVED', 'REJECTED'] as const;
export type LeaveStatus = (typeof LEAVE_STATUSES)[number];

export interface LeaveEntry {
  id: string;
  employee_id: string;
  from_date: string;
  to_date: string;
  leave_type: LeaveType;
  reason: string | null;
  status: LeaveStatus;
  approved_by: string | null;
  created_at: number;
  updated_at: number;
}

export interface LeaveInput extends NewRecord {
  /** Of the entry that is changed. */
  id?: string;
  employeeId: string;
  fromDate: string;
  toDate: string;
  leaveType: LeaveType;
  reason?: string;
  status: LeaveStatus;
  approvedBy?: string | null;
}
