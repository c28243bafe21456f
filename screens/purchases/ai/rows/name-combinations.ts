/*
 * Turns lists of model, color and size names into the variants they can form, and finds the SKU
 * that fits one. Names are first gathered per field without repeats, then counted, and only then
 * multiplied out, so that a caller can refuse too large a product beforehand.
 */
import type { Product, ProductSku } from '#common/catalogue/product';
import { variantCombinations } from '#common/catalogue/variant-combinations';
import { sameName, uniqueNames } from '#screens/shared/format/names';

/**
 * rowHintCombinations returns nothing at all above this number, not the first 250; exactly 250
 * still pass.
 */
export const MAPPING_COMBINATION_LIMIT = 250;

export const NAME_FIELDS = ['modelName', 'colorName', 'sizeName'] as const;

export type NameField = (typeof NAME_FIELDS)[number];

/** One variant, as a bill or a SKU names it. */
export type NameCombination = Record<NameField, string | null>;

export type VariantNames = Record<NameField, readonly string[]>;

export function namesBy(namesOf: (field: NameField) => readonly (string | null)[]): VariantNames {
  return {
    modelName: uniqueNames(namesOf('modelName')),
    colorName: uniqueNames(namesOf('colorName')),
    sizeName: uniqueNames(namesOf('sizeName')),
  };
}

export const NO_NAMES = namesBy(() => []);

export function namesIn(combinations: readonly NameCombination[]): VariantNames {
  return namesBy((field) => combinations.map((combination) => combination[field]));
}

export function hasNames(names: VariantNames): boolean {
  return NAME_FIELDS.some((field) => names[field].length > 0);
}

export function combinationCount(names: VariantNames): number {
  // A field without names counts as 1, so 2 models, no color and 3 sizes make 6. Without any name
  // the result is 0, although combinationsOf then still gives one combination.
  return hasNames(names) ? NAME_FIELDS.reduce((count, field) => count * Math.max(1, names[field].length), 1) : 0;
}

/** Without any name, the one combination of a simple product. */
export function combinationsOf(names: VariantNames): NameCombination[] {
  return variantCombinations(names.modelName, names.colorName, names.sizeName).map(({ model, color, size }) => ({
    modelName: model,
    colorName: color,
    sizeName: size,
  }));
}

/** "Slim / Red / M"; empty for a combination without names. */
export function labelOf(combination: NameCombination): string {
  return NAME_FIELDS.map((field) => combination[field])
    .filter(Boolean)
    .join(' / ');
}

export function activeSkus(product: Product | undefined): ProductSku[] {
  return product?.skus.filter((sku) => sku.isActive) ?? [];
}

/** Of a variant product, the SKU may be an inactive one. */
export function matchingMappingSku(product: Product, combination: NameCombination): ProductSku | undefined {
  // A simple product ignores the names and takes its first active SKU. Otherwise all three names
  // must agree, and the caller has to check isActive itself.
  return product.productType === 'SIMPLE'
    ? activeSkus(product)[0]
    : product.skus.find((sku) => NAME_FIELDS.every((field) => sameName(sku[field], combination[field])));
}
