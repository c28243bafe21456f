import type { Product, ProductSku } from '#common/catalogue/product';
import { evenShare, type VariantValues } from '../../draft/variant-values';
import { activeSkus } from './name-combinations';
import type { ReviewRow } from './review-row';
import { withVariantTotals } from './row-edits';
import { rowHintCombinations, variantValues } from './row-variants';

/** Maps a row as far as its hints allow: to all of their SKUs, or else to the product alone. */
export function applyProductToRow(row: ReviewRow, product: Product): ReviewRow {
  const wanted =
    product.productType === 'SIMPLE'
      ? [activeSkus(product)[0]]
      : rowHintCombinations(row, product).map(({ sku }) => sku);
  const skus = [...new Set(wanted)].filter((sku) => sku !== undefined);
  if (product.isActive && skus.length > 0 && skus.length === wanted.length) {
    return applyProductVariantToRow(row, product, skus);
  }
  const { selectedVariantSkuIds, valuesBySku, ...unselected } = row;
  return { ...unselected, productId: product.id, productName: product.productName, productSkuId: null };
}

/** Splits the row's quantity over the SKUs. One that the row had before keeps its prices. */
export function applyProductVariantToRow(row: ReviewRow, product: Product, skus: readonly ProductSku[]): ReviewRow {
  const { quantity } = row;
  const entries = skus.map((sku, position): [string, VariantValues] => [
    sku.id,
    { ...variantValues(row, sku, skus.length, position), quantity: evenShare(quantity, skus.length, position) },
  ]);
  return {
    ...withVariantTotals(row, new Map(entries)),
    // A fraction read from the bill stays, for the mapping check to refuse.
    quantity,
    productId: product.id,
    productName: product.productName,
    productSkuId: skus[0]?.id ?? null,
    mrp: row.mrp > 0 ? row.mrp : (skus[0]?.mrp ?? 0),
  };
}
