import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

/** For databases that recorded version 7 without getting its column. */
export const migration009RepairProductReturnPolicy: Migration = {
  version: 9,
  name: 'Repair product return policy column',
  up(database) {
    addMissingColumns(database, 'products', { is_returnable: 'INTEGER NOT NULL DEFAULT 1' });
  },
};
