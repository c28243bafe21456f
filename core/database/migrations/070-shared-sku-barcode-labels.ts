import { randomUUID } from 'node:crypto';
import type { Migration } from './migration.ts';

/** Labels are printed from `barcodes`, so a SKU's shared barcode needs a row there, on the SKU's oldest item. */
export const migration070SharedSkuBarcodeLabels: Migration = {
  version: 70,
  name: 'shared sku barcode label compatibility',
  up(database) {
    const missing = database
      .prepare<[], { barcode: string; itemId: string }>(
        `SELECT sku.barcode_value AS barcode, oldest.id AS itemId
         FROM product_skus sku
         JOIN products product ON product.id = sku.product_id
         JOIN product_items oldest
           ON oldest.id = (SELECT id FROM product_items WHERE product_sku_id = sku.id ORDER BY created_at, id LIMIT 1)
         WHERE sku.is_deleted = 0 AND product.barcode_mode = 'PER_SKU' AND TRIM(sku.barcode_value) <> ''
           AND NOT EXISTS (SELECT 1 FROM barcodes WHERE barcode = sku.barcode_value)`,
      )
      .all();
    // An item has at most one primary barcode, and keeps the one it has.
    const insert = database.prepare(`
      INSERT INTO barcodes (id, barcode, product_item_id, barcode_type, is_primary, status, created_at)
      VALUES (
        @id, @barcode, @itemId, 'CODE128',
        NOT EXISTS (SELECT 1 FROM barcodes WHERE product_item_id = @itemId AND is_primary = 1), 'ACTIVE', @now
      )
    `);
    const now = Date.now();
    for (const shared of missing) {
      insert.run({ ...shared, id: randomUUID(), now });
    }
  },
};
