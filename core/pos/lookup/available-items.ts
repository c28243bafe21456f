import { resolveStockPrice } from '#common/inventory/stock-price';
import type { AvailableItem } from '#common/sales/lookup-candidate';
import { queryAll } from '#core/database/connection';
import { sellingOrderSql, sharedLabelsWaitSql } from '#core/stock/item-labels';
import { itemBarcodeSql } from '#core/stock/item-rules';
import { IS_AVAILABLE_SQL, SALE_STATUS_SQL } from './sale-status.ts';

interface AvailableRow extends Omit<AvailableItem, 'sellingPrice'> {
  skuId: string;
  batchPrice: number | null;
  skuPrice: number | null;
}

/**
 * The units that can be sold now, in the order in which they are taken. They decide, not the ledger's quantity. Goods
 * that are sold `byName` may lack their label, so the oldest will do.
 */
export function availableItemsBySku(skuIds: string[], { byName = false } = {}): Map<string, AvailableItem[]> {
  const rows = queryAll<AvailableRow>(
    `WITH matching_sku AS MATERIALIZED (
       SELECT id, selling_price, ${byName ? 'FALSE' : sharedLabelsWaitSql('product_skus.id')} AS labels_wait
       FROM product_skus
       WHERE id IN (SELECT value FROM json_each(?))
     )
     SELECT matching_sku.id AS skuId, item.id AS productItemId, ${itemBarcodeSql('item')} AS barcode,
            item.created_at AS receivedAt, item.selling_price_snapshot AS batchPrice, matching_sku.selling_price AS skuPrice
     FROM matching_sku
     CROSS JOIN product_items item ON item.product_sku_id = matching_sku.id
     WHERE ${IS_AVAILABLE_SQL}
     ORDER BY ${sellingOrderSql('item', 'matching_sku.labels_wait')}`,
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
