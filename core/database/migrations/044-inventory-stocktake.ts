/*
 * Creates the two tables behind a stocktake. A session row holds the scope, the status and the
 * running counts, and item rows hold, for one unit of stock, what was expected, what was scanned
 * and how a difference was resolved.
 */
import type { Migration } from './migration.ts';

export const migration044InventoryStocktake: Migration = {
  version: 44,
  name: 'inventory stocktake sessions',
  up(database) {
    // The unique pair of stocktake and product item gives a unit one row per session, so a
    // repeated scan has to update that row. The counts for matched, missing and unexpected start
    // at 0, while expected_count has no default and must be given on insert.
    database.exec(`
      CREATE TABLE inventory_stocktake_sessions (
        id TEXT PRIMARY KEY,
        stocktake_code TEXT NOT NULL UNIQUE,
        scope TEXT NOT NULL CHECK (scope IN ('ENTIRE_STORE', 'PRODUCT')),
        product_id TEXT,
        status TEXT NOT NULL CHECK (status IN ('IN_PROGRESS', 'COMPLETED', 'CANCELLED')),
        expected_count INTEGER NOT NULL,
        matched_count INTEGER NOT NULL DEFAULT 0,
        missing_count INTEGER NOT NULL DEFAULT 0,
        unexpected_count INTEGER NOT NULL DEFAULT 0,
        started_at INTEGER NOT NULL,
        completed_at INTEGER,
        cancelled_at INTEGER
      );
      CREATE INDEX ix_stocktake_sessions_started ON inventory_stocktake_sessions (started_at DESC);

      CREATE TABLE inventory_stocktake_items (
        id TEXT PRIMARY KEY,
        stocktake_id TEXT NOT NULL REFERENCES inventory_stocktake_sessions (id) ON DELETE RESTRICT,
        product_item_id TEXT NOT NULL REFERENCES product_items (id) ON DELETE RESTRICT,
        barcode TEXT NOT NULL,
        expected INTEGER NOT NULL,
        scanned INTEGER NOT NULL DEFAULT 0,
        scan_result TEXT,
        resolution TEXT,
        original_status TEXT NOT NULL,
        resolved_status TEXT,
        scanned_at INTEGER,
        UNIQUE (stocktake_id, product_item_id)
      );
      CREATE INDEX ix_stocktake_items_session ON inventory_stocktake_items (stocktake_id, expected, scanned);
    `);
  },
};
