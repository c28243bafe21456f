import { followingPrices, type PriceSource } from '#common/catalogue/two-way-pricing';
import { sum } from '#common/plain-values';

export type ValueField = 'quantity' | 'purchasePrice' | 'marginPercent' | 'sellingPrice';

/** The four figures that are typed for something bought. */
export interface VariantValues extends Record<ValueField, number> {
  priceSource?: PriceSource;
}

/** The values after one was typed. */
export function withTypedValue<Values extends VariantValues>(values: Values, field: ValueField, value: number): Values {
  const typed = { ...values, [field]: value };
  return field === 'quantity' ? typed : { ...typed, ...followingPrices(typed, field) };
}

/** What falls to one position when whole pieces are split evenly and the first positions take the remainder. */
export function evenShare(quantity: number, count: number, position: number): number {
  const pieces = Math.max(0, Math.floor(quantity) || 0);
  return Math.floor(pieces / count) + (position < pieces % count ? 1 : 0);
}

export function quantityOf(items: readonly { quantity: number }[]): number {
  return sum(items, (item) => item.quantity);
}
