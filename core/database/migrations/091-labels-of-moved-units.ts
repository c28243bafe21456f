/*
 * Queues a label for units of a shared barcode that changed variant and are still in the shop
 * without one. The query picks the units. For each, the old correction label is cancelled, the
 * variant's barcode row is ensured, and a print job is added.
 */
import { randomUUID } from 'node:crypto';
import type { Migration } from './migration.ts';

/**
 * A unit qualifies if the audit log shows a change of SKU, no live job carries its present
 * barcode, and it is not on an uncancelled bill. A bill line that was exchanged back does not
 * count as sold. A unit without state events gives NULL, and 'OTHER' IS NOT NULL holds, so it
 * stays in. CROSS JOIN fixes SQLite's join order, and the unary plus keeps an index on `status`
 * from being used.
 */
const UNLABELLED_UNITS_SQL = `
  SELECT item.id AS itemId, sku.barcode_value AS barcode
  FROM product_items item
  JOIN product_skus sku ON sku.id = item.product_sku_id AND sku.barcode_value <> ''
  JOIN products product ON product.id = sku.product_id AND product.barcode_mode = 'PER_SKU'
  WHERE item.id IN (
      SELECT entity_id FROM audit_logs
      WHERE entity_type = 'PRODUCT_ITEM' AND old_value ->> 'productSkuId' <> new_value ->> 'productSkuId'
    )
    AND NOT EXISTS (
      SELECT 1
      FROM barcode_print_jobs job
      CROSS JOIN barcodes shown ON shown.id = job.barcode_id AND shown.barcode = sku.barcode_value
      WHERE job.product_item_id = item.id AND +job.status <> 'CANCELLED' AND job.source NOT IN ('REPRINT', 'SHARED_LABEL')
    )
    AND NOT EXISTS (
      SELECT 1
      FROM sales_invoice_product_items link
      CROSS JOIN sales_invoice_items line ON line.id = link.invoice_item_id
      CROSS JOIN sales_invoices bill ON bill.id = line.invoice_id AND bill.workflow_status <> 'CANCELLED'
      WHERE link.product_item_id = item.id AND NOT EXISTS (
        SELECT 1 FROM exchange_items WHERE original_sale_item_id = line.id AND original_product_item_id = item.id
      )
    )
    AND 'OTHER' IS NOT (
      SELECT state FROM inventory_product_item_state_events
      WHERE product_item_id = item.id
      ORDER BY created_at DESC, id DESC
      LIMIT 1
    )`;

/** Units of a shared barcode once moved to another variant without a label for it. Those still in the shop get one. */
export const migration091LabelsOfMovedUnits: Migration = {
  version: 91,
  name: 'labels-of-moved-units',
  up(database) {
    // A variant that never received stock of its own has no row for its barcode yet.
    const addBarcode = database.prepare(`
      INSERT INTO barcodes (id, barcode, product_item_id, barcode_type, is_primary, status, created_at)
      SELECT @id, @barcode, @itemId, 'CODE128',
             NOT EXISTS (SELECT 1 FROM barcodes WHERE product_item_id = @itemId AND is_primary = 1), 'ACTIVE', @now
      WHERE NOT EXISTS (SELECT 1 FROM barcodes WHERE barcode = @barcode)`);
    // Selecting from `barcodes` supplies the barcode's id, so no job is added unless that row
    // exists.
    const addJob = database.prepare(`
      INSERT INTO barcode_print_jobs (
        id, job_code, barcode_id, product_item_id, template_id, printer_id,
        requested_copies, printed_copies, remaining_copies, status, requested_at, source, reprint_reason
      )
      SELECT @id, @jobCode, id, @itemId, 'UNRESOLVED', 'UNRESOLVED',
             1, 0, 1, 'PENDING', @now, 'MANUAL', 'PRICE_OR_ITEM_CORRECTION'
      FROM barcodes
      WHERE barcode = @barcode`);
    // A corrected label that still waits with the former barcode is never listed, and would keep later ones out.
    const cancelFormerLabel = database.prepare(`
      UPDATE barcode_print_jobs SET status = 'CANCELLED', remaining_copies = 0
      WHERE product_item_id = @itemId AND reprint_reason = 'PRICE_OR_ITEM_CORRECTION' AND +status IN ('PENDING', 'FAILED')`);
    const now = Date.now();
    // All units are read before the first write, so the jobs added here cannot affect the
    // selection.
    for (const unit of database.prepare<[], { itemId: string; barcode: string }>(UNLABELLED_UNITS_SQL).all()) {
      const id = randomUUID();
      cancelFormerLabel.run(unit);
      addBarcode.run({ ...unit, id: randomUUID(), now });
      // This must come after `addBarcode`. Jobs share one timestamp, so the first 13 characters of
      // the id tell their codes apart, as in BP-1700000000000-3f2b8c1e-9a4d.
      addJob.run({ ...unit, id, jobCode: `BP-${now}-${id.slice(0, 13)}`, now });
    }
  },
};
