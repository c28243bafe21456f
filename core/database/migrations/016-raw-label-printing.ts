import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration016RawLabelPrinting: Migration = {
  version: 16,
  name: 'raw-label-printing',
  up(database) {
    addMissingColumns(database, 'barcode_print_jobs', {
      source: `TEXT NOT NULL DEFAULT 'MANUAL'`,
      source_reference: 'TEXT',
      reprint_reason: 'TEXT',
      spooler_job_id: 'INTEGER',
      zpl_batch_id: 'TEXT',
    });
    addMissingColumns(database, 'printer_profiles', {
      print_speed: 'INTEGER NOT NULL DEFAULT 3',
      darkness: 'INTEGER NOT NULL DEFAULT 15',
      media_tracking: `TEXT NOT NULL DEFAULT 'GAP'`,
      media_width_mm: 'REAL',
      column_count: 'INTEGER NOT NULL DEFAULT 1',
      column_pitch_mm: 'REAL',
      gap_mm: 'REAL NOT NULL DEFAULT 2',
      left_offset_mm: 'REAL NOT NULL DEFAULT 0',
      top_offset_mm: 'REAL NOT NULL DEFAULT 0',
    });
    database.exec(`
      CREATE TABLE IF NOT EXISTS product_items (
        id TEXT PRIMARY KEY,
        product_id TEXT NOT NULL REFERENCES products (id),
        product_sku_id TEXT NOT NULL REFERENCES product_skus (id),
        item_code TEXT NOT NULL UNIQUE,
        source_type TEXT NOT NULL,
        source_id TEXT NOT NULL,
        source_line_id TEXT,
        created_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS ix_product_items_sku ON product_items (product_sku_id);

      CREATE UNIQUE INDEX IF NOT EXISTS ux_initial_label_product_item
        ON barcode_print_jobs (product_item_id) WHERE source IN ('OPENING_STOCK', 'PURCHASE');

      -- A label profile without a default template gets its first active one.
      UPDATE barcode_templates SET is_default = 1
      WHERE id IN (
        SELECT MIN(id) FROM barcode_templates
        WHERE is_active = 1 AND label_profile_id IN (SELECT id FROM label_profiles)
        GROUP BY label_profile_id
        HAVING SUM(is_default = 1) = 0
      );
    `);
  },
};
