import type { StocktakeItem } from '#common/inventory/stocktake';
import { compareText } from '#common/plain-values';
import { shortSkuLabel } from '../short-sku-label';

interface VariantCount {
  productSkuId: string;
  productName: string;
  label: string;
  shortLabel: string;
  expected: number;
  scanned: number;
}

/** Sorts the items of a count into its lists in one pass: every scan answers all of them, up to the whole shop. */
export function tallyStocktake(items: readonly StocktakeItem[]) {
  const scanned: StocktakeItem[] = [];
  const missing: StocktakeItem[] = [];
  const unexpected: StocktakeItem[] = [];
  const variants = new Map<string, VariantCount>();
  for (const item of items) {
    if (item.scanned) {
      scanned.push(item);
    }
    if (item.expected) {
      const variant = variants.get(item.productSkuId) ?? emptyCount(item);
      variant.expected++;
      variant.scanned += Number(item.scanned);
      variants.set(item.productSkuId, variant);
    }
    if (item.expected !== item.scanned) {
      (item.expected ? missing : unexpected).push(item);
    }
  }
  return {
    scanned,
    missing,
    unexpected,
    variants: [...variants.values()].sort((left, right) => compareText(left.label, right.label)),
  };
}

function emptyCount({ productSkuId, productName, variant }: StocktakeItem): VariantCount {
  return {
    productSkuId,
    productName,
    label: variant,
    shortLabel: shortSkuLabel({ skuLabel: variant, productName }),
    expected: 0,
    scanned: 0,
  };
}
