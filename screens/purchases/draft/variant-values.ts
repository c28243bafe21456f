import { proposeSellingPrice } from '#common/catalogue/round-to-nine';
import { type PriceSource, sellingFollows } from '#common/catalogue/two-way-pricing';
import { roundMoney } from '#common/money';
import { sum } from '#common/plain-values';

export type ValueField = 'quantity' | 'purchasePrice' | 'marginPercent' | 'sellingPrice';

/** The four figures that are typed for something bought. */
export interface VariantValues extends Record<ValueField, number> {
  priceSource?: PriceSource;
}

/**
 * The values after one was typed. A selling price that was typed or stored stays, and moves the margin, which goes below
 * 0 for a sale at a loss.
 */
export function withTypedValue<Values extends VariantValues>(values: Values, field: ValueField, value: number): Values {
  const typed = { ...values, [field]: value };
  const { purchasePrice, marginPercent, sellingPrice } = typed;
  if (field === 'marginPercent' || (field === 'purchasePrice' && sellingFollows(values))) {
    return { ...typed, sellingPrice: proposeSellingPrice(purchasePrice, marginPercent), priceSource: 'PURCHASE' };
  }
  if (field === 'quantity' || purchasePrice === 0) {
    return typed;
  }
  const margin = roundMoney(((sellingPrice - purchasePrice) / purchasePrice) * 100);
  return { ...typed, marginPercent: margin, priceSource: null };
}

/** What falls to one position when whole pieces are split evenly and the first positions take the remainder. */
export function evenShare(quantity: number, count: number, position: number): number {
  const pieces = Math.max(0, Math.floor(quantity) || 0);
  return Math.floor(pieces / count) + (position < pieces % count ? 1 : 0);
}

export function quantityOf(items: readonly { quantity: number }[]): number {
  return sum(items, (item) => item.quantity);
}
