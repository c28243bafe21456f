import type { Product, ProductSku } from '#common/catalogue/product';
import { sum } from '#common/plain-values';
import { evenShare, quantityOf, type ValueField, type VariantValues } from '../../draft/variant-values';
import {
  activeSkus,
  combinationCount,
  combinationsOf,
  hasNames,
  MAPPING_COMBINATION_LIMIT,
  matchingMappingSku,
  type NameCombination,
} from './name-combinations';
import { pricesAt, type ReviewRow } from './review-row';

/** One variant of a row with its values. It lacks a SKU while it is only a hint that the product cannot serve. */
export interface Leaf extends NameCombination, VariantValues {
  sku: ProductSku | undefined;
}

/** Each with its active SKU, where the product has one. */
export function rowHintCombinations(row: ReviewRow, product: Product | undefined) {
  if (!hasNames(row.hints) || combinationCount(row.hints) > MAPPING_COMBINATION_LIMIT) {
    return [];
  }
  return combinationsOf(row.hints).map((names) => {
    const sku = product?.productType === 'VARIANT' ? matchingMappingSku(product, names) : undefined;
    return { ...names, sku: sku?.isActive ? sku : undefined };
  });
}

export function selectedRowSkus(row: ReviewRow, product: Product | undefined): ProductSku[] {
  if (!row.selectedVariantSkuIds && product?.productType === 'VARIANT' && hasNames(row.hints)) {
    return rowHintCombinations(row, product).flatMap(({ sku }) => sku ?? []);
  }
  const skusById = new Map<string | null, ProductSku>(activeSkus(product).map((sku) => [sku.id, sku]));
  return (row.selectedVariantSkuIds ?? [row.productSkuId]).flatMap((id) => skusById.get(id) ?? []);
}

/** The values of the variant at a position among `count`: its own once it has some, else its share of the row's. */
export function variantValues(
  row: ReviewRow,
  sku: ProductSku | undefined,
  count: number,
  position: number,
): VariantValues {
  const { purchasePrice, marginPercent, sellingPrice, priceSource } = row;
  const isOwn = row.hasTypedPrice || sku?.sellingPrice === sellingPrice;
  const prices =
    sku && !isOwn ? pricesAt(purchasePrice, sku) : { purchasePrice, marginPercent, sellingPrice, priceSource };
  return (sku && row.valuesBySku?.get(sku.id)) ?? { ...prices, quantity: evenShare(row.quantity, count, position) };
}

/** The variants under a row in the table. A simple product has none. */
export function structureLeaves(row: ReviewRow, product: Product | undefined): Leaf[] {
  if (product?.productType === 'SIMPLE') {
    return [];
  }
  const variants =
    row.selectedVariantSkuIds || !hasNames(row.hints)
      ? selectedRowSkus(row, product).map(withNames)
      : rowHintCombinations(row, product);
  return variants.map((variant, position) => ({
    ...variant,
    ...variantValues(row, variant.sku, variants.length, position),
  }));
}

/** What a row hands over: its variants, or the one SKU of its simple product. */
export function rowLeaves(row: ReviewRow, product: Product): Leaf[] {
  if (product.productType === 'VARIANT') {
    return structureLeaves(row, product);
  }
  return activeSkus(product)
    .filter((sku) => sku.id === row.productSkuId)
    .map((sku) => ({ ...withNames(sku), ...variantValues(row, sku, 1, 0), quantity: row.quantity }));
}

/** The quantities added up, and the prices averaged by quantity, or plainly when there is none. */
export function totalsOf(values: readonly VariantValues[]): VariantValues {
  const quantity = quantityOf(values);
  const weightOf = (value: VariantValues) => (quantity > 0 ? value.quantity : 1);
  const meanOf = (field: ValueField) => sum(values, (value) => value[field] * weightOf(value)) / sum(values, weightOf);
  return {
    quantity,
    purchasePrice: meanOf('purchasePrice'),
    marginPercent: meanOf('marginPercent'),
    sellingPrice: meanOf('sellingPrice'),
  };
}

function withNames(sku: ProductSku) {
  return { modelName: sku.modelName, colorName: sku.colorName, sizeName: sku.sizeName, sku };
}
