import type { Product } from '#common/catalogue/product';
import { variantKey } from '#common/catalogue/variant-key';
import { isZeroOrMore } from '../../shared/checked-form';
import { NO_MODEL, PRICE_NAMES, type PriceName, type StockVariantNode } from './stock-nodes';

/** What a correction dialog's fields hold. An id is empty for none, and an emptied number is null. */
export interface StockDraft {
  /** The variant that it started from. */
  source: StockVariantNode;
  modelName: string;
  colorId: string;
  sizeId: string;
  quantity: number | null;
  purchasePrice: number | null;
  sellingPrice: number | null;
  /** Of an addition, so that the core adds it once when a lost answer makes the user repeat it. */
  sourceId?: string;
}

export function draftOfVariant(variant: StockVariantNode): StockDraft {
  return {
    source: variant,
    modelName: variant.modelName === NO_MODEL ? '' : variant.modelName,
    colorId: variant.colorId ?? '',
    sizeId: variant.sizeId ?? '',
    quantity: variant.available,
    purchasePrice: variant.purchasePrice,
    sellingPrice: variant.sellingPrice,
  };
}

/** In the variant grid, a price in which the available items differ starts empty. */
export function gridRowOf(variant: StockVariantNode): StockDraft {
  const start = (name: PriceName) => (variant.priceRanges[name] ? null : variant[name]);
  return { ...draftOfVariant(variant), purchasePrice: start('purchasePrice'), sellingPrice: start('sellingPrice') };
}

export function combinationOf({ modelName, colorId, sizeId }: StockDraft) {
  const model = modelName.trim();
  return { modelName: model && model !== NO_MODEL ? model : null, colorId: colorId || null, sizeId: sizeId || null };
}

/** The prices for new items. One that a row leaves empty is that of the variant's latest stock. */
export function pricesOf({ purchasePrice, sellingPrice, source }: StockDraft): Record<PriceName, number> {
  return { purchasePrice: purchasePrice ?? source.purchasePrice, sellingPrice: sellingPrice ?? source.sellingPrice };
}

/** The prices that were typed into a row. The others stay as each item has them. */
export function changedPrices(draft: StockDraft): Partial<Record<PriceName, number>> {
  const start = gridRowOf(draft.source);
  const typed = PRICE_NAMES.filter((name) => draft[name] !== start[name]);
  return Object.fromEntries(typed.map((name) => [name, draft[name]]));
}

/** The row over its variant as that is now: with the present count, and otherwise with what was typed. */
export function recounted(draft: StockDraft, variant: StockVariantNode): StockDraft {
  const { modelName, colorId, sizeId } = draft;
  return { ...gridRowOf(variant), modelName, colorId, sizeId, ...changedPrices(draft) };
}

export function isMoved(draft: StockDraft): boolean {
  return keyOf(draft) !== keyOf(draftOfVariant(draft.source));
}

/** Why an addition or a single item's correction cannot be sent, or the empty text. */
export function draftProblem(draft: StockDraft, product: Product): string {
  if (!hasWholeQuantity(draft, 1)) {
    return 'Enter a valid quantity.';
  }
  if (!PRICE_NAMES.every((name) => isZeroOrMore(draft[name]))) {
    return 'Enter valid purchase and selling prices.';
  }
  const missing = missingDimension(draft, product);
  return missing && `Select a ${missing}.`;
}

/** Why the rows of the variant grid cannot be sent, or the empty text. */
export function gridProblem(drafts: readonly StockDraft[], product: Product): string {
  const keys = new Set<string>();
  for (const draft of drafts) {
    const { skuCode, available } = draft.source;
    const missing = missingDimension(draft, product);
    if (!hasWholeQuantity(draft, 0)) {
      return `Enter a valid quantity for ${skuCode}.`;
    }
    if (!hasValidRowPrices(draft)) {
      return `Enter valid prices for ${skuCode}.`;
    }
    // A variant that was taken off the product has neither color nor size, which only moved and new items need.
    if (missing && !isMoved(draft) && (draft.quantity ?? 0) <= available) {
      continue;
    }
    if (missing) {
      return `Select a ${missing} for ${skuCode}.`;
    }
    if (keys.has(keyOf(draft))) {
      return 'Two edited rows cannot finish with the same Model / Color / Size combination.';
    }
    keys.add(keyOf(draft));
  }
  return '';
}

/** A correction of the stock has nothing to reprice in a size that is sold out. */
export function soldOutNotice(drafts: readonly StockDraft[]): string {
  const names = drafts
    .filter((draft) => draft.source.available === 0 && !draft.quantity && Object.keys(changedPrices(draft)).length > 0)
    .map(({ source }) => source.skuLabel);
  return names.length > 0 ? `Sold out, so the price stays: ${names.join(', ')}. "Edit Product" changes it.` : '';
}

function keyOf(draft: StockDraft): string {
  return variantKey(combinationOf(draft));
}

function hasWholeQuantity(draft: StockDraft, fewest: number): boolean {
  const quantity = draft.quantity ?? 0;
  return Number.isInteger(quantity) && quantity >= fewest;
}

function hasValidRowPrices(draft: StockDraft): boolean {
  const mayStayEmpty = (name: PriceName) => draft[name] === null && draft.source.priceRanges[name] !== null;
  return PRICE_NAMES.every((name) => mayStayEmpty(name) || isZeroOrMore(draft[name]));
}

/** A variant that the product had before its first color or size is complete without one. */
function missingDimension(draft: StockDraft, product: Product): 'color' | 'size' | '' {
  if (product.skus.some((sku) => sku.isActive && variantKey(sku) === keyOf(draft))) {
    return '';
  }
  if (product.hasColorVariants && !draft.colorId) {
    return 'color';
  }
  return product.hasSizeVariants && !draft.sizeId ? 'size' : '';
}
