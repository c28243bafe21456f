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

function orMissing<Value>(values: readonly Value[]): readonly (Value | null)[] {
  return values.length > 0 ? values : [null];
}
