import type { ItemState, StockSource } from '#common/inventory/stock-records';
import { trimmedText } from '#common/plain-values';
import { queryAll } from '#core/database/connection';
import { itemStateSql, ownBarcodeSql, soldForInventorySql } from '#core/stock/item-rules';
import { initialPrintSql, unfinishedJobSql } from '#core/stock/label-rules';

/** A physical item with all that decides whether and how it may be changed. */
export interface InventoryItem extends StockSource {
  id: string;
  productId: string;
  skuLabel: string;
  cost: number;
  sellingPrice: number;
  /** The item's own active barcode. */
  barcode: string | null;
  state: ItemState;
  isSold: 0 | 1;
  /** The job of the item's latest initial print; null while its label was never printed. */
  printedJobId: string | null;
  hasOpenLabelJob: 0 | 1;
}

// Items from before prices were recorded per receipt take those of their SKU.
export const ITEM_COST_SQL = 'COALESCE(item.purchase_price_snapshot, sku.purchase_price)';
export const ITEM_PRICE_SQL = 'COALESCE(item.selling_price_snapshot, sku.selling_price)';

/** The job still owes a first label. */
export const OPEN_LABEL_JOB_SQL = `job.source <> 'REPRINT' AND ${unfinishedJobSql('job')} AND job.remaining_copies > 0`;

const SELECT_ITEMS = `
  SELECT item.id, item.product_id AS productId, item.product_sku_id AS productSkuId, sku.sku_label AS skuLabel,
         item.source_type AS sourceType, item.source_id AS sourceId,
         ${ITEM_COST_SQL} AS cost, ${ITEM_PRICE_SQL} AS sellingPrice, barcode.barcode,
         ${itemStateSql('item.id')} AS state,
         ${soldForInventorySql('item.id')} AS isSold,
         (SELECT job.id
          FROM barcode_print_jobs job
          JOIN print_history history ON history.print_job_id = job.id
          WHERE job.product_item_id = item.id AND ${initialPrintSql('history', 'job')}
          ORDER BY history.printed_at DESC
          LIMIT 1) AS printedJobId,
         EXISTS (SELECT 1 FROM barcode_print_jobs job
                 WHERE job.product_item_id = item.id AND ${OPEN_LABEL_JOB_SQL}) AS hasOpenLabelJob
  FROM product_items item
  JOIN product_skus sku ON sku.id = item.product_sku_id
  LEFT JOIN barcodes barcode ON ${ownBarcodeSql('barcode', 'item.id')}`;

/** The items that exist among the given ids, by id and in the order of receipt. */
export function findItems(ids: readonly string[]): Map<string, InventoryItem> {
  const items = queryAll<InventoryItem>(
    `${SELECT_ITEMS} WHERE item.id IN (SELECT value FROM json_each(?)) ORDER BY item.created_at, item.id`,
    [JSON.stringify(ids)],
  );
  return new Map(items.map((item) => [item.id, item]));
}

export function findItem(id: string): InventoryItem | undefined {
  return findItems([id]).get(id);
}

export function requireItem(id: string): InventoryItem {
  const item = findItem(id);
  if (!item) {
    throw new Error('Physical item was not found.');
  }
  return item;
}

/** In the order of receipt. */
export function itemsOfSource(productId: string, source: StockSource): InventoryItem[] {
  return queryAll<InventoryItem>(
    `${SELECT_ITEMS}
     WHERE item.product_id = ? AND item.product_sku_id = ? AND item.source_type = ? AND item.source_id = ?
     ORDER BY item.created_at, item.id`,
    [productId, source.productSkuId, source.sourceType, source.sourceId].map((value) => trimmedText(value)),
  );
}

export function inventoryStatus(item: Pick<InventoryItem, 'isSold' | 'state'>): ItemState {
  return item.isSold ? 'SOLD' : item.state;
}

/** Adjustments name an item by its barcode, so they take only available items that have one. */
export function isAdjustable(item: InventoryItem | undefined): item is InventoryItem & { barcode: string } {
  return item !== undefined && item.barcode !== null && inventoryStatus(item) === 'AVAILABLE';
}
