import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration041ProductItemPriceSnapshots: Migration = {
  version: 41,
  name: 'product item price snapshots',
  up(database) {
    addMissingColumns(database, 'product_items', { purchase_price_snapshot: 'REAL', selling_price_snapshot: 'REAL' });
    database.exec(`
      CREATE INDEX IF NOT EXISTS ix_product_items_stock_batch
        ON product_items (product_id, product_sku_id, source_type, source_id, source_line_id);
    `);
  },
};
