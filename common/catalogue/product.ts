import type { NewRecord, RecordEnvelope } from '#common/record-envelope';

export const PRODUCT_TYPES = { simple: 'SIMPLE', variant: 'VARIANT' } as const;

export type ProductType = (typeof PRODUCT_TYPES)[keyof typeof PRODUCT_TYPES];

export type GstMode = 'INCLUSIVE' | 'EXCLUSIVE';

/** Whether every unit has a barcode of its own, or all units of a SKU share one. */
export type BarcodeMode = 'PER_ITEM' | 'PER_SKU';

export interface SkuPricing {
  purchasePrice: number;
  sellingPrice: number;
  marginPercent: number;
  mrp: number;
  gstRate: number;
}

/** One sellable variant of a product. */
export interface ProductSku extends RecordEnvelope, SkuPricing {
  productId: string;
  skuCode: string;
  skuLabel: string;
  modelName: string | null;
  colorId: string | null;
  /** Null also when the colour has been deleted since. */
  colorName: string | null;
  sizeId: string | null;
  sizeName: string | null;
  /** The shared barcode of a "PER_SKU" product. */
  barcodeValue: string | null;
  displayOrder: number;
  isActive: boolean;
}

export interface Product extends RecordEnvelope {
  productCode: string;
  productName: string;
  productType: ProductType;
  categoryId: string;
  brandId: string | null;
  unitId: string;
  description: string | null;
  hsnCode: string | null;
  gstRate: number;
  gstMode: GstMode;
  barcodeMode: BarcodeMode;
  hasModelVariants: boolean;
  hasColorVariants: boolean;
  hasSizeVariants: boolean;
  imagePath: string | null;
  isReturnable: boolean;
  isActive: boolean;
  /** The live SKUs in display order. */
  skus: ProductSku[];
}

export interface SkuInput extends Partial<SkuPricing> {
  skuLabel?: string | null;
  modelName?: string | null;
  colorId?: string | null;
  sizeId?: string | null;
  displayOrder?: number;
  isActive?: boolean;
}

export interface SimpleSkuPricing extends SkuPricing {
  isActive?: boolean;
}

interface ProductFields {
  productName?: string;
  productType?: ProductType;
  categoryId?: string;
  brandId?: string | null;
  unitId?: string;
  description?: string | null;
  hsnCode?: string | null;
  gstRate?: number;
  gstMode?: GstMode;
  /** Fixed at creation; an update ignores it. */
  barcodeMode?: BarcodeMode;
  /** The three variant flags are read by an update only; creation works them out from the SKUs. */
  hasModelVariants?: boolean;
  hasColorVariants?: boolean;
  hasSizeVariants?: boolean;
  imagePath?: string | null;
  isReturnable?: boolean;
  isActive?: boolean;
}

export interface ProductInput extends ProductFields, NewRecord {
  productName: string;
  productType: ProductType;
  categoryId: string;
  unitId: string;
  skus: SkuInput[];
}

/** Only the fields that are present are changed. */
export interface ProductChanges extends ProductFields {
  /** The whole list of variants, matched to the existing SKUs by model, colour and size. */
  skus?: SkuInput[];
  /** New prices for the one SKU of a simple product; not applied when `skus` is present. */
  simpleSku?: SimpleSkuPricing;
}

export interface ProductSearchInput {
  query?: string;
  /** Each word of the query counts by itself, and also finds the products of that category, brand or supplier. */
  byClass?: boolean;
  /** Only the products whose name stands in one of these texts, such as the lines of a supplier's bill. */
  namedIn?: string[];
  includeInactive?: boolean;
  categoryId?: string | null;
  brandId?: string | null;
  productType?: ProductType | null;
  limit?: number;
}

export interface ProductDeletePreview {
  productId: string;
  productName: string;
  canDelete: boolean;
  openingStockUnits: number;
  physicalItems: number;
  barcodes: number;
  blockers: string[];
}
