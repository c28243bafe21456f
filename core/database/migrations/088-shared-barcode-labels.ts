/*
 * Brings voided shared barcodes back into use, drops surplus correction labels and adds indexes
 * for finding labels and stocktake lines by barcode.
 */
import type { Migration } from './migration.ts';

export const migration088SharedBarcodeLabels: Migration = {
  version: 88,
  name: 'find the labels and stocktake lines of shared barcodes',
  up(database) {
    // The order of the first two updates matters. Clearing the primary mark on voided shared
    // barcodes lets their former units qualify as heirs, since an heir may hold no primary
    // barcode. The heir is the SKU's unit with the smallest id; without one the barcode stays
    // void. In the last update, a unit with waiting correction jobs at rowid 5 and 9 keeps 9 and
    // loses 5.
    database.exec(`
      CREATE INDEX IF NOT EXISTS ix_print_jobs_source ON barcode_print_jobs (source, source_reference, barcode_id);
      CREATE INDEX IF NOT EXISTS ix_stocktake_items_barcode ON inventory_stocktake_items (stocktake_id, barcode);

      -- A shared barcode was voided with its last available unit, and stayed that unit's even in another SKU.
      -- It is in use for as long as its SKU has any unit.
      UPDATE barcodes SET is_primary = 0
      WHERE status = 'VOID' AND barcode IN (SELECT barcode_value FROM product_skus);

      UPDATE barcodes SET status = 'ACTIVE', is_primary = 1, product_item_id = heir.id
      FROM (
        SELECT sku.barcode_value, MIN(item.id) AS id
        FROM product_skus sku
        JOIN products product ON product.id = sku.product_id AND product.barcode_mode = 'PER_SKU'
        JOIN product_items item ON item.product_sku_id = sku.id
        WHERE NOT EXISTS (SELECT 1 FROM barcodes held WHERE held.product_item_id = item.id AND held.is_primary = 1)
        GROUP BY sku.id
      ) heir
      WHERE barcodes.status = 'VOID' AND barcodes.barcode = heir.barcode_value;

      -- Corrected labels are listed from now on, and a unit that was repriced twice needs only one.
      UPDATE barcode_print_jobs SET status = 'CANCELLED'
      WHERE reprint_reason = 'PRICE_OR_ITEM_CORRECTION' AND status IN ('PENDING', 'FAILED') AND EXISTS (
        SELECT 1
        FROM barcode_print_jobs later
        WHERE later.product_item_id = barcode_print_jobs.product_item_id AND later.rowid > barcode_print_jobs.rowid
          AND later.reprint_reason = 'PRICE_OR_ITEM_CORRECTION' AND later.status <> 'CANCELLED'
      );
    `);
  },
};
