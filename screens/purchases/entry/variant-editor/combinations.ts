import type { Product, ProductChanges, ProductSku, SkuInput } from '#common/catalogue/product';
import { variantCombinations, variantLike } from '#common/catalogue/variant-combinations';
import { type DraftLine, type DraftVariant, toPurchaseVariant } from '../../draft/purchase-draft';

const DIMENSIONS = ['modelName', 'colorId', 'sizeId'] as const;

type Combination = Pick<ProductSku, (typeof DIMENSIONS)[number]>;

/** Each in the order chosen. A null color is "General"; a null size comes from a SKU without one. */
export interface ChosenValues {
  selectedModelNames: readonly string[];
  selectedColorIds: readonly (string | null)[];
  selectedSizeIds: readonly (string | null)[];
}

/** Unlike the core's own key, this one tells model names apart by letter case. */
export function combinationKey(combination: Combination): string {
  return JSON.stringify(DIMENSIONS.map((dimension) => combination[dimension] ?? ''));
}

export function chosenValuesOf(skus: readonly ProductSku[]): ChosenValues {
  return {
    selectedModelNames: modelNamesOf(skus),
    selectedColorIds: [...new Set(skus.map((sku) => sku.colorId))],
    selectedSizeIds: [...new Set(skus.map((sku) => sku.sizeId))],
  };
}

export function modelNamesOf(skus: readonly ProductSku[]): string[] {
  return [...new Set(skus.flatMap((sku) => (sku.modelName?.trim() ? [sku.modelName] : [])))];
}

function combinationsOf(chosen: ChosenValues): Combination[] {
  return variantCombinations(chosen.selectedModelNames, chosen.selectedColorIds, chosen.selectedSizeIds).map(
    ({ model, color, size }) => ({ modelName: model, colorId: color, sizeId: size }),
  );
}

/**
 * What the product needs in order to have every chosen combination; null when it has them all.
 *
 * Choosing "Red" and then "S" passes through a red variant without a size. Such a half-chosen SKU is taken back, but
 * only when this editor added it: `earlierKeys` are the combinations that the product had when the editor opened.
 */
export function changesFor(
  product: Product,
  chosen: ChosenValues,
  earlierKeys: ReadonlySet<string>,
): ProductChanges | null {
  const wanted = combinationsOf(chosen);
  const heldKeys = new Set(product.skus.map(combinationKey));
  const missing = wanted.filter((combination) => !heldKeys.has(combinationKey(combination)));
  const filled = DIMENSIONS.filter((dimension) => wanted.every((combination) => combination[dimension]));
  const kept = product.skus.filter(
    (sku) => earlierKeys.has(combinationKey(sku)) || filled.every((dimension) => sku[dimension]),
  );
  const flags = {
    hasModelVariants: product.hasModelVariants || chosen.selectedModelNames.length > 0,
    hasColorVariants: product.hasColorVariants || chosen.selectedColorIds.some(Boolean),
    hasSizeVariants: product.hasSizeVariants || chosen.selectedSizeIds.some(Boolean),
  };
  const isUnchanged =
    missing.length === 0 &&
    kept.length === product.skus.length &&
    flags.hasModelVariants === product.hasModelVariants &&
    flags.hasColorVariants === product.hasColorVariants &&
    flags.hasSizeVariants === product.hasSizeVariants;
  if (isUnchanged) {
    return null;
  }
  const added = missing.map((combination) => ({
    ...combination,
    ...pricesOf(product, variantLike(product.skus, combination)),
    isActive: true,
  }));
  return { productType: 'VARIANT', ...flags, skus: [...kept.map((sku) => skuInputOf(product, sku)), ...added] };
}

/** One row for each chosen combination, in the product's order. A row that the line has keeps what was typed. */
export function rowsFor(product: Product, chosen: ChosenValues, line: DraftLine): DraftVariant[] {
  const wantedKeys = new Set(combinationsOf(chosen).map(combinationKey));
  const rowsByKey = new Map(line.variants.map((variant) => [combinationKey(variant), variant]));
  const { supplierLineNumber } = line;
  return product.skus
    .filter((sku) => wantedKeys.has(combinationKey(sku)))
    .map((sku) => {
      const row = rowsByKey.get(combinationKey(sku));
      return row ? { ...pointedAt(sku, row), supplierLineNumber } : toPurchaseVariant(sku, supplierLineNumber);
    });
}

export function withCurrentSkus(product: Product, variants: readonly DraftVariant[]): DraftVariant[] {
  const skusByKey = new Map(product.skus.map((sku) => [combinationKey(sku), sku]));
  return variants.map((variant) => {
    const sku = skusByKey.get(combinationKey(variant));
    return sku ? pointedAt(sku, variant) : variant;
  });
}

function pointedAt(sku: ProductSku, variant: DraftVariant): DraftVariant {
  return { ...variant, productSkuId: sku.id, skuCode: sku.skuCode, skuLabel: sku.skuLabel };
}

function pricesOf(product: Product, sku: ProductSku | undefined): SkuInput {
  const { purchasePrice = 0, sellingPrice = 0, marginPercent = 0, mrp = 0, gstRate = product.gstRate } = sku ?? {};
  return { purchasePrice, sellingPrice, marginPercent, mrp, gstRate };
}

function skuInputOf(product: Product, sku: ProductSku): SkuInput {
  const { skuLabel, modelName, colorId, sizeId, displayOrder, isActive } = sku;
  return { skuLabel, modelName, colorId, sizeId, ...pricesOf(product, sku), displayOrder, isActive };
}
