import { messageOf } from '#common/failure-text';
import {
  type CorrectionVariant,
  MOST_ITEMS_PER_UPDATE,
  type UpdateItemsInput,
  type UpdateItemsResult,
} from '#common/inventory/stock-changes';
import { optionalText } from '#common/plain-values';
import { execute, queryAll, transaction } from '#core/database/connection';
import { availableForInventorySql } from '#core/stock/item-rules';
import { adoptPrices } from '#core/stock/sku-prices';
import { replacePrintedLabel } from './corrected-label.ts';
import { distinctIds, requirePrice, requireReason } from './input-checks.ts';
import { findItems, type InventoryItem, ITEM_COST_SQL } from './inventory-item.ts';
import { auditItem } from './item-audit.ts';
import { changeVariant, requireTargetVariant } from './variant-change.ts';

/** Null leaves a value as it is. */
interface ItemChanges {
  reason: string;
  sellingPrice: number | null;
  purchasePrice: number | null;
  targetSkuId: string | null;
}

interface UpdatedItem {
  before: InventoryItem;
  after: InventoryItem;
}

/** Gives items of one product another SKU or other prices. A change of price alone writes no ledger row. */
export function updateItems(input: UpdateItemsInput): UpdateItemsResult {
  const ids = requireSelection(input.productItemIds);
  const changes = requireChanges(input);

  const updated = transaction(() => {
    const { productId, items } = requireItemsOfOneProduct(ids);
    const target = changes.targetSkuId === null ? null : requireTargetVariant(productId, changes.targetSkuId);
    items.forEach(requireChangeable);
    const results = items.map((before) => ({ before, after: updateItem(before, changes, target) }));
    // Pieces that belong to another variant tell nothing of this one's cost, and neither do free ones.
    if (changes.purchasePrice && target === null) {
      proposeCost(changes.purchasePrice, changes.sellingPrice, items);
    }
    return results;
  });

  return {
    updatedCount: updated.length,
    barcodes: updated.map(({ after }) => after.barcode ?? ''),
    printExecutionId: null,
    relabelCount: updated.filter(({ before, after }) => before.barcode !== after.barcode).length,
    ...queueReprints(input.reprint ? updated : [], changes.reason),
  };
}

function requireSelection(productItemIds: string[]): string[] {
  const ids = distinctIds(productItemIds);
  if (ids.length === 0) {
    throw new Error('Select at least one physical item.');
  }
  if (ids.length > MOST_ITEMS_PER_UPDATE) {
    throw new Error(`Update a maximum of ${MOST_ITEMS_PER_UPDATE} physical items at a time.`);
  }
  return ids;
}

function requireChanges(input: UpdateItemsInput): ItemChanges {
  const changes = {
    reason: requireReason(input.reason, 'Update reason'),
    sellingPrice: optionalPrice(input.sellingPrice, 'Selling price'),
    purchasePrice: optionalPrice(input.purchasePrice, 'Purchase price'),
    targetSkuId: optionalText(input.targetProductSkuId),
  };
  if (changes.sellingPrice === null && changes.purchasePrice === null && changes.targetSkuId === null) {
    throw new Error('Enter a purchase price, selling price or select a target variant.');
  }
  return changes;
}

function optionalPrice(value: unknown, label: string): number | null {
  return value === undefined || value === null ? null : requirePrice(Number(value), label);
}

function requireItemsOfOneProduct(ids: string[]): { productId: string; items: InventoryItem[] } {
  const found = findItems(ids);
  const items = ids.flatMap((id) => found.get(id) ?? []);
  const productId = items[0]?.productId;
  if (productId === undefined || items.length < ids.length) {
    throw new Error('One or more selected physical items were not found.');
  }
  if (items.some((item) => item.productId !== productId)) {
    throw new Error('Selected items must belong to the same product.');
  }
  return { productId, items };
}

function requireChangeable(item: InventoryItem): void {
  const name = item.barcode ?? item.id;
  if (item.isSold) {
    throw new Error(`Sold item ${name} cannot be changed.`);
  }
  if (item.state !== 'AVAILABLE') {
    throw new Error(`Only AVAILABLE items can be changed. ${name} is ${item.state}.`);
  }
}

function updateItem(item: InventoryItem, changes: ItemChanges, target: CorrectionVariant | null): InventoryItem {
  const { reason } = changes;
  const cost = changes.purchasePrice ?? item.cost;
  const sellingPrice = changes.sellingPrice ?? item.sellingPrice;
  const movesToTarget = target !== null && target.id !== item.productSkuId;
  const placed = movesToTarget ? changeVariant(item, { target, cost, heading: 'ITEM UPDATE', reason }) : item;
  execute('UPDATE product_items SET purchase_price_snapshot = ?, selling_price_snapshot = ? WHERE id = ?', [
    cost,
    sellingPrice,
    item.id,
  ]);
  const updated = { ...placed, cost, sellingPrice };
  auditItem(item.id, 'UPDATE', auditedValues(item), { ...auditedValues(updated), reason });
  return updated;
}

/**
 * A SKU whose cost no unit for sale has any more was received at a wrong one, which the next purchase would propose. Its
 * selling price stays, as the new one may be that of a sale, unless it was made from the wrong cost and does not cover
 * the right one.
 */
function proposeCost(purchasePrice: number, newPrice: number | null, corrected: readonly InventoryItem[]): void {
  const outdated = queryAll<{ productSkuId: string; cost: number; sellingPrice: number }>(
    `SELECT sku.id AS productSkuId, sku.purchase_price AS cost, sku.selling_price AS sellingPrice
     FROM product_skus sku
     WHERE sku.id IN (SELECT value FROM json_each(?)) AND NOT EXISTS (
       SELECT 1 FROM product_items item
       WHERE item.product_sku_id = sku.id AND ${ITEM_COST_SQL} = sku.purchase_price
         AND ${availableForInventorySql('item.id')}
     )`,
    [JSON.stringify(corrected.map((item) => item.productSkuId))],
  );
  for (const { productSkuId, cost, sellingPrice } of outdated) {
    if (corrected.some((item) => item.productSkuId === productSkuId && item.cost === cost)) {
      adoptPrices({
        productSkuId,
        purchasePrice,
        sellingPrice: sellingPrice < purchasePrice ? (newPrice ?? sellingPrice) : sellingPrice,
      });
    }
  }
}

function auditedValues({ productSkuId, skuLabel, cost, sellingPrice, barcode }: InventoryItem): object {
  return { productSkuId, skuLabel, purchasePrice: cost, sellingPrice, barcode };
}

/** The update is already saved, so a label that cannot be queued is reported beside the result, not raised. */
function queueReprints(updated: UpdatedItem[], notes: string): Pick<UpdateItemsResult, 'reprintJobIds' | 'printError'> {
  const reprintJobIds: string[] = [];
  try {
    for (const { before, after } of updated) {
      const jobId = replacePrintedLabel(before, after, notes);
      if (jobId !== null) {
        reprintJobIds.push(jobId);
      }
    }
    return { reprintJobIds, printError: null };
  } catch (failure) {
    return { reprintJobIds, printError: messageOf(failure, 'The labels could not be queued.') };
  }
}
