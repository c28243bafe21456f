import type { StockBatch } from '#common/inventory/stock-records';
import { compareText } from '#common/plain-values';
import { variantLabel } from '#screens/shared/stock/product-item-summary';
import { shortSkuLabel } from '../short-sku-label';

interface RelatedVariant {
  productSkuId: string;
  label: string;
  available: number;
}

/** The variants among one product's batches, each with what is available from all of its sources. */
export function relatedVariants(productBatches: readonly StockBatch[]): RelatedVariant[] {
  const variants = new Map<string, RelatedVariant>();
  for (const batch of productBatches) {
    const { productSkuId, availableQuantity } = batch;
    const label = variantLabel({ ...batch, skuLabel: shortSkuLabel(batch) });
    const variant = variants.get(productSkuId) ?? { productSkuId, label, available: 0 };
    variant.available += availableQuantity;
    variants.set(productSkuId, variant);
  }
  return [...variants.values()].sort((left, right) => compareText(left.label, right.label));
}

/** The batch to show for another variant: the one of the same source, else one that has stock. */
export function nearestBatch(candidates: readonly StockBatch[], from: StockBatch): StockBatch | undefined {
  return (
    candidates.find(({ sourceType, sourceId }) => sourceType === from.sourceType && sourceId === from.sourceId) ??
    candidates.find(({ availableQuantity }) => availableQuantity > 0) ??
    candidates[0]
  );
}
