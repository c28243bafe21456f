import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration021PrintBoundaryTolerance: Migration = {
  version: 21,
  name: 'print-boundary-tolerance',
  up(database) {
    addMissingColumns(database, 'printer_profiles', {
      boundary_tolerance_dots: 'INTEGER NOT NULL DEFAULT 2 CHECK (boundary_tolerance_dots >= 0)',
    });
  },
};
