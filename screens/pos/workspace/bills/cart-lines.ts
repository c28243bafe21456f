import type { SaleOrigin } from '#common/sales/bill';
import type { AvailableItem, LookupCandidate } from '#common/sales/lookup-candidate';
import { type CartLine, type LineAmounts, MANUAL_VARIANT, newId, timestamp } from './bill-session';
import { PosBillCalculator } from './pos-bill-calculator';

const OUT_OF_STOCK = 'Item is out of stock.';

/** The line as a change leaves it, with the words for that, or the reason why the change is refused. */
export type LineChange = { line: CartLine; message: string } | { refusal: string };

interface Allocation {
  candidate: LookupCandidate;
  quantity: number;
  /** One particular unit. Without it the oldest free units are taken. */
  productItemId: string | null;
  barcode: string | null;
  stockStatus: SaleOrigin;
  override: boolean;
}

export function priced(line: Omit<CartLine, keyof LineAmounts>): CartLine {
  return { ...line, ...PosBillCalculator.calculateLine(line.quantity, line.rate, line.taxRate, line.taxMode) };
}

export function withItems(line: CartLine, productItemIds: string[]): CartLine {
  return priced({ ...line, productItemIds, quantity: productItemIds.length });
}

export function candidateRefusal({ candidate, productItemId, override }: Allocation): string | null {
  if (!candidate.isProductActive) {
    return 'This product is inactive.';
  }
  if (!candidate.isSkuActive || !candidate.isSellable) {
    return 'This item cannot be sold.';
  }
  const isListed = !productItemId || candidate.availableItems.some((item) => item.productItemId === productItemId);
  return override || (candidate.availableQuantity >= 1 && isListed) ? null : OUT_OF_STOCK;
}

/** Units taken by quantity join a like line of the bill. A particular unit always gets a line of its own. */
export function allocate(allocation: Allocation, lines: readonly CartLine[], held: ReadonlySet<string>): LineChange {
  const { candidate, productItemId, barcode, stockStatus, override } = allocation;
  const wanted = productItemId ? 1 : Math.max(1, Math.trunc(allocation.quantity) || 1);
  const taken = productItemId
    ? [candidate.availableItems.find((item) => item.productItemId === productItemId) ?? { productItemId, barcode }]
    : freeItems(candidate.availableItems, held, wanted);
  if (taken.length < wanted) {
    return { refusal: taken.length > 0 ? `Only ${taken.length} items available.` : OUT_OF_STOCK };
  }
  const target = productItemId ? undefined : lines.find((line) => canMerge(line, allocation));
  const productItemIds = [...(target?.productItemIds ?? []), ...taken.map((item) => item.productItemId)];
  const line = priced({
    id: target?.id ?? newId(),
    lineType: 'INVENTORY',
    productId: candidate.productId,
    skuId: candidate.skuId,
    productItemIds,
    barcode: target?.barcode || barcode || taken[0]?.barcode || '',
    sku: candidate.skuCode,
    productName: candidate.productName,
    variant: candidate.variantLabel,
    quantity: productItemIds.length,
    rate: candidate.sellingPrice,
    taxRate: candidate.taxRate,
    taxMode: candidate.taxMode,
    isReturnable: candidate.isReturnable,
    originalStockStatus: stockStatus,
    sellOverride: override,
    addedAt: target?.addedAt ?? timestamp(),
  });
  return { line, message: `Added ${candidate.productName} — ${candidate.variantLabel}.` };
}

export function manualLine(name: string, quantity: number, rate: number): LineChange {
  const productName = name.trim();
  if (!productName) {
    return { refusal: 'Enter a manual item name.' };
  }
  if (!isAboveZero(quantity)) {
    return { refusal: 'Enter a valid quantity.' };
  }
  if (!Number.isFinite(rate) || rate < 0) {
    return { refusal: 'Enter a valid price.' };
  }
  const line = priced({
    id: newId(),
    lineType: 'MANUAL',
    productId: null,
    skuId: null,
    productItemIds: [],
    barcode: '',
    sku: null,
    productName,
    variant: MANUAL_VARIANT,
    quantity,
    rate,
    taxRate: 0,
    taxMode: 'INCLUSIVE',
    isReturnable: false,
    originalStockStatus: 'AVAILABLE',
    sellOverride: false,
    addedAt: timestamp(),
  });
  return { line, message: `Added ${productName}.` };
}

export function resize(
  line: CartLine,
  quantity: number,
  available: readonly AvailableItem[],
  held: ReadonlySet<string>,
): LineChange {
  if (line.lineType === 'MANUAL') {
    return isAboveZero(quantity)
      ? { line: priced({ ...line, quantity }), message: `Quantity updated to ${quantity}.` }
      : { refusal: 'Quantity must be greater than zero.' };
  }
  const wanted = Math.trunc(quantity);
  if (!isAboveZero(wanted)) {
    return { refusal: 'Quantity must be at least 1.' };
  }
  if (line.sellOverride && wanted !== 1) {
    return { refusal: 'A damaged physical item must remain a single exact item.' };
  }
  if (wanted === line.quantity) {
    return { line, message: 'Quantity unchanged.' };
  }
  const added = freeItems(available, held, Math.max(0, wanted - line.quantity));
  const itemIds = [...line.productItemIds.slice(0, wanted), ...added.map((item) => item.productItemId)];
  return itemIds.length < wanted
    ? { refusal: `Only ${itemIds.length} items available.` }
    : { line: withItems(line, itemIds), message: `Quantity updated to ${wanted}.` };
}

function freeItems(items: readonly AvailableItem[], held: ReadonlySet<string>, count: number): AvailableItem[] {
  return items.filter((item) => !held.has(item.productItemId)).slice(0, count);
}

function canMerge(line: CartLine, { candidate, stockStatus, override }: Allocation): boolean {
  return (
    line.skuId === candidate.skuId &&
    Math.abs(line.rate - candidate.sellingPrice) < 0.001 &&
    line.originalStockStatus === stockStatus &&
    line.sellOverride === override
  );
}

function isAboveZero(value: number): boolean {
  return Number.isFinite(value) && value > 0;
}
