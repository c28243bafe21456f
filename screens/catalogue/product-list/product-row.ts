/*
 * Turns a product and its stock batches into the row that the product grid shows, with its
 * summary, stock and search text worked out beforehand. The row can be made before the batches are
 * read: stock is then null and the search text comes from the product alone, so it has to be made
 * again once they arrive. Summary and tooltip describe the same choice of SKUs, made by
 * offeredSkus.
 */
import type { Product, ProductSku } from '#common/catalogue/product';
import type { StockBatch } from '#common/inventory/stock-records';
import { trimmedText } from '#common/plain-values';
import { countOf } from '#screens/shared/format/numbers';
import { barcodeSearchForms } from '#screens/shared/stock/barcode-candidates';
import { summarizeProductItems } from '#screens/shared/stock/product-item-summary';
import { colorAndSizeLabel } from '../shared/variant-choices';

export interface ProductRow extends Product {
  variantSummary: string;
  /** Null until the stock has been read. */
  availableStock: number | null;
  searchIndex: string;
}

/**
 * With batches read, a product that has none counts as 0 in stock; only undefined batches give
 * null.
 */
export function productRow(product: Product, batches: readonly StockBatch[] | undefined): ProductRow {
  return {
    ...product,
    variantSummary: variantSummary(product),
    availableStock: batches ? (summarizeProductItems(batches).get(product.id)?.available ?? 0) : null,
    searchIndex: searchIndex(product, batches ?? []),
  };
}

export function buildVariantTooltip(product: Product): string {
  if (product.productType === 'SIMPLE') {
    return 'Standard product';
  }
  // SKUs without a model name, or with a blank one, share the group "Variants".
  const groups = [...Map.groupBy(offeredSkus(product), (sku) => trimmedText(sku.modelName) || 'Variants')];
  // Each group is its model followed by one bullet per distinct label, so SKUs that differ in
  // neither color nor size appear once.
  const paragraphs = groups.map(([model, skus]) => [model, ...new Set(skus.map(colorAndSizeLabel))].join('\n• '));
  return paragraphs.join('\n\n') || 'No variants';
}

function variantSummary(product: Product): string {
  if (product.productType === 'SIMPLE') {
    return 'Standard';
  }
  const skus = offeredSkus(product);
  // Blank model names are not counted. Four SKUs in two models count as 2 models and 4 variants;
  // without models only the variants are given.
  const modelCount = new Set(skus.map((sku) => trimmedText(sku.modelName)).filter(Boolean)).size;
  const variants = countOf(skus.length, 'variant');
  return modelCount > 0 ? `${countOf(modelCount, 'model')} · ${variants}` : variants;
}

function offeredSkus({ skus }: Product): ProductSku[] {
  const active = skus.filter((sku) => sku.isActive);
  // If every SKU is inactive, all of them are used, so a product that is switched off still has a
  // meaningful summary.
  return active.length > 0 ? active : skus;
}

function searchIndex(product: Product, batches: readonly StockBatch[]): string {
  const terms = [
    product.productName,
    product.productCode,
    product.description,
    product.hsnCode,
    ...product.skus.flatMap((sku) => [sku.skuCode, sku.skuLabel, ...dimensionNames(sku), sku.barcodeValue]),
    ...batches.flatMap((batch) => [batch.brandName, batch.categoryName, ...dimensionNames(batch), batch.supplierName]),
    ...batches.flatMap((batch) => [...batch.productItemBarcodes, ...batch.sharedBarcodes]).flatMap(barcodeSearchForms),
  ];
  // Repeated terms, such as a color shared by many SKUs, are kept once, and null or empty ones are
  // dropped.
  return [...new Set(terms)].filter(Boolean).join(' ');
}

function dimensionNames({ modelName, colorName, sizeName }: ProductSku | StockBatch): (string | null)[] {
  return [modelName, colorName, sizeName];
}
