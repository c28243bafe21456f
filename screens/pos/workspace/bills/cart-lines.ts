import { amountsEqual } from '#common/money';
import type { SaleOrigin } from '#common/sales/bill';
import { priceBill } from '#common/sales/bill-pricing';
import { chosenUnitsOf } from '#common/sales/chosen-units';
import type { AvailableItem, LookupCandidate } from '#common/sales/lookup-candidate';
import { type CartLine, MANUAL_VARIANT, newId, timestamp } from './bill-session';

const OUT_OF_STOCK = 'Item is out of stock.';
const NOT_WHOLE = 'Quantity must be a whole number. Sell part of a metre as a "Manual item".';
const BATCH_OUT_OF_STOCK = 'No available inventory remains for this shared barcode.';

/** The lines that a change makes or alters, with the words for that, or the reason why the change is refused. */
export type LineChange = { lines: CartLine[]; message: string } | { refusal: string };

interface Allocation {
  candidate: LookupCandidate;
  quantity: number;
  /** One particular unit. Without it the oldest free units are taken. */
  productItemId: string | null;
  barcode: string | null;
  stockStatus: SaleOrigin;
  override: boolean;
}

/** What the lines of one SKU have in common, whichever units they hold. */
type Goods = Omit<CartLine, 'id' | 'productItemIds' | 'quantity' | 'rate' | 'lineTotal' | 'addedAt'>;
type Unit = Pick<AvailableItem, 'productItemId' | 'barcode' | 'sellingPrice'>;

export function priced(line: Omit<CartLine, 'lineTotal'>): CartLine {
  return { ...line, lineTotal: priceBill([{ ...line, unitPrice: line.rate }]).grandTotal };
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
  return override || isListed ? null : OUT_OF_STOCK;
}

/** Units taken by quantity join a like line of the bill. A particular unit always gets a line of its own. */
export function allocate(allocation: Allocation, lines: readonly CartLine[], held: ReadonlySet<string>): LineChange {
  const { candidate, productItemId, barcode, stockStatus, override } = allocation;
  if (!Number.isInteger(allocation.quantity)) {
    return { refusal: NOT_WHOLE };
  }
  const wanted = productItemId ? 1 : Math.max(1, allocation.quantity);
  const taken = productItemId
    ? [namedUnit(candidate, productItemId)]
    : freeItems(candidate.availableItems, held, wanted);
  if (taken.length < wanted) {
    const outOfStock = candidate.batchItemIds ? BATCH_OUT_OF_STOCK : OUT_OF_STOCK;
    return { refusal: taken.length > 0 ? `Only ${taken.length} items available.` : outOfStock };
  }
  const goods: Goods = {
    lineType: 'INVENTORY',
    productId: candidate.productId,
    skuId: candidate.skuId,
    barcode: barcode ?? '',
    sku: candidate.skuCode,
    productName: candidate.productName,
    variant: candidate.variantLabel,
    taxRate: candidate.taxRate,
    taxMode: candidate.taxMode,
    isReturnable: candidate.isReturnable,
    originalStockStatus: stockStatus,
    sellOverride: override,
  };
  const message = `Added ${candidate.productName} — ${candidate.variantLabel}.`;
  if (productItemId) {
    return { lines: linesFor(goods, taken, []).map((line) => ({ ...line, chosenItemIds: [] })), message };
  }
  return { lines: linesFor(goods, taken, lines), message };
}

/** A damaged unit is not among the available ones. */
function namedUnit({ availableItems, sellingPrice }: LookupCandidate, productItemId: string): Unit {
  const listed = availableItems.find((item) => item.productItemId === productItemId);
  return listed ?? { productItemId, barcode: '', sellingPrice };
}

/** Each unit sells at its own price: it joins the first like line of that price, or starts one. */
function linesFor(goods: Goods, units: Unit[], lines: readonly CartLine[]): CartLine[] {
  return [...Map.groupBy(units, (unit) => unit.sellingPrice)].map(([rate, group]) => {
    const target = lines.find((line) => canMerge(line, goods, rate));
    const addedIds = group.map((unit) => unit.productItemId);
    const productItemIds = [...(target?.productItemIds ?? []), ...addedIds];
    return priced({
      ...goods,
      id: target?.id ?? newId(),
      productItemIds,
      chosenItemIds: [...(target ? chosenUnitsOf(target) : []), ...addedIds],
      barcode: target?.barcode || goods.barcode || group[0]?.barcode || '',
      quantity: productItemIds.length,
      rate,
      addedAt: target?.addedAt ?? timestamp(),
    });
  });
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
  return { lines: [line], message: `Added ${productName}.` };
}

export function resize(
  line: CartLine,
  quantity: number,
  available: readonly AvailableItem[],
  lines: readonly CartLine[],
  held: ReadonlySet<string>,
): LineChange {
  if (line.lineType === 'MANUAL') {
    return isAboveZero(quantity)
      ? { lines: [priced({ ...line, quantity })], message: `Quantity updated to ${quantity}.` }
      : { refusal: 'Quantity must be greater than zero.' };
  }
  if (!Number.isInteger(quantity)) {
    return { refusal: NOT_WHOLE };
  }
  if (quantity < 1) {
    return { refusal: 'Quantity must be at least 1.' };
  }
  if (line.sellOverride && quantity !== 1) {
    return { refusal: 'A damaged physical item must remain a single exact item.' };
  }
  if (quantity === line.quantity) {
    return { lines: [line], message: 'Quantity unchanged.' };
  }
  const message = `Quantity updated to ${quantity}.`;
  if (quantity < line.quantity) {
    return { lines: [withItems(line, line.productItemIds.slice(0, quantity))], message };
  }
  const hasOtherPrice = (item: AvailableItem) => Number(!amountsEqual(item.sellingPrice, line.rate));
  const samePriceFirst = available.toSorted((first, second) => hasOtherPrice(first) - hasOtherPrice(second));
  const added = freeItems(samePriceFirst, held, quantity - line.quantity);
  return line.quantity + added.length < quantity
    ? { refusal: `Only ${line.quantity + added.length} items available.` }
    : { lines: linesFor({ ...line, barcode: '' }, added, [line, ...lines]), message };
}

function freeItems(items: readonly AvailableItem[], held: ReadonlySet<string>, count: number): AvailableItem[] {
  return items.filter((item) => !held.has(item.productItemId)).slice(0, count);
}

function canMerge(line: CartLine, goods: Goods, rate: number): boolean {
  return (
    line.skuId === goods.skuId &&
    amountsEqual(line.rate, rate) &&
    line.originalStockStatus === goods.originalStockStatus &&
    line.sellOverride === goods.sellOverride
  );
}

function isAboveZero(value: number): boolean {
  return Number.isFinite(value) && value > 0;
}
