import type { OtherStockPrice } from '#common/purchases/purchase';
import { queryAll } from '#core/database/connection';
import { ITEM_PRICE_SQL } from '#core/inventory/inventory-item';
import { availableForInventorySql } from '#core/stock/item-rules';

const LINE_SQL = `
  line.product_id AS productId,
  IIF(instr(sku.sku_label, line.product_name), '', line.product_name || ' ') || sku.sku_label AS name,
  ${ITEM_PRICE_SQL} AS sellingPrice, line.selling_price AS newSellingPrice, MIN(line.display_order) AS position`;

/**
 * What the shop sells at another price than the purchase does: the stock that it joins, else the last unit received. A
 * variant that was never received joins its other colors.
 */
export function readOtherStockPrices(purchaseId: string): OtherStockPrice[] {
  const found = queryAll<OtherStockPrice & { position: number }>(
    `SELECT ${LINE_SQL}, COUNT(DISTINCT item.id) AS quantity
       FROM purchase_items line
       JOIN product_skus bought ON bought.id = line.product_sku_id
       JOIN product_skus sku ON sku.product_id = bought.product_id AND (
         sku.id = bought.id OR (
           sku.model_name IS bought.model_name AND sku.size_id = bought.size_id
           AND NOT EXISTS (SELECT 1 FROM product_items WHERE product_sku_id = bought.id)
         )
       )
       JOIN product_items item ON item.product_sku_id = sku.id
      WHERE line.purchase_id = @purchaseId AND ${ITEM_PRICE_SQL} <> line.selling_price
        AND ${availableForInventorySql('item.id')}
      GROUP BY sku.id, line.selling_price, ${ITEM_PRICE_SQL}
     UNION ALL
     SELECT ${LINE_SQL}, 0 AS quantity
       FROM purchase_items line
       JOIN product_skus sku ON sku.id = line.product_sku_id
       JOIN product_items item ON item.id = (
         SELECT latest.id FROM product_items latest
         WHERE latest.product_sku_id = line.product_sku_id ORDER BY latest.created_at DESC, latest.rowid DESC LIMIT 1
       )
      WHERE line.purchase_id = @purchaseId AND ${ITEM_PRICE_SQL} <> line.selling_price
        AND NOT EXISTS (
          SELECT 1 FROM product_items other
          WHERE other.product_sku_id = sku.id AND ${availableForInventorySql('other.id')}
        )
      GROUP BY sku.id, line.selling_price
      ORDER BY position, sellingPrice`,
    { purchaseId },
  );
  return found.map(({ position, ...other }) => other);
}
