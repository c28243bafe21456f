/*
 * Records how an attendance row was captured and whether it was adjusted by hand.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration066AttendanceCaptureSource: Migration = {
  version: 66,
  name: 'attendance_capture_source',
  up(database) {
    // SQLite adds a NOT NULL column only with a default, so existing rows become 'MANUAL_DESKTOP'.
    addMissingColumns(database, 'employee_attendance', {
      capture_source: `TEXT NOT NULL DEFAULT 'MANUAL_DESKTOP'`,
      verification_method: 'TEXT',
      captured_device: 'TEXT',
      captured_at: 'INTEGER',
      manually_adjusted: 'INTEGER NOT NULL DEFAULT 0',
    });
  },
};
