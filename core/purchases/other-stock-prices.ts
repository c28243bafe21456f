import type { OtherStockPrice } from '#common/purchases/purchase';
import { queryAll } from '#core/database/connection';
import { ITEM_PRICE_SQL } from '#core/inventory/inventory-item';
import { availableForInventorySql } from '#core/stock/item-rules';

/** The stock that a purchase joins at another selling price than its own. */
export function readOtherStockPrices(purchaseId: string): OtherStockPrice[] {
  return queryAll<OtherStockPrice>(
    `SELECT line.product_id AS productId,
            IIF(instr(line.sku_label, line.product_name), '', line.product_name || ' ') || line.sku_label AS name,
            COUNT(DISTINCT item.id) AS quantity,
            ${ITEM_PRICE_SQL} AS sellingPrice,
            line.selling_price AS newSellingPrice
       FROM purchase_items line
       JOIN product_skus sku ON sku.id = line.product_sku_id
       JOIN product_items item ON item.product_sku_id = sku.id
      WHERE line.purchase_id = ? AND ${ITEM_PRICE_SQL} <> line.selling_price
        AND ${availableForInventorySql('item.id')}
      GROUP BY sku.id, line.selling_price, ${ITEM_PRICE_SQL}
      ORDER BY MIN(line.display_order), sellingPrice`,
    [purchaseId],
  );
}
