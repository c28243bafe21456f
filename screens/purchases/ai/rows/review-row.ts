import type { Product, ProductSku } from '#common/catalogue/product';
import { DEFAULT_MARGIN, followingPrices } from '#common/catalogue/two-way-pricing';
import { sameName } from '#screens/shared/format/names';
import type { VariantValues } from '../../draft/variant-values';
import { activeSkus, NO_NAMES, type VariantNames } from './name-combinations';

/** One line of a bill or stock sheet. Once it has values by SKU, its own values are their totals. */
export interface ReviewRow extends VariantValues {
  id: string;
  supplierLineNumber: number;
  supplierDescription: string;
  productId: string | null;
  /** The line's wording while it has no product. */
  productName: string;
  /** The first selected SKU. */
  productSkuId: string | null;
  mrp: number;
  aiConfidence: number | null;
  /** The variant names read from the bill. */
  hints: VariantNames;
  selectedVariantSkuIds?: readonly string[];
  valuesBySku?: ReadonlyMap<string, VariantValues>;
  /** Its margin or selling price, which then holds for the product that it is mapped to. */
  hasTypedPrice?: boolean;
}

export interface BillLine {
  sl: number;
  description: string;
  quantity: number;
  purchasePrice: number;
  confidence?: number;
}

/** A product of exactly the line's name is taken at once. */
export function createRow(line: BillLine, products: readonly Product[]): ReviewRow {
  const product = products.find(({ productName }) => sameName(productName, line.description));
  const [sku] = activeSkus(product);
  return {
    id: crypto.randomUUID(),
    supplierLineNumber: line.sl,
    supplierDescription: line.description,
    productId: product?.id ?? null,
    productName: product?.productName ?? line.description,
    productSkuId: product?.productType === 'SIMPLE' ? (sku?.id ?? null) : null,
    quantity: Math.max(0, line.quantity),
    ...pricesAt(line.purchasePrice || sku?.purchasePrice || 0, sku),
    mrp: sku?.mrp ?? 0,
    aiConfidence: line.confidence ?? null,
    hints: NO_NAMES,
  };
}

/** What the shop has keeps its selling price, whatever it costs this time, unless that no longer covers the cost. */
export function pricesAt(purchasePrice: number, sku?: Pick<ProductSku, 'marginPercent' | 'sellingPrice'>) {
  const { marginPercent, sellingPrice } = sku ?? { marginPercent: DEFAULT_MARGIN, sellingPrice: 0 };
  const prices = { purchasePrice, marginPercent, sellingPrice: sellingPrice < purchasePrice ? 0 : sellingPrice };
  return purchasePrice > 0 ? { ...prices, ...followingPrices(prices, 'purchasePrice') } : prices;
}
