import { marginBetween } from '#common/catalogue/two-way-pricing';
import { execute, queryOne } from '#core/database/connection';

interface Prices {
  purchasePrice: number;
  sellingPrice: number;
}

/** A SKU bears the prices of its newest unit, so that lists show and purchases propose what the shop asks now. */
export function adoptNewestPrices(productSkuId: string): void {
  keepOlderPrices(productSkuId);
  const newest = queryOne<Prices>(
    `SELECT purchase_price_snapshot AS purchasePrice, selling_price_snapshot AS sellingPrice
     FROM product_items WHERE product_sku_id = ? ORDER BY created_at DESC, rowid DESC LIMIT 1`,
    [productSkuId],
  );
  if (newest && newest.purchasePrice > 0 && newest.sellingPrice > 0) {
    const marginPercent = Math.max(0, marginBetween(newest.purchasePrice, newest.sellingPrice));
    execute(
      `UPDATE product_skus
       SET purchase_price = @purchasePrice, selling_price = @sellingPrice, margin_percent = @marginPercent,
           mrp = MAX(mrp, @sellingPrice), version = version + 1, updated_at = @now, sync_status = 'PENDING'
       WHERE id = @productSkuId AND (purchase_price <> @purchasePrice OR selling_price <> @sellingPrice)`,
      { ...newest, marginPercent, productSkuId, now: Date.now() },
    );
  }
}

/** Units from before prices were recorded per receipt take those of their SKU. */
function keepOlderPrices(productSkuId: string): void {
  execute(
    `UPDATE product_items
     SET purchase_price_snapshot = COALESCE(purchase_price_snapshot, sku.purchase_price),
         selling_price_snapshot = COALESCE(selling_price_snapshot, sku.selling_price)
     FROM product_skus sku
     WHERE sku.id = product_items.product_sku_id AND sku.id = ?
       AND (purchase_price_snapshot IS NULL OR selling_price_snapshot IS NULL)`,
    [productSkuId],
  );
}
