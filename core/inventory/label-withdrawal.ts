import { CORRECTION_REASON } from '#common/labels/job-records';
import { execute } from '#core/database/connection';
import { correctionWaitsSql, labelledItemSql, printedJobSql } from '#core/stock/item-labels';
import { availableForInventorySql, itemStateSql } from '#core/stock/item-rules';
import { unfinishedJobSql } from '#core/stock/label-rules';
import { type InventoryItem, ITEM_PRICE_SQL } from './inventory-item.ts';

/** The job of the item's receipt owes one label less. Answers false where that label cannot be told from the others. */
export function leaveReceiptJob({ openJobId }: InventoryItem): boolean {
  // Once a receipt's job has begun to print, nobody knows whether this unit's label is among those still owed.
  const changes = execute(
    `UPDATE barcode_print_jobs
     SET requested_copies = requested_copies - 1, remaining_copies = MIN(remaining_copies, requested_copies - 1)
     WHERE id = ? AND status <> 'PRINTING' AND printed_copies = 0 AND requested_copies > 1`,
    [openJobId],
  );
  return changes > 0;
}

/**
 * Withdraws the labels that still waited for an item which has just left the stock or its SKU, without taking those
 * of its fellow units along. `item` is the item as it was before.
 */
export function withdrawPendingLabels(item: InventoryItem, reason: string): void {
  leaveReceiptJob(item);
  execute(
    `UPDATE barcode_print_jobs AS job
     SET status = 'CANCELLED', remaining_copies = 0, failure_message = @reason
     WHERE (job.id = @openJobId OR job.product_item_id = @id) AND ${unfinishedJobSql('+job')}
       AND (job.source <> 'REPRINT' OR job.reprint_reason = '${CORRECTION_REASON}')
       AND ${labelledItemSql('job', mayComeBackSql)} IS NULL`,
    { id: item.id, openJobId: item.openJobId, reason },
  );
}

/** A unit that was sold or written off may yet be returned or restored, and then needs its label. */
function mayComeBackSql(itemId: string): string {
  return `${itemStateSql(itemId)} <> 'OTHER'`;
}

/**
 * Nobody can say which of the garments with a shared barcode has left: it may have had the right label, while another
 * still hangs with the outdated one. So the corrected label of a unit that leaves passes to a fellow of its price.
 */
export function passCorrectedLabelOn({ id, productSkuId, sellingPrice, sharesBarcode }: InventoryItem): void {
  if (sharesBarcode) {
    execute(
      `UPDATE barcode_print_jobs
       SET product_item_id = fellow.id
       FROM (
         SELECT item.id
         FROM product_items item
         JOIN product_skus sku ON sku.id = item.product_sku_id
         WHERE ${correctionWaitsSql('@id')}
           AND item.product_sku_id = @productSkuId AND item.id <> @id AND ${ITEM_PRICE_SQL} = @sellingPrice
           AND NOT ${correctionWaitsSql('item.id')} AND ${availableForInventorySql('item.id')}
           AND ${printedJobSql('item')} IS NOT NULL
         LIMIT 1
       ) fellow
       WHERE product_item_id = @id AND source = 'REPRINT' AND reprint_reason = '${CORRECTION_REASON}'
         AND ${unfinishedJobSql('+barcode_print_jobs')}`,
      { id, productSkuId, sellingPrice },
    );
  }
}
