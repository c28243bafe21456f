import { randomUUID } from 'node:crypto';
import { optionalText, trimmedText } from '#common/plain-values';
import { insertRow, queryOne, updateRow } from '#core/database/connection';
import { requireEmployee } from './employee-rows.ts';

type EntryTable = 'employee_leaves' | 'employee_advances_loans';

/**
 * Updates the entry with the given `id`, or else adds it to the employee. An entry never changes its employee. One that
 * is added under its `newId` again after a lost answer is there once.
 */
export function saveEmployeeEntry(
  table: EntryTable,
  entry: { id?: string; newId?: string; employeeId: string },
  columns: object,
): void {
  const newId = optionalText(entry.newId);
  if (newId && isRepeated(table, newId, { employee_id: trimmedText(entry.employeeId), ...columns })) {
    return;
  }
  const id = newId ?? optionalText(entry.id) ?? randomUUID();
  const now = Date.now();
  if (updateRow(table, id, { ...columns, updated_at: now }) === 0) {
    const employee = requireEmployee(trimmedText(entry.employeeId));
    insertRow(table, { id, employee_id: employee.id, ...columns, created_at: now, updated_at: now });
  }
}

/** A repeat with other values is another entry, which must neither replace the saved one nor pass for saved. */
function isRepeated(table: EntryTable, id: string, columns: object): boolean {
  const saved = queryOne<object>(`SELECT * FROM ${table} WHERE id = ?`, [id]);
  if (saved && !isSameEntry(saved, columns)) {
    throw new Error(
      'The entry before this one was saved already. Choose another tab and come back to see it listed, then enter this one.',
    );
  }
  return saved !== undefined;
}

export function isSameEntry(saved: object, columns: object): boolean {
  return Object.entries(columns).every(([name, value]) => Reflect.get(saved, name) === value);
}
