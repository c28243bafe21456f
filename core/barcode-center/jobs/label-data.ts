import { resolveStockPrice } from '#common/inventory/stock-price';
import type { LabelJobRow } from '#common/labels/job-records';
import type { LabelData } from '#common/labels/label-data';
import { optionalText } from '#common/plain-values';
import { queryOne } from '#core/database/connection';
import { sourceLabel } from '#core/inventory/source-label';
import { ShopProfileRepository } from '#core/settings/shop-profile-repository';
import { labelledItemOf } from './job-rows.ts';

interface LabelFacts {
  barcode: string;
  productName: string | null;
  color: string | null;
  size: string | null;
  snapshotPrice: number | null;
  skuPrice: number | null;
  mrp: number | null;
  sku: string | null;
  brand: string | null;
  category: string | null;
  sourceType: string | null;
  purchaseNumber: string | null;
}

/** An Additional System gives the Main / Host's profile, as it has none of its own. */
export function shopName(shop = ShopProfileRepository.getInstance().getActiveProfile()): string {
  return optionalText(shop?.shopName) ?? 'ORMIDA';
}

export function labelData(job: LabelJobRow, shop: string): LabelData {
  // The units that share a barcode may differ in price, so that and the batch do not come from the holder of its row.
  const facts = queryOne<LabelFacts>(
    `SELECT barcode.barcode,
            product.product_name AS productName,
            NULLIF(color.name, '') AS color,
            NULLIF(size.name, '') AS size,
            priced.selling_price_snapshot AS snapshotPrice,
            sku.selling_price AS skuPrice,
            sku.mrp,
            sku.sku_code AS sku,
            brand.name AS brand,
            category.name AS category,
            priced.source_type AS sourceType,
            purchase.purchase_number AS purchaseNumber
     FROM barcodes barcode
     LEFT JOIN product_items item ON item.id = barcode.product_item_id
     LEFT JOIN product_items priced ON priced.id = @pricedItemId
     LEFT JOIN products product ON product.id = item.product_id
     LEFT JOIN product_skus sku ON sku.id = item.product_sku_id
     LEFT JOIN masters color ON color.id = sku.color_id
     LEFT JOIN masters size ON size.id = sku.size_id
     LEFT JOIN masters brand ON brand.id = product.brand_id
     LEFT JOIN masters category ON category.id = product.category_id
     LEFT JOIN purchases purchase ON priced.source_type = 'PURCHASE' AND purchase.id = priced.source_id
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
    variant: [facts.color, facts.size].filter(Boolean).join(' / '),
    sellingPrice: resolveStockPrice(facts.snapshotPrice, facts.skuPrice),
    // A product without an MRP has 0 there, and its selling price takes the place.
    mrp: facts.mrp || undefined,
    sku: facts.sku ?? undefined,
    brand: facts.brand ?? undefined,
    category: facts.category ?? undefined,
    batch: facts.sourceType ? sourceLabel(facts.sourceType, facts.purchaseNumber) : undefined,
    barcode: job.barcode_override ?? facts.barcode,
  };
}
