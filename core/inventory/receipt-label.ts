import { isBeingPrinted } from '#core/barcode-center/jobs/job-rows';
import { execute, queryOne } from '#core/database/connection';
import { queueLabelOfMovedItem } from '#core/stock/initial-label-queue-service';
import { openJobSql } from '#core/stock/item-labels';
import { availableForInventorySql } from '#core/stock/item-rules';
import type { InventoryItem } from './inventory-item.ts';
import { leaveReceiptJob } from './label-withdrawal.ts';

/**
 * All labels that wait in a receipt's job show one price. So a repriced unit leaves that job for one of its own, unless
 * the whole receipt was repriced before any label was printed.
 */
export function giveLabelOfItsOwn(item: InventoryItem): void {
  if (isBeingPrinted(item.openJobId)) {
    queueLabelOfMovedItem(item.id, item.productSkuId);
    return;
  }
  const leavesOthersBehind = queryOne(
    `SELECT 1
     FROM barcode_print_jobs job
     CROSS JOIN product_items repriced ON repriced.id = @id
     CROSS JOIN product_items fellow
       ON fellow.product_id = repriced.product_id AND fellow.product_sku_id = repriced.product_sku_id
      AND fellow.source_type = repriced.source_type AND fellow.source_id = repriced.source_id
     WHERE job.id = @openJobId AND fellow.id <> repriced.id
       AND (job.printed_copies > 0 OR fellow.selling_price_snapshot IS NOT repriced.selling_price_snapshot)
       AND ${availableForInventorySql('fellow.id')} AND ${openJobSql('fellow')} = job.id
     LIMIT 1`,
    item,
  );
  if (leavesOthersBehind) {
    queueLabelOfMovedItem(item.id, item.productSkuId);
    leaveReceiptJob(item);
  } else {
    execute(
      `UPDATE barcode_print_jobs
       SET requested_copies = printed_copies + 1, remaining_copies = 1
       WHERE id = ? AND printed_copies > 0`,
      [item.openJobId],
    );
  }
}
