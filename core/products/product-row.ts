import type {
  BarcodeMode,
  GstMode,
  Product,
  ProductChanges,
  ProductInput,
  ProductSku,
  ProductType,
  SkuInput,
} from '#common/catalogue/product';
import { trimmedText } from '#common/plain-values';
import { toEnvelope, type EnvelopeRow } from '#core/repositories/envelope-row';
import {
  flag,
  ifPresent,
  limitedText,
  presentColumns,
  requiredText,
  roundedAmount,
} from '#core/repositories/field-rules';

export interface ProductColumns {
  product_code: string;
  product_name: string;
  product_type: ProductType;
  category_id: string;
  brand_id: string | null;
  unit_id: string;
  description: string | null;
  hsn_code: string | null;
  gst_rate: number;
  gst_mode: GstMode;
  barcode_mode: BarcodeMode;
  has_model_variants: number;
  has_color_variants: number;
  has_size_variants: number;
  image_path: string | null;
  is_returnable: number;
  is_active: number;
}

export type ProductRow = ProductColumns & EnvelopeRow;

export type NewProduct = ProductInput & { productCode: string };

export function productName(name: string): string {
  return requiredText(name, 'Product name', 180);
}

export function newProductColumns(input: NewProduct): ProductColumns {
  const variants: SkuInput[] = input.productType === 'VARIANT' ? input.skus : [];
  return {
    product_code: input.productCode,
    product_name: productName(input.productName),
    product_type: input.productType,
    category_id: input.categoryId,
    brand_id: input.brandId || null,
    unit_id: input.unitId,
    description: limitedText(input.description, 1000),
    hsn_code: limitedText(input.hsnCode, 20),
    gst_rate: roundedAmount(input.gstRate ?? 0, 'GST rate'),
    gst_mode: input.gstMode ?? 'INCLUSIVE',
    barcode_mode: input.barcodeMode ?? 'PER_ITEM',
    has_model_variants: flag(variants.some((variant) => trimmedText(variant.modelName))),
    has_color_variants: flag(variants.some((variant) => variant.colorId)),
    has_size_variants: flag(variants.some((variant) => variant.sizeId)),
    image_path: limitedText(input.imagePath, 1000),
    is_returnable: flag(input.isReturnable !== false),
    is_active: flag(input.isActive !== false),
  };
}

/** The barcode mode is left out: labels are already printed under it. */
export function changedProductColumns(input: ProductChanges): Partial<ProductColumns> {
  return presentColumns<Omit<ProductColumns, 'product_code' | 'barcode_mode'>>({
    product_name: ifPresent(input.productName, productName),
    product_type: input.productType,
    category_id: input.categoryId,
    brand_id: ifPresent(input.brandId, (brandId) => brandId || null),
    unit_id: input.unitId,
    description: ifPresent(input.description, (text) => limitedText(text, 1000)),
    hsn_code: ifPresent(input.hsnCode, (text) => limitedText(text, 20)),
    gst_rate: ifPresent(input.gstRate, (rate) => roundedAmount(rate, 'GST rate')),
    gst_mode: input.gstMode,
    has_model_variants: ifPresent(input.hasModelVariants, flag),
    has_color_variants: ifPresent(input.hasColorVariants, flag),
    has_size_variants: ifPresent(input.hasSizeVariants, flag),
    image_path: ifPresent(input.imagePath, (text) => limitedText(text, 1000)),
    is_returnable: ifPresent(input.isReturnable, flag),
    is_active: ifPresent(input.isActive, flag),
  });
}

export function toProduct(row: ProductRow, skus: ProductSku[]): Product {
  return {
    productCode: row.product_code,
    productName: row.product_name,
    productType: row.product_type,
    categoryId: row.category_id,
    brandId: row.brand_id,
    unitId: row.unit_id,
    description: row.description,
    hsnCode: row.hsn_code,
    gstRate: row.gst_rate,
    gstMode: row.gst_mode,
    barcodeMode: row.barcode_mode,
    hasModelVariants: row.has_model_variants === 1,
    hasColorVariants: row.has_color_variants === 1,
    hasSizeVariants: row.has_size_variants === 1,
    imagePath: row.image_path,
    isReturnable: row.is_returnable === 1,
    isActive: row.is_active === 1,
    skus,
    ...toEnvelope(row),
  };
}
