import { resolveStockPrice } from '#common/inventory/stock-price';
import type { AvailableItem } from '#common/sales/lookup-candidate';
import { queryAll } from '#core/database/connection';
import { itemBarcodeSql } from '#core/stock/item-rules';
import { IS_AVAILABLE_SQL, SALE_STATUS_SQL } from './sale-status.ts';

interface AvailableRow extends Omit<AvailableItem, 'sellingPrice'> {
  skuId: string;
  batchPrice: number | null;
  skuPrice: number | null;
}

/** The units that can be sold now, oldest first. The units decide, not the ledger's quantity. */
export function availableItemsBySku(skuIds: string[]): Map<string, AvailableItem[]> {
  const rows = queryAll<AvailableRow>(
    `SELECT sku.id AS skuId, item.id AS productItemId, ${itemBarcodeSql('item')} AS barcode,
            item.created_at AS receivedAt, item.selling_price_snapshot AS batchPrice, sku.selling_price AS skuPrice
     FROM product_skus sku
     CROSS JOIN product_items item ON item.product_sku_id = sku.id
     WHERE sku.id IN (SELECT value FROM json_each(?)) AND ${IS_AVAILABLE_SQL}
     ORDER BY item.created_at, item.id`,
    [JSON.stringify(skuIds)],
  );
  const itemsBySku = new Map<string, AvailableItem[]>(skuIds.map((skuId) => [skuId, []]));
  for (const { skuId, batchPrice, skuPrice, ...item } of rows) {
    itemsBySku.get(skuId)?.push({ ...item, sellingPrice: resolveStockPrice(batchPrice, skuPrice) });
  }
  return itemsBySku;
}

/** Those of the units that are available, or damaged and so sellable by override, in the order given. */
export function stillSellable(itemIds: string[]): string[] {
  const distinctIds = [...new Set(itemIds)];
  const rows = queryAll<{ id: string }>(
    `SELECT item.id
     FROM product_items item
     WHERE item.id IN (SELECT value FROM json_each(?))
       AND (${IS_AVAILABLE_SQL} OR ${SALE_STATUS_SQL} = 'DAMAGED')`,
    [JSON.stringify(distinctIds)],
  );
  const sellable = new Set(rows.map((row) => row.id));
  return distinctIds.filter((id) => sellable.has(id));
}
