import { randomUUID } from 'node:crypto';
import { optionalText, trimmedText } from '#common/plain-values';
import { insertRow, updateRow } from '#core/database/connection';
import { requireEmployee } from './employee-rows.ts';

/** Updates the entry with the given id, or else adds it to the employee. An entry never changes its employee. */
export function saveEmployeeEntry(
  table: 'employee_leaves' | 'employee_advances_loans',
  entry: { id?: string; employeeId: string },
  columns: object,
): void {
  const id = optionalText(entry.id) ?? randomUUID();
  const now = Date.now();
  if (updateRow(table, id, { ...columns, updated_at: now }) === 0) {
    const employee = requireEmployee(trimmedText(entry.employeeId));
    insertRow(table, { id, employee_id: employee.id, ...columns, created_at: now, updated_at: now });
  }
}
