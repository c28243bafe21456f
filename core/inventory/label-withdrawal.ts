import { execute, queryValue } from '#core/database/connection';
import { availableForInventorySql } from '#core/stock/item-rules';
import { unfinishedJobSql } from '#core/stock/label-rules';

const RECEIPT_JOB_SQL = `job.source IN ('PURCHASE', 'OPENING_STOCK')`;

/** Withdraws the labels that still wait for an item, without taking those of its fellow units along. */
export function withdrawPendingLabels(productItemId: string, reason: string): void {
  passOnReceiptJob(productItemId);
  execute(
    `UPDATE barcode_print_jobs AS job
     SET status = 'CANCELLED', remaining_copies = 0, failure_message = ?
     WHERE job.product_item_id = ? AND job.source <> 'REPRINT' AND ${unfinishedJobSql('job')}`,
    [reason, productItemId],
  );
}

/** With a shared barcode, the first item of a receipt carries one job for the labels of all its units. */
function passOnReceiptJob(productItemId: string): void {
  const successorId = oldestFellowUnit(productItemId);
  if (successorId) {
    execute(
      `UPDATE barcode_print_jobs AS job
       SET product_item_id = ?, requested_copies = requested_copies - 1, remaining_copies = remaining_copies - 1
       WHERE job.product_item_id = ? AND ${RECEIPT_JOB_SQL}
         AND ${unfinishedJobSql('job')} AND job.remaining_copies > 1`,
      [successorId, productItemId],
    );
  }
}

/** An available item of the same receipt that has no job of its own. */
function oldestFellowUnit(productItemId: string): string | undefined {
  return queryValue<string>(
    `SELECT fellow.id
     FROM product_items item
     JOIN product_items fellow
       ON fellow.product_id = item.product_id AND fellow.product_sku_id = item.product_sku_id
      AND fellow.source_type = item.source_type AND fellow.source_id = item.source_id
      AND fellow.source_line_id IS item.source_line_id AND fellow.id <> item.id
     WHERE item.id = ?
       AND NOT EXISTS (SELECT 1 FROM barcode_print_jobs job
                       WHERE job.product_item_id = fellow.id AND ${RECEIPT_JOB_SQL})
       AND ${availableForInventorySql('fellow.id')}
     ORDER BY fellow.created_at, fellow.id
     LIMIT 1`,
    [productItemId],
  );
}
