import type { Migration } from './migration.ts';

export const migration013InventoryLedger: Migration = {
  version: 13,
  name: 'inventory-ledger',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS inventory_stock_movements (
        id TEXT PRIMARY KEY NOT NULL,
        product_id TEXT NOT NULL REFERENCES products (id) ON DELETE RESTRICT,
        product_sku_id TEXT NOT NULL REFERENCES product_skus (id) ON DELETE RESTRICT,
        movement_type TEXT NOT NULL CHECK (
          movement_type IN ('PURCHASE_RECEIPT', 'SALE', 'SALE_RETURN', 'PURCHASE_RETURN', 'ADJUSTMENT', 'OPENING')
        ),
        quantity_delta REAL NOT NULL CHECK (quantity_delta <> 0),
        value_delta REAL NOT NULL DEFAULT 0,
        unit_cost REAL NOT NULL DEFAULT 0 CHECK (unit_cost >= 0),
        source_type TEXT NOT NULL,
        source_id TEXT NOT NULL,
        source_line_id TEXT,
        occurred_at INTEGER NOT NULL,
        notes TEXT,
        created_at INTEGER NOT NULL
      );
      CREATE UNIQUE INDEX IF NOT EXISTS ux_inventory_source_line
        ON inventory_stock_movements (source_type, source_line_id) WHERE source_line_id IS NOT NULL;
      CREATE INDEX IF NOT EXISTS ix_inventory_sku_occurred
        ON inventory_stock_movements (product_sku_id, occurred_at DESC);
      CREATE INDEX IF NOT EXISTS ix_inventory_product ON inventory_stock_movements (product_id);

      INSERT OR IGNORE INTO inventory_stock_movements (
        id, product_id, product_sku_id, movement_type, quantity_delta, value_delta, unit_cost,
        source_type, source_id, source_line_id, occurred_at, notes, created_at
      )
      SELECT 'purchase-receipt-' || line.id, line.product_id, line.product_sku_id, 'PURCHASE_RECEIPT',
             line.quantity, line.quantity * line.purchase_price, line.purchase_price,
             'PURCHASE', purchase.id, line.id, COALESCE(purchase.updated_at, purchase.created_at),
             'Backfilled from verified purchase ' || purchase.purchase_number,
             COALESCE(purchase.updated_at, purchase.created_at)
      FROM purchase_items line
      JOIN purchases purchase ON purchase.id = line.purchase_id
      WHERE line.is_deleted = 0 AND purchase.is_deleted = 0 AND purchase.status IN ('VERIFIED', 'POSTED');
    `);
  },
};
