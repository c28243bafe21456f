import { optionalText, trimmedText } from '#common/plain-values';
import { LEAVE_STATUSES, LEAVE_TYPES, type LeaveEntry, type LeaveInput } from '#common/staff/attendance';
import { queryAll } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { isSameEntry, saveEmployeeEntry } from './employee-entry.ts';
import { requiredChoice } from './entry-checks.ts';

export function listLeaves(employeeId: string): LeaveEntry[] {
  return queryAll<LeaveEntry>('SELECT * FROM employee_leaves WHERE employee_id = ? ORDER BY from_date DESC', [
    employeeId,
  ]);
}

export function saveLeaveEntry(input: LeaveInput): LeaveEntry[] {
  const leave = {
    from_date: requiredText(input?.fromDate, 'From date'),
    to_date: requiredText(input.toDate, 'To date'),
    leave_type: requiredChoice(LEAVE_TYPES, input.leaveType, 'Leave type'),
    reason: optionalText(input.reason),
    status: requiredChoice(LEAVE_STATUSES, input.status, 'Leave status'),
    approved_by: optionalText(input.approvedBy),
  };
  const others = listLeaves(trimmedText(input.employeeId)).filter(({ id }) => id !== (input.newId ?? input.id));
  // Nobody takes the same leave twice, and the answer to the first may have been lost.
  if (others.some((entry) => isSameEntry(entry, leave))) {
    throw new Error('This leave is listed already.');
  }
  saveEmployeeEntry('employee_leaves', input, leave);
  return listLeaves(input.employeeId);
}
