import type { StockBatch } from '#common/inventory/stock-records';
import { compareText } from '#common/plain-values';
import type { SortDirection } from '#screens/shared/table/sorting';
import { sourceTypeLabel, stockStatus } from './stock-batch';

type Comparison = (left: StockBatch, right: StockBatch) => number;

function byText(textOf: (batch: StockBatch) => string): Comparison {
  return (left, right) => compareText(textOf(left).trim(), textOf(right).trim());
}

/** A missing number is lower than every other. */
function byNumber(numberOf: (batch: StockBatch) => number | null): Comparison {
  return (left, right) => (numberOf(left) ?? -Infinity) - (numberOf(right) ?? -Infinity) || 0;
}

function bySizeOrder({ sizeDisplayOrder: left }: StockBatch, { sizeDisplayOrder: right }: StockBatch): number {
  return left === null || right === null ? 0 : left - right;
}

const byColor = byText((batch) => batch.colorName ?? '');
const bySizeName = byText((batch) => batch.sizeName ?? batch.skuLabel);

const COMPARISONS = {
  product: byText((batch) => batch.productName),
  type: byText(sourceTypeLabel),
  date: byNumber((batch) => batch.sourceTimestamp || null),
  supplier: byText((batch) => batch.supplierName ?? 'Opening Stock'),
  variant: (left, right) => byColor(left, right) || bySizeOrder(left, right) || bySizeName(left, right),
  available: byNumber((batch) => batch.availableQuantity),
  purchasePrice: byNumber((batch) => batch.purchaseCost),
  sellingPrice: byNumber((batch) => batch.sellingPrice),
  margin: byNumber((batch) => batch.marginPercent),
  profit: byNumber((batch) => batch.potentialProfit),
  status: byNumber((batch) => stockStatus(batch).rank),
} satisfies Record<string, Comparison>;

export type BatchSortField = keyof typeof COMPARISONS;

/** Equal batches stay equal in both directions, so they keep the order in which they were loaded. */
export function batchComparison(field: BatchSortField, direction: SortDirection): Comparison {
  const compare = COMPARISONS[field];
  return direction === 'ASC' ? compare : (left, right) => compare(right, left);
}
