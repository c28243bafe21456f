import { resolveStockPrice } from '#common/inventory/stock-price';
import type { AvailableItem, LookupCandidate, SkuTax } from '#common/sales/lookup-candidate';
import { queryAll, queryValue } from '#core/database/connection';
import { availableItemsBySku } from './available-items.ts';

type MasterNames = Pick<LookupCandidate, 'categoryName' | 'brandName' | 'colorName' | 'sizeName'>;
type Pricing = Pick<LookupCandidate, 'sellingPrice' | 'taxRate' | 'taxMode'>;

interface SkuRow extends MasterNames, Pricing {
  productId: string;
  skuId: string;
  productName: string;
  skuCode: string | null;
  skuLabel: string | null;
  modelName: string | null;
  barcodeMode: string;
  isReturnable: number;
  isProductActive: number;
  isSkuActive: number;
}

/** The SKUs as the till offers them, active or not, in the order given. Those of deleted products are left out. */
export function candidatesOf(skuIds: string[], { byName = false } = {}): LookupCandidate[] {
  const nameOf = (masterId: string): string => `(SELECT name FROM masters WHERE id = ${masterId} AND is_deleted = 0)`;
  const rows = queryAll<SkuRow>(
    `SELECT product.id AS productId, sku.id AS skuId, product.product_name AS productName,
            sku.sku_code AS skuCode, sku.sku_label AS skuLabel, sku.model_name AS modelName,
            ${nameOf('product.category_id')} AS categoryName,
            ${nameOf('product.brand_id')} AS brandName,
            ${nameOf('sku.color_id')} AS colorName,
            ${nameOf('sku.size_id')} AS sizeName,
            sku.selling_price AS sellingPrice, sku.gst_rate AS taxRate, product.gst_mode AS taxMode,
            product.barcode_mode AS barcodeMode, product.is_returnable AS isReturnable,
            product.is_active AS isProductActive, sku.is_active AS isSkuActive
     FROM json_each(?) wanted
     CROSS JOIN product_skus sku ON sku.id = wanted.value
     CROSS JOIN products product ON product.id = sku.product_id
     WHERE product.is_deleted = 0
     ORDER BY wanted.key`,
    [JSON.stringify(skuIds)],
  );
  const availableItems = availableItemsBySku(skuIds, { byName });
  return rows.map((row) => toCandidate(row, availableItems.get(row.skuId) ?? []));
}

export function getCandidate(skuId: string): LookupCandidate | undefined {
  return candidatesOf([skuId])[0];
}

export function taxesOf(skuIds: string[]): SkuTax[] {
  return queryAll<SkuTax>(
    `SELECT sku.id AS skuId, sku.gst_rate AS taxRate, product.gst_mode AS taxMode
     FROM product_skus sku
     CROSS JOIN products product ON product.id = sku.product_id
     WHERE sku.id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(skuIds)],
  );
}

/** A unit sells at the price of its own batch. */
export function pricedAtItem(candidate: LookupCandidate, itemId: string): LookupCandidate {
  const snapshot = queryValue<number | null>('SELECT selling_price_snapshot FROM product_items WHERE id = ?', [itemId]);
  return { ...candidate, sellingPrice: resolveStockPrice(snapshot, candidate.sellingPrice) };
}

function toCandidate(sku: SkuRow, availableItems: AvailableItem[]): LookupCandidate {
  const { skuLabel, modelName, barcodeMode, ...row } = sku;
  const variant = [modelName, row.colorName, row.sizeName].filter(Boolean).join(' / ');
  return {
    ...row,
    variantLabel: variant || (skuLabel ?? 'Default'),
    sellingPrice: resolveStockPrice(null, row.sellingPrice),
    isReturnable: Boolean(row.isReturnable),
    isSellable: Boolean(row.isProductActive && row.isSkuActive),
    isProductActive: Boolean(row.isProductActive),
    isSkuActive: Boolean(row.isSkuActive),
    barcodeOwnership: barcodeMode === 'PER_SKU' ? 'PER_SKU' : 'PER_ITEM',
    availableQuantity: availableItems.length,
    availableItems,
  };
}
