/*
 * Turns a product into the flat fields that its editor shows, and those fields into the pricing
 * that is calculated with. A new product opens with NEW_PRODUCT_FIELDS, and a stored one goes
 * through fieldsOfProduct, which lays its values over the same defaults. PRODUCT_CHECKS says what
 * each checked field accepts. A number field is null while the user has emptied it.
 */
import type { BarcodeMode, GstMode, Product, ProductType } from '#common/catalogue/product';
import { DEFAULT_MARGIN, type PriceSource, storedPriceSource } from '#common/catalogue/two-way-pricing';
import { type FieldChecks, hasLength, isZeroOrMore } from '../shared/checked-form';

export interface ProductFields {
  productName: string;
  productType: ProductType;
  description: string;
  hsnCode: string;
  gstRate: number;
  gstMode: GstMode;
  barcodeMode: BarcodeMode;
  purchasePrice: number | null;
  marginPercent: number | null;
  sellingPrice: number | null;
  mrp: number | null;
  priceSource: PriceSource;
  includeInitialStock: boolean;
  openingQuantity: number | null;
  isReturnable: boolean;
  isActive: boolean;
}

export const NEW_PRODUCT_FIELDS: ProductFields = {
  productName: '',
  productType: 'SIMPLE',
  description: '',
  hsnCode: '',
  gstRate: 5,
  gstMode: 'INCLUSIVE',
  barcodeMode: 'PER_ITEM',
  purchasePrice: 0,
  marginPercent: DEFAULT_MARGIN,
  sellingPrice: 0,
  mrp: 0,
  priceSource: null,
  includeInitialStock: false,
  openingQuantity: 0,
  isReturnable: true,
  isActive: true,
};

export const PRODUCT_CHECKS: FieldChecks<ProductFields> = {
  productName: hasLength(2, 180),
  description: hasLength(0, 1000),
  hsnCode: hasLength(0, 20),
  gstRate: isZeroOrMore,
  purchasePrice: isZeroOrMore,
  marginPercent: isZeroOrMore,
  sellingPrice: isZeroOrMore,
  mrp: isZeroOrMore,
  // An emptied quantity counts as 0 and passes.
  openingQuantity: (quantity) => isZeroOrMore(quantity ?? 0),
};

/**
 * A selling price that pieces bear stays, whatever they cost. Until then a proposed one follows its cost, as that of a
 * size that is added does.
 */
export function fieldsOfProduct(product: Product, hasStock: boolean): ProductFields {
  const { productName, productType, gstRate, gstMode, barcodeMode, isReturnable, isActive } = product;
  // The first SKU alone fills the price fields, which new variants start from: with SKUs at 200
  // and 399, an added one starts at 200.
  const [sku] = product.skus;
  const { purchasePrice, marginPercent, sellingPrice, mrp } = sku ?? NEW_PRODUCT_FIELDS;
  // The defaults stay for the opening stock, so a stored product opens with none to add. With
  // priceSource null, the 149 of a stocked simple product stays when its cost goes from 100 to
  // 140.
  return {
    ...NEW_PRODUCT_FIELDS,
    productName,
    productType,
    description: product.description ?? '',
    hsnCode: product.hsnCode ?? '',
    gstRate,
    gstMode,
    barcodeMode,
    purchasePrice,
    marginPercent,
    sellingPrice,
    mrp,
    priceSource: sku && !(hasStock && productType === 'SIMPLE') ? storedPriceSource(sku) : null,
    isReturnable,
    isActive,
  };
}

/** The default pricing, with 0 for an emptied field. */
export function defaultPricing(fields: ProductFields) {
  return {
    purchasePrice: fields.purchasePrice ?? 0,
    marginPercent: fields.marginPercent ?? 0,
    sellingPrice: fields.sellingPrice ?? 0,
    mrp: fields.mrp ?? 0,
    gstRate: fields.gstRate,
    priceSource: fields.priceSource,
  };
}
