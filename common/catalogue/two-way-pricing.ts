import { roundMoney } from '#common/money';
import { proposeSellingPrice } from './round-to-nine.ts';

/** The price that was typed last. A change of the margin keeps it and moves the other one. */
export type PriceSource = 'PURCHASE' | 'SELLING';

export type LinkedPrice = 'purchasePrice' | 'marginPercent' | 'sellingPrice';

export interface LinkedPrices extends Record<LinkedPrice, number> {
  mrp: number;
  priceSource: PriceSource;
}

export function purchasePriceFromSelling(sellingPrice: number, marginPercent: number): number {
  return roundMoney(Math.max(0, sellingPrice) / (1 + Math.max(0, marginPercent) / 100));
}

/** The margin that two prices stand for, never below 0. */
export function marginBetween(purchasePrice: number, sellingPrice: number): number {
  return purchasePrice > 0 ? Math.max(0, ((sellingPrice - purchasePrice) / purchasePrice) * 100) : 0;
}

/** What else changes once one of the linked prices was typed. The MRP is only ever raised. */
export function followingPrices(prices: LinkedPrices, typed: LinkedPrice): Partial<LinkedPrices> {
  const sources = { purchasePrice: 'PURCHASE', sellingPrice: 'SELLING', marginPercent: prices.priceSource } as const;
  const priceSource = sources[typed];
  const derived =
    priceSource === 'SELLING'
      ? { purchasePrice: purchasePriceFromSelling(prices.sellingPrice, prices.marginPercent) }
      : { sellingPrice: proposeSellingPrice(prices.purchasePrice, prices.marginPercent) };
  const sellingPrice = derived.sellingPrice ?? prices.sellingPrice;
  return { priceSource, ...derived, ...(prices.mrp < sellingPrice ? { mrp: sellingPrice } : {}) };
}
