import type { Product } from '#common/catalogue/product';
import { variantKey } from '#common/catalogue/variant-key';
import { isZeroOrMore } from '../../shared/checked-form';
import { NO_MODEL, type StockVariantNode } from './stock-nodes';

/** What a correction dialog's fields hold. An id is empty for none, and an emptied number is null. */
export interface StockDraft {
  modelName: string;
  colorId: string;
  sizeId: string;
  quantity: number | null;
  purchasePrice: number | null;
  sellingPrice: number | null;
}

/** A row of the variant grid and the variant it started from. */
export interface HierarchyEditDraft extends StockDraft {
  source: StockVariantNode;
}

export function draftOfVariant(variant: StockVariantNode): HierarchyEditDraft {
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

export function combinationOf({ modelName, colorId, sizeId }: StockDraft) {
  const model = modelName.trim();
  return { modelName: model && model !== NO_MODEL ? model : null, colorId: colorId || null, sizeId: sizeId || null };
}

export function pricesOf(draft: StockDraft) {
  return { purchasePrice: draft.purchasePrice ?? 0, sellingPrice: draft.sellingPrice ?? 0 };
}

/** A row shows only its last batch's prices, so sending one that was left alone would overwrite the older batches'. */
export function changedPrices(draft: HierarchyEditDraft): { purchasePrice?: number; sellingPrice?: number } {
  const { purchasePrice, sellingPrice } = pricesOf(draft);
  return {
    ...(purchasePrice === draft.source.purchasePrice ? {} : { purchasePrice }),
    ...(sellingPrice === draft.source.sellingPrice ? {} : { sellingPrice }),
  };
}

export function isMoved(draft: HierarchyEditDraft): boolean {
  return keyOf(draft) !== keyOf(draftOfVariant(draft.source));
}

/** Why an addition or a single item's correction cannot be sent, or the empty text. */
export function draftProblem(draft: StockDraft, product: Product): string {
  if (!hasWholeQuantity(draft, 1)) {
    return 'Enter a valid quantity.';
  }
  if (!hasValidPrices(draft)) {
    return 'Enter valid purchase and selling prices.';
  }
  const missing = missingDimension(draft, product);
  return missing && `Select a ${missing}.`;
}

/** Why the rows of the variant grid cannot be sent, or the empty text. */
export function gridProblem(drafts: readonly HierarchyEditDraft[], product: Product): string {
  const keys = new Set<string>();
  for (const draft of drafts) {
    const { skuCode } = draft.source;
    const missing = missingDimension(draft, product);
    if (!hasWholeQuantity(draft, 0)) {
      return `Enter a valid quantity for ${skuCode}.`;
    }
    if (!hasValidPrices(draft)) {
      return `Enter valid prices for ${skuCode}.`;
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

function keyOf(draft: StockDraft): string {
  return variantKey(combinationOf(draft));
}

function hasWholeQuantity(draft: StockDraft, fewest: number): boolean {
  const quantity = draft.quantity ?? 0;
  return Number.isInteger(quantity) && quantity >= fewest;
}

function hasValidPrices(draft: StockDraft): boolean {
  return Object.values(pricesOf(draft)).every(isZeroOrMore);
}

function missingDimension(draft: StockDraft, product: Product): 'color' | 'size' | '' {
  if (product.hasColorVariants && !draft.colorId) {
    return 'color';
  }
  return product.hasSizeVariants && !draft.sizeId ? 'size' : '';
}
