import { CORRECTION_REASON, type PendingLabelRow } from '#common/labels/job-records';
import { queryAll } from '#core/database/connection';
import { labelledItemSql } from '#core/stock/item-labels';
import { availableForInventorySql } from '#core/stock/item-rules';
import { owedLabelSql, unfinishedJobSql } from '#core/stock/label-rules';
import { JOB_PURCHASE_JOINS, LABELLED_ITEM_COLUMNS } from './job-purchase.ts';

type CamelCaseTwin = Exclude<keyof PendingLabelRow, Lowercase<keyof PendingLabelRow>>;

const initialPendingWhere = `${unfinishedJobSql('job')} AND ${owedLabelSql('job')} AND job.remaining_copies > 0`;

// The open jobs are picked first, and the counts and dates are worked out once for each batch and source among them,
// so the queue costs by its own length and not by the shop's history. The newest receipt comes first, but corrected
// labels are queued one by one and would then come in reverse.
export const PENDING_LABELS_SQL = `
  WITH pending AS MATERIALIZED (
    SELECT job.id, job.source, job.source_reference, item.id AS item_id,
           item.product_id, item.product_sku_id, item.source_type, item.source_id, item.source_line_id
    FROM barcode_print_jobs job
    CROSS JOIN product_items item ON item.id = ${labelledItemSql('job')}
    WHERE ${initialPendingWhere}
  ),
  batch AS MATERIALIZED (
    SELECT open_batch.*, COUNT(*) AS total, SUM(${availableForInventorySql('unit.id')}) AS available
    FROM (SELECT DISTINCT product_id, product_sku_id, source_type, source_id, source_line_id FROM pending) open_batch
    CROSS JOIN product_items unit ON ${sameBatchSql('unit', 'open_batch')}
    GROUP BY open_batch.product_id, open_batch.product_sku_id, open_batch.source_type, open_batch.source_id,
             open_batch.source_line_id
  ),
  receipt AS MATERIALIZED (
    SELECT open_source.*, (
      SELECT MIN(movement.occurred_at)
      FROM inventory_stock_movements movement
      WHERE movement.source_type = open_source.source AND movement.source_id = open_source.source_reference
    ) AS received_at
    FROM (SELECT DISTINCT source, source_reference FROM pending) open_source
  )
  SELECT job.*, ${LABELLED_ITEM_COLUMNS},
         barcode.barcode, category.name AS category_name, brand.name AS brand_name,
         line.supplier_line_number, line.ai_confidence, purchase.supplier_id,
         COALESCE(item.purchase_price_snapshot, sku.purchase_price) AS purchase_price,
         COALESCE(item.selling_price_snapshot, sku.selling_price) AS selling_price,
         batch.total AS batch_total_quantity, batch.available AS batch_available_quantity,
         job.source AS source_type, job.source_reference AS source_reference_id,
         purchase.purchase_number AS source_reference_no,
         CASE job.source
           WHEN 'PURCHASE' THEN purchase.purchase_date
           WHEN 'OPENING_STOCK' THEN receipt.received_at
           ELSE job.requested_at
         END AS source_date,
         COALESCE(receipt.received_at, purchase.updated_at, job.requested_at) AS source_timestamp
  FROM pending
  CROSS JOIN batch ON ${sameBatchSql('batch', 'pending')}
  CROSS JOIN receipt ON receipt.source = pending.source AND receipt.source_reference IS pending.source_reference
  CROSS JOIN barcode_print_jobs job ON job.id = pending.id
  CROSS JOIN product_items item ON item.id = pending.item_id
  LEFT JOIN barcodes barcode ON barcode.id = job.barcode_id AND barcode.is_primary = 1 AND barcode.status = 'ACTIVE'
  LEFT JOIN products product ON product.id = item.product_id
  LEFT JOIN product_skus sku ON sku.id = item.product_sku_id
  LEFT JOIN masters category ON category.id = product.category_id
  LEFT JOIN masters brand ON brand.id = product.brand_id
  ${JOB_PURCHASE_JOINS}
  ORDER BY IIF(job.reprint_reason IS '${CORRECTION_REASON}', NULL, source_timestamp) DESC NULLS FIRST,
           job.requested_at, job.rowid`;

/** The labels that still wait to be printed, each as long as a unit that it is for is on the shelf. */
export function readPendingLabels(): PendingLabelRow[] {
  return queryAll<Omit<PendingLabelRow, CamelCaseTwin>>(PENDING_LABELS_SQL).map((row) => ({
    ...row,
    sourceType: row.source_type,
    sourceReferenceId: row.source_reference_id,
    sourceReferenceNo: row.source_reference_no,
    sourceDate: row.source_date,
    sourceTimestamp: row.source_timestamp,
    purchaseId: row.purchase_id,
    purchaseNumber: row.purchase_number,
    purchaseDate: row.purchase_date,
    supplierId: row.supplier_id,
    supplierName: row.supplier_name,
  }));
}

function sameBatchSql(first: string, second: string): string {
  const columns = ['product_id', 'product_sku_id', 'source_type', 'source_id', 'source_line_id'];
  return columns.map((column) => `${first}.${column} IS ${second}.${column}`).join(' AND ');
}
