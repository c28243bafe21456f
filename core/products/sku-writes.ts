import type { Product, ProductSku, SimpleSkuPricing, SkuInput } from '#common/catalogue/product';
import { variantKey } from '#common/catalogue/variant-key';
import { optionalText } from '#common/plain-values';
import { insertRow, updateRow } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';
import { newEnvelopeRow } from '#core/repositories/envelope-row';
import { flag } from '#core/repositories/field-rules';
import { newHexId } from '#core/repositories/row-id';
import { allocateBarcode } from '#core/stock/barcode-allocator';
import { readStockLevel } from '#core/stock/stock-ledger';
import { assertHasSkus, assertNoDuplicateVariants, pricingColumns, pricingOf, validateSkuInput } from './sku-checks.ts';
import { createSkuLabel } from './sku-label.ts';
import { readRemovedSkus } from './sku-reads.ts';

/** Who writes and when: one stamp serves all the SKUs of a save. */
export interface WriteStamp {
  userId: string | null;
  now: number;
}

export function createSkus(product: Product, inputs: SkuInput[], stamp: WriteStamp): void {
  for (const [position, input] of inputs.entries()) {
    insertSku(product, input, position, stamp);
  }
}

/**
 * Makes the product's SKUs agree with the list. A variant that is still listed keeps its id, code and barcode,
 * because stock, printed labels and purchase drafts all point at them.
 */
export function synchronizeSkus(product: Product, inputs: SkuInput[], stamp: WriteStamp): void {
  assertHasSkus(inputs);
  assertNoDuplicateVariants(inputs);
  inputs.forEach(validateSkuInput);

  const skuByKey = new Map(product.skus.map((sku) => [variantKey(sku), sku]));
  const kept = new Set(inputs.map((input) => skuByKey.get(variantKey(input))));
  for (const sku of product.skus.filter((candidate) => !kept.has(candidate))) {
    removeSku(sku, stamp);
  }
  for (const [position, input] of inputs.entries()) {
    const sku = skuByKey.get(variantKey(input));
    if (sku) {
      keepSku(product, sku, input, position, stamp);
    } else {
      addSku(product, input, position, stamp);
    }
  }
}

export function updateSimpleSku(product: Product, pricing: SimpleSkuPricing, stamp: WriteStamp): void {
  const [sku] = product.skus;
  if (!sku) {
    throw new Error('The default SKU for this product was not found.');
  }
  const changes = {
    ...pricingColumns(pricing),
    barcode_value: sharedBarcode(product, sku),
    is_active: flag(pricing.isActive !== false),
  };
  changeSku(sku, changes, stamp);
}

/**
 * Answers the SKU's id. `position` is its display order unless the input names one. A variant that was removed comes
 * back as the SKU that it was, with its barcode and any unit that has been returned to it since.
 */
export function addSku(product: Product, input: SkuInput, position: number, stamp: WriteStamp): string {
  const removed = readRemovedSkus(product.id).filter((sku) => variantKey(sku) === variantKey(input));
  const sku = removed.find(({ id }) => readStockLevel(id).quantityOnHand > 0) ?? removed.at(-1);
  if (!sku) {
    return insertSku(product, input, position, stamp);
  }
  keepSku(product, sku, input, position, stamp);
  return sku.id;
}

function keepSku(product: Product, sku: ProductSku, input: SkuInput, position: number, stamp: WriteStamp): void {
  const live = { is_deleted: 0, deleted_at: null, deleted_by: null, barcode_value: sharedBarcode(product, sku) };
  changeSku(sku, { ...editableColumns(product, input, position), ...live }, stamp);
}

function insertSku(product: Product, input: SkuInput, position: number, { userId, now }: WriteStamp): string {
  const id = newHexId();
  insertRow('product_skus', {
    ...newEnvelopeRow(userId),
    id,
    product_id: product.id,
    sku_code: IdentityService.getInstance().generate('SKU').formattedValue,
    color_id: input.colorId || null,
    size_id: input.sizeId || null,
    barcode_value: sharedBarcode(product),
    ...editableColumns(product, input, position),
    created_at: now,
    updated_at: now,
  });
  return id;
}

function editableColumns(product: Product, input: SkuInput, position: number) {
  return {
    sku_label: createSkuLabel(product, input),
    model_name: optionalText(input.modelName),
    ...pricingColumns({ ...pricingOf(input), gstRate: input.gstRate ?? product.gstRate }),
    display_order: input.displayOrder ?? position,
    is_active: flag(input.isActive !== false),
  };
}

/** A barcode once given is never taken away: it is printed on the goods. */
function sharedBarcode(product: Product, sku?: ProductSku): string | null {
  return sku?.barcodeValue || (product.barcodeMode === 'PER_SKU' ? allocateBarcode() : null);
}

function removeSku(sku: ProductSku, stamp: WriteStamp): void {
  if (readStockLevel(sku.id).quantityOnHand > 0) {
    throw new Error(`Variant "${sku.skuLabel}" still has stock and cannot be removed.`);
  }
  changeSku(sku, { is_deleted: 1, deleted_at: stamp.now, deleted_by: stamp.userId }, stamp);
}

function changeSku(
  sku: ProductSku,
  changes: Record<string, string | number | null>,
  { userId, now }: WriteStamp,
): void {
  const envelope = { updated_at: now, updated_by: userId, version: sku.version + 1, sync_status: 'PENDING' };
  updateRow('product_skus', sku.id, { ...changes, ...envelope });
}
