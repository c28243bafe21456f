import type { SkuInput } from './product.ts';

/** Two variants of a product are the same one exactly when their keys are equal. */
export function variantKey(variant: Pick<SkuInput, 'modelName' | 'colorId' | 'sizeId'>): string {
  const model = (variant.modelName ?? '').trim().toLowerCase();
  return JSON.stringify([model, variant.colorId ?? '', variant.sizeId ?? '']);
}
