import { resolveStockPrice } from '#common/inventory/stock-price';
import type { LabelJobRow } from '#common/labels/job-records';
import type { LabelData } from '#common/labels/label-data';
import { optionalText } from '#common/plain-values';
import { queryOne } from '#core/database/connection';
import { ShopProfileRepository } from '#core/settings/shop-profile-repository';
import { labelledItemOf } from './job-rows.ts';

interface LabelFacts {
  barcode: string;
  productName: string | null;
  color: string | null;
  size: string | null;
  snapshotPrice: number | null;
  skuPrice: number | null;
}

export function shopName(): string {
  return optionalText(ShopProfileRepository.getInstance().getActiveProfile()?.shopName) ?? 'ORMIDA';
}

export function labelData(job: LabelJobRow, shop: string): LabelData {
  // The units that share a barcode may differ in price, so that does not come from the holder of its row.
  const facts = queryOne<LabelFacts>(
    `SELECT barcode.barcode,
            product.product_name AS productName,
            NULLIF(color.name, '') AS color,
            NULLIF(size.name, '') AS size,
            priced.selling_price_snapshot AS snapshotPrice,
            sku.selling_price AS skuPrice
     FROM barcodes barcode
     LEFT JOIN product_items item ON item.id = barcode.product_item_id
     LEFT JOIN product_items priced ON priced.id = @pricedItemId
     LEFT JOIN products product ON product.id = item.product_id
     LEFT JOIN product_skus sku ON sku.id = item.product_sku_id
     LEFT JOIN masters color ON color.id = sku.color_id
     LEFT JOIN masters size ON size.id = sku.size_id
     WHERE barcode.id = @barcodeId`,
    { barcodeId: job.barcode_id, pricedItemId: labelledItemOf(job) },
  );
  if (!facts) {
    throw new Error('Barcode label data was not found.');
  }
  return {
    shopName: shop,
    productName: facts.productName ?? 'Product',
    color: facts.color,
    size: facts.size,
    sellingPrice: resolveStockPrice(facts.snapshotPrice, facts.skuPrice),
    barcode: job.barcode_override ?? facts.barcode,
  };
}
