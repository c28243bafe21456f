/*
 * Sums the stock ledger per SKU and joins the totals to the product's names and the barcode that
 * represents the SKU. The totals then pass through toStockLevel, which supplies the average cost.
 * With debug logging on, each read also logs a trace of units, barcodes and print jobs.
 */
import type { StockSummaryRow } from '#common/inventory/stock-records';
import { queryAll } from '#core/database/connection';
import { log } from '#core/logging/log';
import { ownBarcodeSql } from '#core/stock/item-rules';
import { unfinishedJobSql } from '#core/stock/label-rules';
import { toStockLevel } from '#core/stock/stock-ledger';

/** Every live SKU, and every removed one that a unit was returned to, with what the ledger holds of it. */
export function readStockSummary(): StockSummaryRow[] {
  // A SKU without movements still gets its row, with quantity and value 0 and no last movement. A
  // removed SKU stays only while its ledger quantity is above 0, and a deleted product hides its
  // SKUs whatever they hold. The oldest unit is chosen among those with a barcode of their own,
  // whatever their state.
  const rows = queryAll<Omit<StockSummaryRow, 'averageUnitCost'>>(
    `WITH ledger AS (
       SELECT product_sku_id, SUM(quantity_delta) AS quantity, SUM(value_delta) AS value, MAX(occurred_at) AS latest
       FROM inventory_stock_movements
       GROUP BY product_sku_id
     )
     SELECT product.id AS productId, sku.id AS productSkuId, product.product_code AS productCode,
            product.product_name AS productName, sku.sku_code AS skuCode, sku.sku_label AS skuLabel,
            oldest.product_item_id AS productItemId,
            IIF(product.barcode_mode = 'PER_SKU', shared.id, oldest.id) AS primaryBarcodeId,
            IIF(product.barcode_mode = 'PER_SKU', sku.barcode_value, oldest.barcode) AS primaryBarcode,
            COALESCE(ledger.quantity, 0) AS quantityOnHand, COALESCE(ledger.value, 0) AS inventoryValue,
            ledger.latest AS lastMovementAt
     FROM product_skus sku
     JOIN products product ON product.id = sku.product_id
     LEFT JOIN ledger ON ledger.product_sku_id = sku.id
     LEFT JOIN barcodes shared ON shared.barcode = sku.barcode_value AND shared.status = 'ACTIVE'
     LEFT JOIN barcodes oldest ON oldest.id = (
       SELECT barcode.id
       FROM product_items item
       JOIN barcodes barcode ON ${ownBarcodeSql('barcode', 'item.id')}
       WHERE item.product_sku_id = sku.id
       ORDER BY item.created_at, item.id
       LIMIT 1
     )
     WHERE (sku.is_deleted = 0 OR ledger.quantity > 0) AND product.is_deleted = 0
     ORDER BY product.product_name COLLATE NOCASE, sku.display_order, sku.sku_label COLLATE NOCASE`,
  );
  // The trace is a second query over many tables, so it is run only when its result will be
  // logged.
  if (log.isDebugEnabled) {
    traceBarcodeLifecycle();
  }
  // Spread last, so the level's figures win over the row's own. Four units worth 200 come out with
  // an average of 50.
  return rows.map((row) => ({ ...row, ...toStockLevel(row.quantityOnHand, row.inventoryValue) }));
}

function traceBarcodeLifecycle(): void {
  // The left joins keep units that lack a barcode or an unfinished job, and a null shows where the
  // chain ends.
  const rows = queryAll(
    `SELECT product.product_name AS productName, sku.sku_code AS skuCode, item.id AS productItemId,
            barcode.barcode, job.id AS pendingJobId
     FROM product_items item
     JOIN products product ON product.id = item.product_id
     JOIN product_skus sku ON sku.id = item.product_sku_id
     LEFT JOIN barcodes barcode ON barcode.product_item_id = item.id AND barcode.is_primary = 1
     LEFT JOIN barcode_print_jobs job ON job.product_item_id = item.id AND ${unfinishedJobSql('job')}
     WHERE EXISTS (SELECT 1 FROM inventory_stock_movements movement WHERE movement.product_sku_id = sku.id)
     ORDER BY product.product_name, sku.sku_code, item.created_at
     LIMIT 500`,
  );
  log.debug('[BarcodeLifecycle] Inventory Product → SKU → ProductItem → Barcode → PendingJob', rows);
}
