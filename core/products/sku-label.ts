import type { Product, SkuInput } from '#common/catalogue/product';
import { trimmedText } from '#common/plain-values';
import { MasterRepository } from '#core/masters/master-repository';

export function createSkuLabel(product: Product, input: SkuInput): string {
  return trimmedText(input.skuLabel) || [product.productName, ...variantNames(product, input)].join(' - ');
}

/** The model, colour and size that the input has. */
export function variantNames(product: Product, input: SkuInput): string[] {
  return [
    trimmedText(input.modelName),
    input.colorId ? getMasterName(product, input.colorId, 'COLOR') : '',
    input.sizeId ? getMasterName(product, input.sizeId, 'SIZE') : '',
  ].filter(Boolean);
}

/** A deleted master will do only for a product that uses it already. */
function getMasterName(product: Product, id: string, masterType: 'COLOR' | 'SIZE'): string {
  const isInUse = product.skus.some((sku) => sku.colorId === id || sku.sizeId === id);
  const master = MasterRepository.getInstance().findById(id, isInUse);
  if (master?.masterType !== masterType) {
    throw new Error(`Master record not found: ${id}`);
  }
  return master.name;
}
