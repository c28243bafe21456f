import { roundMoney } from '#common/money';
import { proposeSellingPrice } from './round-to-nine.ts';

/** The price from which the other one was calculated. Without it both were typed or stored, and stay. */
export type PriceSource = 'PURCHASE' | 'SELLING' | null;

export type LinkedPrice = 'purchasePrice' | 'marginPercent' | 'sellingPrice';

export interface LinkedPrices extends Record<LinkedPrice, number> {
  priceSource?: PriceSource;
}

function purchasePriceFromSelling(sellingPrice: number, marginPercent: number): number {
  return roundMoney(Math.max(0, sellingPrice) / (1 + Math.max(0, marginPercent) / 100));
}

/** The margin that two prices stand for, never below 0. */
export function marginBetween(purchasePrice: number, sellingPrice: number): number {
  return purchasePrice > 0 ? roundMoney(Math.max(0, ((sellingPrice - purchasePrice) / purchasePrice) * 100)) : 0;
}

/** Whether a typed purchase price changes the selling price. */
export function sellingFollows({ sellingPrice, priceSource }: Pick<LinkedPrices, 'sellingPrice' | 'priceSource'>) {
  return sellingPrice === 0 || priceSource === 'PURCHASE';
}

/** What else changes once one of the linked prices was typed. */
export function followingPrices(prices: LinkedPrices, typed: LinkedPrice): Partial<LinkedPrices> {
  const { purchasePrice, marginPercent, sellingPrice, priceSource } = prices;
  if (typed !== 'purchasePrice' && (priceSource === 'SELLING' || purchasePrice === 0)) {
    return { priceSource: 'SELLING', purchasePrice: purchasePriceFromSelling(sellingPrice, marginPercent) };
  }
  if (typed === 'marginPercent' || (typed === 'purchasePrice' && sellingFollows(prices))) {
    return { priceSource: 'PURCHASE', sellingPrice: proposeSellingPrice(purchasePrice, marginPercent) };
  }
  // A price that was emptied tells no margin, and the other is then calculated with the one before.
  return { priceSource: null, ...(purchasePrice > 0 && { marginPercent: marginBetween(purchasePrice, sellingPrice) }) };
}

/** The MRP is only ever raised. */
export function followingPricesWithMrp(prices: LinkedPrices & { mrp: number }, typed: LinkedPrice) {
  const following = followingPrices(prices, typed);
  const { mrp, sellingPrice } = { ...prices, ...following };
  return mrp < sellingPrice ? { ...following, mrp: sellingPrice } : following;
}
