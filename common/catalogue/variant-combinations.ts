import type { ProductSku } from './product.ts';

export interface VariantCombination<Color, Size> {
  model: string | null;
  color: Color | null;
  size: Size | null;
}

/** Every model in every color in every size, sizes innermost. A dimension without values counts as one missing value. */
export function variantCombinations<Color, Size>(
  models: readonly string[],
  colors: readonly Color[],
  sizes: readonly Size[],
): VariantCombination<Color, Size>[] {
  return orMissing(models).flatMap((model) =>
    orMissing(colors).flatMap((color) => orMissing(sizes).map((size) => ({ model, color, size }))),
  );
}

/**
 * The variant whose prices a new one takes. Every color of a size sells alike, while sizes and models often do not, and a
 * size that is new is mostly a larger one, so it follows the dearest.
 */
export function variantLike(
  skus: readonly ProductSku[],
  { modelName, sizeId }: Partial<Pick<ProductSku, 'modelName' | 'sizeId'>>,
): ProductSku | undefined {
  const likeness = (sku: ProductSku) => 2 * Number(sku.sizeId === sizeId) + Number(sku.modelName === modelName);
  return skus.toSorted((one, other) => likeness(one) - likeness(other) || one.sellingPrice - other.sellingPrice).at(-1);
}

function orMissing<Value>(values: readonly Value[]): readonly (Value | null)[] {
  return values.length > 0 ? values : [null];
}
