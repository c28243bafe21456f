import { optionalText } from '#common/plain-values';
import type { LeaveEntry, LeaveInput } from '#common/staff/attendance';
import { queryAll } from '#core/database/connection';
import { saveEmployeeEntry } from './employee-entry.ts';

export function listLeaves(employeeId: string): LeaveEntry[] {
  return queryAll<LeaveEntry>('SELECT * FROM employee_leaves WHERE employee_id = ? ORDER BY from_date DESC', [
    employeeId,
  ]);
}

export function saveLeaveEntry(input: LeaveInput): LeaveEntry[] {
  saveEmployeeEntry('employee_leaves', input, {
    from_date: optionalText(input.fromDate),
    to_date: optionalText(input.toDate),
    leave_type: optionalText(input.leaveType),
    reason: optionalText(input.reason),
    status: optionalText(input.status),
    approved_by: optionalText(input.approvedBy),
  });
  return listLeaves(input.employeeId);
}
