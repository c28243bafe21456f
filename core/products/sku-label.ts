import type { Product, SkuInput } from '#common/catalogue/product';
import { trimmedText } from '#common/plain-values';
import { MasterRepository } from '#core/masters/master-repository';

export function createSkuLabel(product: Product, input: SkuInput): string {
  return trimmedText(input.skuLabel) || [product.productName, ...variantNames(input)].join(' - ');
}

/** The model, colour and size that the input has. It fails for a colour or size that is not a live master. */
export function variantNames(input: SkuInput): string[] {
  return [
    trimmedText(input.modelName),
    input.colorId ? getMasterName(input.colorId, 'COLOR') : '',
    input.sizeId ? getMasterName(input.sizeId, 'SIZE') : '',
  ].filter(Boolean);
}

function getMasterName(id: string, masterType: 'COLOR' | 'SIZE'): string {
  const master = MasterRepository.getInstance().findById(id);
  if (master?.masterType !== masterType) {
    throw new Error(`Master record not found: ${id}`);
  }
  return master.name;
}
