/*
 * Groups stock batches by product and then by variant, and counts the distinct item ids in their
 * lists. The same counting serves both levels, so a product's figures come from its batches and
 * not from adding up its variants.
 */
import type { StockBatch } from '#common/inventory/stock-records';

type ItemList = 'productItemIds' | 'availableProductItemIds' | 'unprintedBulkMoveProductItemIds';
type Naming = 'modelName' | 'colorName' | 'sizeName' | 'skuLabel';
/**
 * Only these fields are read, so a caller can pass less than a whole `StockBatch`.
 */
type CountedBatch = Pick<StockBatch, 'productId' | 'productSkuId' | Naming | ItemList>;

export interface VariantItemSummary {
  productSkuId: string;
  label: string;
  received: number;
  available: number;
}

export interface ProductItemSummary {
  productId: string;
  physicalItems: number;
  available: number;
  /** Available items whose first label has not printed yet. */
  pendingLabels: number;
  variants: VariantItemSummary[];
}

/** Counts the physical items of each product and variant, by product id. */
export function summarizeProductItems(batches: readonly CountedBatch[]): Map<string, ProductItemSummary> {
  const summaries = new Map<string, ProductItemSummary>();
  // Products and variants keep the order in which their first batch appears in the input. A
  // product without a batch gets no entry in the map.
  for (const [productId, ofProduct] of Map.groupBy(batches, (batch) => batch.productId)) {
    const variants = [...Map.groupBy(ofProduct, (batch) => batch.productSkuId)].map(([productSkuId, ofVariant]) => ({
      productSkuId,
      label: ofVariant[0] ? variantLabel(ofVariant[0]) : '',
      received: countItems(ofVariant, 'productItemIds'),
      available: countItems(ofVariant, 'availableProductItemIds'),
    }));
    summaries.set(productId, {
      productId,
      physicalItems: countItems(ofProduct, 'productItemIds'),
      available: countItems(ofProduct, 'availableProductItemIds'),
      pendingLabels: countItems(ofProduct, 'unprintedBulkMoveProductItemIds'),
      variants,
    });
  }
  return summaries;
}

/** "Slim / Navy / M", or the SKU's label when it has none of the three. */
export function variantLabel({ modelName, colorName, sizeName, skuLabel }: Pick<StockBatch, Naming>): string {
  // Empty parts are dropped before joining, so a variant with only a colour and a size reads "Navy
  // / M".
  return [modelName, colorName, sizeName].filter(Boolean).join(' / ') || skuLabel;
}

/**
 * The set counts an id once even if several batches list it: [a, b] and [b, c] give 3.
 */
function countItems(batches: readonly CountedBatch[], list: ItemList): number {
  return new Set(batches.flatMap((batch) => batch[list])).size;
}
