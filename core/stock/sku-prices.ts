import { marginBetween } from '#common/catalogue/two-way-pricing';
import { execute, queryOne } from '#core/database/connection';

interface Prices {
  productSkuId: string;
  purchasePrice: number;
  sellingPrice: number;
}

/** A SKU bears the prices at which it was last received: lists show them, and the next purchase proposes them. */
export function adoptPrices({ productSkuId, purchasePrice, sellingPrice }: Prices): void {
  const prices = { productSkuId, purchasePrice, sellingPrice };
  const isPricedSo = queryOne(
    `SELECT 1 FROM product_skus
     WHERE id = @productSkuId AND purchase_price = @purchasePrice AND selling_price = @sellingPrice`,
    prices,
  );
  if (isPricedSo) {
    return;
  }
  keepOlderPrices(productSkuId);
  const now = Date.now();
  const marginPercent = Math.max(0, marginBetween(purchasePrice, sellingPrice));
  execute(
    `UPDATE product_skus
     SET purchase_price = @purchasePrice, selling_price = @sellingPrice, margin_percent = @marginPercent,
         version = version + 1, updated_at = @now, sync_status = 'PENDING'
     WHERE id = @productSkuId`,
    { ...prices, marginPercent, now },
  );
  // A form that shows the older prices is told of the change, and does not write them back.
  execute(
    `UPDATE products SET version = version + 1, updated_at = ?, sync_status = 'PENDING'
     WHERE id = (SELECT product_id FROM product_skus WHERE id = ?)`,
    [now, productSkuId],
  );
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
