/*
 * Moves one stock item from its SKU to another SKU of the same product. Callers first get the
 * target from the list of variants on offer, then changeVariant books the move, updates the item
 * and deals with its barcode and labels. The item passed in stays a snapshot from before the move,
 * and the later steps rely on that.
 */
import type { CorrectionVariant } from '#common/inventory/stock-changes';
import { trimmedText } from '#common/plain-values';
import { execute, queryAll } from '#core/database/connection';
import { queueLabelOfMovedItem } from '#core/stock/initial-label-queue-service';
import { releaseSharedBarcode } from '#core/stock/item-barcodes';
import { type InventoryItem, requireItem } from './inventory-item.ts';
import { bookAdjustment } from './item-bookings.ts';
import { passCorrectedLabelOn, withdrawPendingLabels } from './label-withdrawal.ts';

interface VariantChange {
  target: CorrectionVariant;
  /** What the item is worth under its new SKU. */
  cost: number;
  heading: 'ITEM CORRECTION' | 'ITEM UPDATE';
  reason: string;
}

export function readCorrectionVariants(productId: string): CorrectionVariant[] {
  // The deleted checks on colour and size sit in the joins, so a variant whose colour was deleted
  // is still listed, with a null colorName.
  return queryAll<CorrectionVariant>(
    `SELECT sku.id, sku.sku_label AS skuLabel, sku.model_name AS modelName,
            color.name AS colorName, size.name AS sizeName
     FROM product_skus sku
     LEFT JOIN masters color ON color.id = sku.color_id AND color.master_type = 'COLOR' AND color.is_deleted = 0
     LEFT JOIN masters size ON size.id = sku.size_id AND size.master_type = 'SIZE' AND size.is_deleted = 0
     WHERE sku.product_id = ? AND sku.is_deleted = 0 AND sku.is_active = 1
     ORDER BY sku.display_order, sku.sku_label COLLATE NOCASE`,
    [trimmedText(productId)],
  );
}

/**
 * Searches the same list that is offered, so a SKU that is deleted, inactive or of another product
 * is refused.
 */
export function requireTargetVariant(productId: string, productSkuId: string): CorrectionVariant {
  const target = readCorrectionVariants(productId).find((variant) => variant.id === productSkuId);
  if (!target) {
    throw new Error('The selected target variant is not available for this product.');
  }
  return target;
}

/** Books the item out of its SKU and into another, and answers it as it then is. */
export function changeVariant(item: InventoryItem, { target, cost, heading, reason }: VariantChange): InventoryItem {
  const notes = `${heading} · ${item.skuLabel} → ${target.skuLabel} · ${reason}`;
  const now = Date.now();
  // The item leaves with its old SKU and cost and enters with the new ones. Both bookings share
  // one time and one note.
  bookAdjustment(item, -1, notes, now);
  bookAdjustment({ ...item, productSkuId: target.id, cost }, 1, notes, now);

  // A shared barcode and the labels that show it belong to the SKU, so they stay behind.
  if (item.sharesBarcode) {
    releaseSharedBarcode(item.id);
  }
  execute('UPDATE product_items SET product_sku_id = ? WHERE id = ?', [target.id, item.id]);
  // The flag is still the one from before the release. The first two calls need the old SKU in
  // item, while the new label is queued for the target.
  if (item.sharesBarcode) {
    passCorrectedLabelOn(item);
    withdrawPendingLabels(item, 'Inventory item moved to another variant');
    queueLabelOfMovedItem(item.id, target.id);
  }
  return requireItem(item.id);
}
