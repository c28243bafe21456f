import type { Product, ProductSku, SkuInput } from '#common/catalogue/product';
import { trimmedText } from '#common/plain-values';
import { queryValue, transaction, updateRow } from '#core/database/connection';
import { flag } from '#core/repositories/field-rules';
import { validateSkuInput } from './sku-checks.ts';
import { variantNames } from './sku-label.ts';
import { readSkus } from './sku-reads.ts';
import { addSku, type WriteStamp } from './sku-writes.ts';

/** Adds one variant to a product, or answers the SKU that already has its combination, active or not. */
export function addVariant(product: Product, input: SkuInput, stamp: WriteStamp): ProductSku {
  if (product.productType !== 'VARIANT') {
    throw new Error('Variant rows can only be added to a variant product.');
  }
  validateSkuInput(input);
  if (variantNames(product, input).length === 0) {
    throw new Error('Select at least one variant value.');
  }

  const existingId = findVariantId(product.id, input);
  if (existingId) {
    return requireSku(product.id, existingId, 'The matching variant already exists.');
  }
  return transaction(() => {
    const variant = { ...input, mrp: input.mrp ?? input.sellingPrice, isActive: true };
    const id = addSku(product, variant, nextDisplayOrder(product.id), stamp);
    markProductChanged(product, input, stamp.now);
    return requireSku(product.id, id, 'Unable to create the new variant.');
  });
}

function findVariantId(productId: string, input: SkuInput): string | undefined {
  return queryValue<string>(
    `SELECT id
       FROM product_skus
      WHERE product_id = ?
        AND is_deleted = 0
        AND TRIM(COALESCE(model_name, '')) = ? COLLATE NOCASE
        AND COALESCE(color_id, '') = ?
        AND COALESCE(size_id, '') = ?`,
    [productId, trimmedText(input.modelName), input.colorId ?? '', input.sizeId ?? ''],
  );
}

function nextDisplayOrder(productId: string): number {
  return (
    queryValue<number | null>('SELECT MAX(display_order) + 1 FROM product_skus WHERE product_id = ?', [productId]) ?? 0
  );
}

function markProductChanged(product: Product, variant: SkuInput, now: number): void {
  updateRow('products', product.id, {
    has_model_variants: flag(product.hasModelVariants || trimmedText(variant.modelName)),
    has_color_variants: flag(product.hasColorVariants || variant.colorId),
    has_size_variants: flag(product.hasSizeVariants || variant.sizeId),
    updated_at: now,
    version: product.version + 1,
    sync_status: 'PENDING',
  });
}

function requireSku(productId: string, skuId: string, missingMessage: string): ProductSku {
  const sku = readSkus([productId]).find(({ id }) => id === skuId);
  if (!sku) {
    throw new Error(missingMessage);
  }
  return sku;
}
