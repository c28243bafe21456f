import type { BulkMoveLine } from '#common/inventory/stock-changes';
import type { ItemState, StockSource } from '#common/inventory/stock-records';
import { trimmedText } from '#common/plain-values';
import { queryAll } from '#core/database/connection';
import { openJobSql, printedJobSql } from '#core/stock/item-labels';
import { itemBarcodeSql, itemStateSql, sharedBarcodeSql, soldForInventorySql } from '#core/stock/item-rules';

/** A physical item with all that decides whether and how it may be changed. */
export interface InventoryItem extends StockSource {
  id: string;
  productId: string;
  skuLabel: string;
  cost: number;
  sellingPrice: number;
  /** The item's own active barcode, or the one that its SKU shares. */
  barcode: string | null;
  sharesBarcode: 0 | 1;
  state: ItemState;
  isSold: 0 | 1;
  /** The job that printed the item's first label; null while its label was never printed. */
  printedJobId: string | null;
  /** The job that still owes that label. */
  openJobId: string | null;
}

export type LabelledItem = InventoryItem & { barcode: string };

// Items from before prices were recorded per receipt take those of their SKU.
export const ITEM_COST_SQL = 'COALESCE(item.purchase_price_snapshot, sku.purchase_price)';
export const ITEM_PRICE_SQL = 'COALESCE(item.selling_price_snapshot, sku.selling_price)';

const SELECT_ITEMS = `
  SELECT item.id, item.product_id AS productId, item.product_sku_id AS productSkuId, sku.sku_label AS skuLabel,
         item.source_type AS sourceType, item.source_id AS sourceId,
         ${ITEM_COST_SQL} AS cost, ${ITEM_PRICE_SQL} AS sellingPrice,
         ${itemBarcodeSql('item')} AS barcode, ${sharedBarcodeSql('sku.id')} IS NOT NULL AS sharesBarcode,
         ${itemStateSql('item.id')} AS state,
         ${soldForInventorySql('item.id')} AS isSold,
         ${printedJobSql('item')} AS printedJobId, ${openJobSql('item')} AS openJobId
  FROM product_items item
  JOIN product_skus sku ON sku.id = item.product_sku_id`;

/** The items that exist among the given ids, by id and in the order of receipt. */
export function findItems(ids: readonly string[]): Map<string, InventoryItem> {
  const items = queryAll<InventoryItem>(
    `${SELECT_ITEMS} WHERE item.id IN (SELECT value FROM json_each(?)) ORDER BY item.created_at, item.id`,
    [JSON.stringify(ids)],
  );
  return new Map(items.map((item) => [item.id, item]));
}

/**
 * Like `findItems`, for items that were picked by scanning. A shared barcode names no unit, so one that the till has
 * sold since gives way to another of its batch.
 */
export function findScannedItems(ids: readonly string[]): Map<string, InventoryItem> {
  const items = findItems(ids);
  const taken = new Set(ids);
  for (const [id, item] of items) {
    const batch = { ...item, purchasePrice: item.cost };
    const fellows = item.sharesBarcode && item.isSold ? adjustableItemsOfBatch(item.productId, batch) : [];
    const standIn = fellows.find((fellow) => !taken.has(fellow.id));
    if (standIn) {
      taken.add(standIn.id);
      items.set(id, standIn);
    }
  }
  return items;
}

export function findScannedItem(id: string): InventoryItem | undefined {
  return findScannedItems([id]).get(id);
}

export function requireItem(id: string): InventoryItem {
  const item = findScannedItem(id);
  if (!item) {
    throw new Error('Physical item was not found.');
  }
  return item;
}

/** In the order of receipt. A price that is absent admits every batch of the source. */
export function adjustableItemsOfBatch(productId: string, batch: Omit<BulkMoveLine, 'quantity'>): LabelledItem[] {
  const items = queryAll<InventoryItem>(
    `${SELECT_ITEMS}
     WHERE item.product_id = ? AND item.product_sku_id = ? AND item.source_type = ? AND item.source_id = ?
     ORDER BY item.created_at, item.id`,
    [productId, batch.productSkuId, batch.sourceType, batch.sourceId].map((value) => trimmedText(value)),
  );
  return items
    .filter(isAdjustable)
    .filter(({ cost }) => cost === (batch.purchasePrice ?? cost))
    .filter(({ sellingPrice }) => sellingPrice === (batch.sellingPrice ?? sellingPrice));
}

export function inventoryStatus(item: Pick<InventoryItem, 'isSold' | 'state'>): ItemState {
  return item.isSold ? 'SOLD' : item.state;
}

/** Adjustments name an item by its barcode, so they take only available items that have one. */
export function isAdjustable(item: InventoryItem | undefined): item is LabelledItem {
  return item !== undefined && item.barcode !== null && inventoryStatus(item) === 'AVAILABLE';
}
