import { roundMoney } from '#common/money';
import { sum } from '#common/plain-values';
import type { DiscountType, TaxMode } from './bill.ts';

export interface BillDiscount {
  discountType: DiscountType;
  discountValue: number;
}

export interface PriceableLine {
  quantity: number;
  unitPrice: number;
  taxRate: number;
  taxMode: TaxMode;
}

export interface LineAmounts {
  /** Quantity times unit price, not rounded. */
  gross: number;
  discount: number;
  tax: number;
  total: number;
}

export interface BillPricing<Line> {
  lines: (Line & LineAmounts)[];
  subtotal: number;
  discountAmount: number;
  taxableAmount: number;
  taxAmount: number;
  grandTotal: number;
}

/**
 * The figures of a bill: each line is rounded to paise, and the totals are the sums of the lines.
 * A discount above the subtotal counts as the subtotal, so that a cart can be priced while it is being changed;
 * `discountRefusal` tells whether a bill may be made with it.
 */
export function priceBill<Line extends PriceableLine>(
  lines: readonly Line[],
  discount?: BillDiscount | null,
): BillPricing<Line> {
  const subtotal = roundedSum(lines.map(grossOf));
  const discountAmount = Math.min(subtotal, requestedDiscount(subtotal, discount));
  const shares = spreadDiscount(lines.map(grossOf), subtotal, discountAmount);
  const isFree = discountAmount === subtotal;
  const pricedLines = lines.map((line, index) => ({
    ...line,
    ...lineAmounts(line, shares[index] ?? 0, isFree),
  }));
  return {
    lines: pricedLines,
    subtotal,
    discountAmount,
    taxableAmount: roundMoney(subtotal - discountAmount),
    taxAmount: roundedSum(pricedLines.map((line) => line.tax)),
    grandTotal: roundedSum(pricedLines.map((line) => line.total)),
  };
}

/** Why a bill of this subtotal cannot take the discount, or null when it can. */
export function discountRefusal(subtotal: number, discount?: BillDiscount | null): string | null {
  const type: string | null = discount?.discountType ?? null;
  const value = discount?.discountValue ?? 0;
  const isKnownType = type === null || type === 'PERCENTAGE' || type === 'FIXED_AMOUNT';
  if (!isKnownType || !Number.isFinite(value) || value < 0 || (type === 'PERCENTAGE' && value > 100)) {
    return 'Enter a valid discount.';
  }
  return requestedDiscount(subtotal, discount) > subtotal ? 'Discount cannot exceed the subtotal.' : null;
}

function requestedDiscount(subtotal: number, discount?: BillDiscount | null): number {
  const value = discount?.discountValue ?? 0;
  switch (discount?.discountType) {
    case 'PERCENTAGE':
      return roundMoney((subtotal * value) / 100);
    case 'FIXED_AMOUNT':
      return roundMoney(value);
    default:
      return 0;
  }
}

/** Shares in proportion to the grosses. The largest line takes the paise that rounding leaves over. */
function spreadDiscount(grosses: number[], subtotal: number, discountAmount: number): number[] {
  const keptFraction = subtotal > 0 ? (subtotal - discountAmount) / subtotal : 0;
  const shares = grosses.map((gross) => roundMoney(gross * (1 - keptFraction)));
  const leftOver = discountAmount - roundedSum(shares);
  const largest = grosses.indexOf(Math.max(...grosses));
  return shares.map((share, index) => (index === largest ? roundMoney(share + leftOver) : share));
}

function lineAmounts(line: PriceableLine, discount: number, isFree: boolean): LineAmounts {
  const gross = grossOf(line);
  // A gross with a fraction of a paisa can miss its rounded discount on either side.
  const discounted = isFree ? 0 : Math.max(0, roundMoney(gross - discount));
  if (line.taxMode === 'INCLUSIVE') {
    const includedTax = roundMoney(discounted - discounted / (1 + line.taxRate / 100));
    return { gross, discount, tax: includedTax, total: discounted };
  }
  const addedTax = roundMoney((discounted * line.taxRate) / 100);
  return {
    gross,
    discount,
    tax: addedTax,
    total: roundMoney(discounted + addedTax),
  };
}

function grossOf(line: PriceableLine): number {
  return line.quantity * line.unitPrice;
}

function roundedSum(amounts: number[]): number {
  return roundMoney(sum(amounts, (amount) => amount));
}
