/*
 * Adds a flag that marks an employee's PIN as due for a reset; existing employees start without
 * it.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration069EmployeePinResetRequired: Migration = {
  version: 69,
  name: 'employee-pin-reset-required',
  up(database) {
    addMissingColumns(database, 'employees', { pin_reset_required: 'INTEGER NOT NULL DEFAULT 0' });
  },
};
