/*
 * Stores an employee's email address, and whether and when the mobile number and email were
 * verified.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration068EmployeeRecoveryVerification: Migration = {
  version: 68,
  name: 'employee-recovery-verification',
  up(database) {
    // Existing mobile numbers start as unverified.
    addMissingColumns(database, 'employees', {
      email: 'TEXT',
      mobile_verified: 'INTEGER NOT NULL DEFAULT 0',
      email_verified: 'INTEGER NOT NULL DEFAULT 0',
      mobile_verified_at: 'INTEGER',
      email_verified_at: 'INTEGER',
    });
  },
};
