/*
 * Turns a product's flat list of stock batches into a tree of models, colors and SKUs, and narrows
 * that tree by a search text. buildModelGroups makes one variant node for each SKU and groups the
 * nodes by modelKey; colorGroups then splits one model's variants by colorKey. filterModelGroups
 * works on copies and cuts the item lists, so a variant's own counts go on including items the
 * search hides. The item and barcode helpers read a node's item list, so on a filtered node they
 * answer for the shown items alone.
 */
import type { ProductSku } from '#common/catalogue/product';
import type { StockBatch } from '#common/inventory/stock-records';
import { sum, trimmedText } from '#common/plain-values';
import { NO_VALUE } from '#screens/shared/format/numbers';
import { matchesScannedCode } from '#screens/shared/stock/barcode-candidates';
import { type BatchItem, itemsOfBatches } from '#screens/shared/stock/batch-items';

export const NO_MODEL = 'No Model';

/**
 * Stands in for a missing display order, so such a size sorts behind those with an order below
 * 9999.
 */
const LAST_SIZE_ORDER = 9999;

export const PRICE_NAMES = ['purchasePrice', 'sellingPrice'] as const;
export type PriceName = (typeof PRICE_NAMES)[number];

/** The stock of one SKU: a size within a color within a model. */
export interface StockVariantNode {
  skuId: string;
  skuCode: string;
  skuLabel: string;
  modelKey: string;
  colorKey: string;
  modelName: string;
  colorName: string;
  sizeName: string;
  /** Both ids are null when the product no longer lists the SKU. */
  colorId: string | null;
  sizeId: string | null;
  sizeOrder: number;
  available: number;
  sold: number;
  /** The prices of its last batch with available items, or of its last batch when it has none. */
  purchasePrice: number;
  sellingPrice: number;
  /** The lowest and the highest of each price in which its available items differ. */
  priceRanges: Record<PriceName, [number, number] | null>;
  sharesBarcode: boolean;
  items: BatchItem[];
}

/** A model or a color. */
export interface StockGroup {
  key: string;
  name: string;
  available: number;
  sold: number;
  variants: StockVariantNode[];
}

export function buildModelGroups(batches: readonly StockBatch[], skus: readonly ProductSku[]): StockGroup[] {
  // Map.groupBy keeps the order of the batches, so the caller's order decides which batch is first
  // and which is last for a SKU. Taking the first one apart gives variantNode a batch that is
  // known to exist.
  const variants = [...Map.groupBy(batches, (batch) => batch.productSkuId).values()].flatMap(([first, ...later]) =>
    first ? [variantNode(first, later, skus)] : [],
  );
  return groupsOf(
    variants,
    'model',
    (left, right) => left.colorName.localeCompare(right.colorName) || left.skuLabel.localeCompare(right.skuLabel),
  );
}

/**
 * On a filtered model the color's counts add up the variants the search left, each with its whole
 * count, so they can be lower than the colors would show without a search.
 */
export function colorGroups(model: StockGroup): StockGroup[] {
  return groupsOf(model.variants, 'color', (left, right) => left.sizeName.localeCompare(right.sizeName));
}

/** Models and sizes keep their whole counts; only their lists shrink. */
export function filterModelGroups(
  models: readonly StockGroup[],
  search: string,
  productTexts: readonly string[],
): StockGroup[] {
  const text = search.trim().toLowerCase();
  // Digits, spaces and hyphens are matched as one code, not word by word: "890 123" is tried whole
  // against the barcodes and never against names, so a numeric size is not found this way.
  const isBarcode = /^[\d\s-]+$/.test(text);
  // An empty search splits into one empty word, which any text contains, so all items stay.
  const words = text.split(/\s+/);

  const itemsShown = (variant: StockVariantNode): BatchItem[] => {
    if (isBarcode) {
      return variant.items.filter((item) => matchesScannedCode(item.barcode, text));
    }
    const { modelName, colorName, sizeName, skuCode, skuLabel } = variant;
    const variantText = [...productTexts, modelName, colorName, sizeName, skuCode, skuLabel].join(' ').toLowerCase();
    // Words found in the variant's own text are settled for all its items; the rest must match
    // each item by itself. For "red available" on a red variant, "available" stays open and the
    // items with that status remain.
    const openWords = words.filter((word) => !variantText.includes(word));
    return variant.items.filter((item) => openWords.every((word) => itemMatches(item, word)));
  };

  return models
    .map((model) => ({
      ...model,
      variants: model.variants
        .map((variant) => ({ ...variant, items: itemsShown(variant) }))
        .filter(({ items }) => items.length > 0),
    }))
    .filter(({ variants }) => variants.length > 0);
}

