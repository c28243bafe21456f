/*
 * Lets a product's variants differ by model name as well as by colour and size, and widens the
 * uniqueness rule to match.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration061ProductModelVariants: Migration = {
  version: 61,
  name: 'product-model-variants',
  up(database) {
    addMissingColumns(database, 'products', {
      has_model_variants: 'INTEGER NOT NULL DEFAULT 0 CHECK (has_model_variants IN (0, 1))',
    });
    addMissingColumns(database, 'product_skus', { model_name: 'TEXT' });
    // SQLite treats NULLs in a unique index as different from each other, so IFNULL turns them
    // into '' to make two variants without a colour collide. Model names 'Slim' and 'SLIM' also
    // collide, while deleted SKUs are left out and free their combination.
    database.exec(`
      DROP INDEX IF EXISTS idx_product_skus_variant_unique;
      CREATE UNIQUE INDEX idx_product_skus_variant_unique ON product_skus (
        product_id, IFNULL(model_name, '') COLLATE NOCASE, IFNULL(color_id, ''), IFNULL(size_id, '')
      ) WHERE is_deleted = 0;
      CREATE INDEX IF NOT EXISTS idx_product_skus_model_name ON product_skus (model_name);
    `);
  },
};
