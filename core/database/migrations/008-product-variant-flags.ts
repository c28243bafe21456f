import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration008ProductVariantFlags: Migration = {
  version: 8,
  name: 'Add product variant flags',
  up(database) {
    addMissingColumns(database, 'products', {
      has_color_variants: 'INTEGER NOT NULL DEFAULT 0 CHECK (has_color_variants IN (0, 1))',
      has_size_variants: 'INTEGER NOT NULL DEFAULT 0 CHECK (has_size_variants IN (0, 1))',
    });
  },
};
