import type { SimpleSkuPricing, SkuInput, SkuPricing } from '#common/catalogue/product';
import { variantKey } from '#common/catalogue/variant-key';
import { isRecord } from '#common/plain-values';
import { roundedAmount } from '#core/repositories/field-rules';

/** The prices of an input, with 0 for those that it leaves out. */
export function pricingOf(input: SkuInput): SkuPricing {
  return {
    purchasePrice: input.purchasePrice ?? 0,
    sellingPrice: input.sellingPrice ?? 0,
    marginPercent: input.marginPercent ?? 0,
    mrp: input.mrp ?? 0,
    gstRate: input.gstRate ?? 0,
  };
}

export function pricingColumns(pricing: SkuPricing) {
  return {
    purchase_price: roundedAmount(pricing.purchasePrice, 'Purchase price'),
    selling_price: roundedAmount(pricing.sellingPrice, 'Selling price'),
    margin_percent: roundedAmount(pricing.marginPercent, 'Margin percentage'),
    mrp: roundedAmount(pricing.mrp, 'MRP'),
    gst_rate: roundedAmount(pricing.gstRate, 'GST rate'),
  };
}

export function validateSkuInput(input: SkuInput): void {
  validatePricing(pricingOf(input), 'SKU pricing cannot be negative.');
}

export function validateSimpleSku(pricing: SimpleSkuPricing): void {
  validatePricing(pricing, 'Product pricing cannot be negative.');
}

export function assertHasSkus(inputs: SkuInput[]): void {
  if (!Array.isArray(inputs) || inputs.length === 0 || !inputs.every(isRecord)) {
    throw new Error('At least one SKU is required.');
  }
}

export function assertNoDuplicateVariants(inputs: SkuInput[]): void {
  if (new Set(inputs.map(variantKey)).size < inputs.length) {
    throw new Error('Duplicate model, color and size combination found.');
  }
}

function validatePricing(pricing: SkuPricing, negativeMessage: string): void {
  const amounts = [pricing.purchasePrice, pricing.sellingPrice, pricing.marginPercent, pricing.mrp, pricing.gstRate];
  if (amounts.some((amount) => amount < 0)) {
    throw new Error(negativeMessage);
  }
  // Converting them refuses, by name, the first one that is not a number.
  pricingColumns(pricing);
}
