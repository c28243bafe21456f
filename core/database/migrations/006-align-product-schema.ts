import type { Migration } from './migration.ts';
import { addMissingColumns, columnsOf } from './steps/columns.ts';

export const migration006AlignProductSchema: Migration = {
  version: 6,
  name: 'Align product schema with repository',
  up(database) {
    const earlierSkuColumns = columnsOf(database, 'product_skus');
    addMissingColumns(database, 'products', {
      barcode_mode: `TEXT NOT NULL DEFAULT 'PER_ITEM' CHECK (barcode_mode IN ('PER_ITEM', 'PER_SKU'))`,
    });
    addMissingColumns(database, 'product_skus', {
      mrp: 'REAL NOT NULL DEFAULT 0 CHECK (mrp >= 0)',
      gst_rate: 'REAL NOT NULL DEFAULT 0 CHECK (gst_rate >= 0)',
      barcode_value: 'TEXT',
      display_order: 'INTEGER NOT NULL DEFAULT 0',
    });
    if (earlierSkuColumns.has('sku_barcode') && !earlierSkuColumns.has('barcode_value')) {
      database.exec(`UPDATE product_skus SET barcode_value = sku_barcode WHERE sku_barcode <> ''`);
    }
    database.exec(`
      CREATE UNIQUE INDEX IF NOT EXISTS idx_product_skus_barcode_value
        ON product_skus (barcode_value) WHERE barcode_value IS NOT NULL AND barcode_value <> '' AND is_deleted = 0;
      CREATE INDEX IF NOT EXISTS idx_product_skus_product_display
        ON product_skus (product_id, is_deleted, display_order);
    `);
  },
};
