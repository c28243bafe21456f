/*
 * Adds pools, in which one scan code stands for a product SKU from one source, and an audit table
 * for the labels created or reprinted from them. Print jobs also gain an optional barcode of their
 * own.
 */
import type { Migration } from './migration.ts';

export const migration045SharedBarcodePools: Migration = {
  version: 45,
  name: 'shared barcode pools and label recovery',
  up(database) {
    // The scope index covers active rows alone, so a deactivated pool does not block a new one for
    // the same SKU, source and prices. The scan code is stricter: it is unique over all rows, so a
    // retired code cannot be used again.
    database.exec(`
      CREATE TABLE shared_barcode_pools (
        id TEXT PRIMARY KEY,
        scan_code TEXT NOT NULL UNIQUE,
        product_id TEXT NOT NULL REFERENCES products (id) ON DELETE RESTRICT,
        product_sku_id TEXT NOT NULL REFERENCES product_skus (id) ON DELETE RESTRICT,
        source_type TEXT NOT NULL,
        source_id TEXT NOT NULL,
        purchase_price_snapshot REAL,
        selling_price_snapshot REAL,
        active INTEGER NOT NULL DEFAULT 1,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL
      );
      CREATE UNIQUE INDEX ux_shared_barcode_scope ON shared_barcode_pools (
        product_id, product_sku_id, source_type, source_id, purchase_price_snapshot, selling_price_snapshot
      ) WHERE active = 1;
      CREATE INDEX ix_shared_barcode_scan ON shared_barcode_pools (scan_code, active);

      CREATE TABLE shared_barcode_audit (
        id TEXT PRIMARY KEY,
        pool_id TEXT NOT NULL REFERENCES shared_barcode_pools (id) ON DELETE RESTRICT,
        event_type TEXT NOT NULL CHECK (event_type IN ('SHARED_LABEL_CREATED', 'SHARED_LABEL_REPRINT')),
        copies INTEGER NOT NULL,
        reason TEXT NOT NULL,
        requested_by TEXT,
        created_at INTEGER NOT NULL
      );

      ALTER TABLE barcode_print_jobs ADD COLUMN barcode_override TEXT;
    `);
  },
};
