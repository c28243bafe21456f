import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration019ReprintNotes: Migration = {
  version: 19,
  name: 'reprint-notes',
  up(database) {
    addMissingColumns(database, 'barcode_print_jobs', { reprint_notes: 'TEXT' });
  },
};