export function availableItems(...variants: StockVariantNode[]): BatchItem[] {
  return variants.flatMap(({ items }) => items).filter(({ status }) => status === 'AVAILABLE');
}

export function isExpandable(variant: StockVariantNode): boolean {
  // Sold items do not count: one available and five sold items give false.
  return availableItems(variant).length > 1;
}

export function barcodesOf(variant: StockVariantNode): string[] {
  // Units that share a barcode yield it once, and empty barcodes are dropped.
  return [...new Set(variant.items.map(({ barcode }) => barcode))].filter(Boolean);
}

export function barcodeSummary(variant: StockVariantNode): string {
  const [first = NO_VALUE, ...others] = barcodesOf(variant);
  // Three different barcodes show as the first one followed by "+2"; with none, NO_VALUE stands
  // alone.
  return others.length > 0 ? `${first} +${others.length}` : first;
}

function itemMatches({ status, batch, barcode }: BatchItem, word: string): boolean {
  return `${status} ${batch.sourceLabel}`.toLowerCase().includes(word) || matchesScannedCode(barcode, word);
}

function variantNode(first: StockBatch, later: StockBatch[], skus: readonly ProductSku[]): StockVariantNode {
  const batches = [first, ...later];
  const stocked = batches.filter((batch) => batch.availableQuantity > 0);
  // Last means last in the order given, as nothing sorts the batches here. With a single batch
  // later is empty, hence the final fallback to first.
  const last = stocked.at(-1) ?? later.at(-1) ?? first;
  const sku = skus.find(({ id }) => id === first.productSkuId);
  const modelName = trimmedText(first.modelName) || NO_MODEL;
  const colorName = trimmedText(first.colorName) || NO_VALUE;
  // Lower case puts "Slim" and "slim" in one model group. The color key starts with this key, so
  // the same color under two models has two keys and its rows open separately.
  const modelKey = modelName.toLowerCase();
  return {
    skuId: first.productSkuId,
    skuCode: first.skuCode,
    skuLabel: first.skuLabel,
    modelKey,
    colorKey: `${modelKey}|${sku?.colorId ?? colorName.toLowerCase()}`,
    modelName,
    colorName,
    sizeName: trimmedText(first.sizeName) || NO_VALUE,
    colorId: sku?.colorId ?? null,
    sizeId: sku?.sizeId ?? null,
    sizeOrder: first.sizeDisplayOrder ?? LAST_SIZE_ORDER,
    available: sum(batches, (batch) => batch.availableQuantity),
    sold: sum(batches, (batch) => batch.soldQuantity),
    purchasePrice: last.purchaseCost,
    sellingPrice: last.sellingPrice,
    priceRanges: {
      purchasePrice: rangeOf(stocked.map((batch) => batch.purchaseCost)),
      sellingPrice: rangeOf(stocked.map((batch) => batch.sellingPrice)),
    },
    sharesBarcode: first.sharesBarcode,
    items: itemsOfBatches(batches),
  };
}

function rangeOf(prices: number[]): [number, number] | null {
  // Prices of 100, 120 and 100 give [100, 120]. Equal prices, a single price or no stocked batch
  // give null, which also keeps Math.min from running on an empty list.
  return new Set(prices).size > 1 ? [Math.min(...prices), Math.max(...prices)] : null;
}

/**
 * The level picks both the key to group by and the name to show. The name comes from the first
 * member as given, before sorting, so it decides the spelling when names differ only in case.
 * Variants sort by size order first, and compareEqualSizes settles ties.
 */
function groupsOf(
  variants: readonly StockVariantNode[],
  level: 'model' | 'color',
  compareEqualSizes: (left: StockVariantNode, right: StockVariantNode) => number,
): StockGroup[] {
  return [...Map.groupBy(variants, (variant) => variant[`${level}Key`])]
    .map(([key, members]) => ({
      key,
      name: members[0]?.[`${level}Name`] ?? '',
      available: sum(members, (variant) => variant.available),
      sold: sum(members, (variant) => variant.sold),
      variants: members.toSorted((left, right) => left.sizeOrder - right.sizeOrder || compareEqualSizes(left, right)),
    }))
    .sort((left, right) => left.name.localeCompare(right.name));
}
