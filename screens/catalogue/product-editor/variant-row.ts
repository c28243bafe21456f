/*
 * Makes and changes the rows that stand for a product's SKUs while it is edited, and turns them
 * into the input for a save. A row starts from default pricing or from a stored SKU, then takes
 * typed values through applyVariantValue, which marks what has become the row's own.
 * withDefaultPricing reads that mark to decide what may still follow the defaults. The functions
 * return rows and leave the given ones unaltered.
 */
import type { ProductSku, SkuInput, SkuPricing } from '#common/catalogue/product';
import { followingPricesWithMrp, type PriceSource, storedPriceSource } from '#common/catalogue/two-way-pricing';
import { variantKey } from '#common/catalogue/variant-key';
import { roundMoney } from '#common/money';
import { isOneOf } from '#common/plain-values';
import type { Dimensions } from '../shared/variant-choices';

const LINKED_PRICES = ['purchasePrice', 'marginPercent', 'sellingPrice'] as const;

export type RowPricing = SkuPricing & { priceSource: PriceSource };

/** One proposed SKU. */
export interface VariantRow extends RowPricing, Dimensions {
  key: string;
  /** Only a stored SKU has one. */
  skuCode?: string;
  openingQuantity: number;
  isActive: boolean;
  /** What was typed for the row itself. The rest follows the default pricing until the row is stored. */
  ownPricing?: 'PRICES' | 'MRP';
}

export type VariantColumn = keyof SkuPricing | 'openingQuantity';

export function newRow(dimensions: Dimensions, pricing: RowPricing): VariantRow {
  return { ...dimensions, ...pricing, key: variantKey(dimensions), openingQuantity: 0, isActive: true };
}

export function rowOfSku(sku: ProductSku, hasStock: boolean): VariantRow {
  // The SKU of a simple product is switched off with it, and as a variant only the product could be switched on again.
  const isActive = sku.isActive || variantKey(sku) === variantKey({});
  // VariantEditor passes true for the whole list as soon as one SKU has stock, so no row of that
  // product then gets a price source.
  const priceSource = hasStock ? null : storedPriceSource(sku);
  return { ...sku, key: variantKey(sku), priceSource, openingQuantity: 0, isActive };
}

export function withDefaultPricing(row: VariantRow, pricing: RowPricing): VariantRow {
  if (row.skuCode || row.ownPricing === 'PRICES') {
    return row;
  }
  // An MRP typed for the row is kept but never falls below the new selling price: a typed 100
  // becomes 120 when the default selling price is 120.
  const mrp = row.ownPricing === 'MRP' ? Math.max(row.mrp, pricing.sellingPrice) : pricing.mrp;
  // The rate is put back last because the spread pricing carries one too; rates change through
  // separate methods of VariantEditor.
  return { ...row, ...pricing, mrp, gstRate: row.gstRate };
}

export function applyVariantValue(row: VariantRow, column: VariantColumn, value: number): VariantRow {
  // An unchanged value must not mark the row as having its own pricing, or it would stop following
  // the defaults.
  if (value === row[column]) {
    return row;
  }
  const typed = { ...row, [column]: value };
  if (isOneOf(LINKED_PRICES, column)) {
    return { ...typed, ...followingPricesWithMrp(typed, column), ownPricing: 'PRICES' };
  }
  // A row already marked PRICES keeps that stronger mark. An opening quantity or a GST rate sets
  // none, so the prices go on following the defaults.
  return column === 'mrp' ? { ...typed, ownPricing: row.ownPricing ?? 'MRP' } : typed;
}

export function namesOf({ modelName, colorName, sizeName }: VariantRow): string[] {
  return [modelName, colorName, sizeName].flatMap((name) => name || []);
}

/**
 * The MRP is raised to the selling price before rounding: 100 with a selling price of 120 is sent
 * as 120.
 */
export function roundedPricing(pricing: SkuPricing): SkuPricing {
  return {
    purchasePrice: roundMoney(pricing.purchasePrice),
    sellingPrice: roundMoney(pricing.sellingPrice),
    marginPercent: roundMoney(pricing.marginPercent),
    mrp: roundMoney(Math.max(pricing.mrp, pricing.sellingPrice)),
    gstRate: roundMoney(pricing.gstRate),
  };
}

export function skuInputOf(row: VariantRow, displayOrder: number): SkuInput {
  const { modelName, colorId, sizeId, isActive } = row;
  const skuLabel = namesOf(row).join(' / ');
  return { skuLabel, modelName, colorId, sizeId, ...roundedPricing(row), displayOrder, isActive };
}
