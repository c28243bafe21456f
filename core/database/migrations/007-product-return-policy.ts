import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration007ProductReturnPolicy: Migration = {
  version: 7,
  name: 'Add product return policy',
  up(database) {
    addMissingColumns(database, 'products', {
      is_returnable: 'INTEGER NOT NULL DEFAULT 1 CHECK (is_returnable IN (0, 1))',
    });
  },
};
