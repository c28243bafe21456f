/*
 * Gives employees the columns for signing in with a PIN.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration067EmployeePinLogin: Migration = {
  version: 67,
  name: 'employee_pin_login',
  up(database) {
    // Salt and hash stay null for existing employees, who have no PIN until one is stored.
    addMissingColumns(database, 'employees', {
      pin_salt: 'TEXT',
      pin_hash: 'TEXT',
      pin_failed_attempts: 'INTEGER NOT NULL DEFAULT 0',
      pin_locked_until: 'INTEGER',
      last_login_at: 'INTEGER',
    });
  },
};
