import { roundMoney } from '#common/money';
import { proposeSellingPrice } from './round-to-nine.ts';

/** The price from which the other one was calculated. Without it both were typed or stored, and stay. */
export type PriceSource = 'PURCHASE' | 'SELLING' | null;

export type LinkedPrice = 'purchasePrice' | 'marginPercent' | 'sellingPrice';

export interface LinkedPrices extends Record<LinkedPrice, number> {
  priceSource?: PriceSource;
}

export const DEFAULT_MARGIN = 40;

function purchasePriceFromSelling(sellingPrice: number, marginPercent: number): number {
  return roundMoney(Math.max(0, sellingPrice) / (1 + Math.max(0, marginPercent) / 100));
}

/** The margin that two prices stand for, below 0 for a sale at a loss. */
export function marginBetween(purchasePrice: number, sellingPrice: number): number {
  return purchasePrice > 0 ? roundMoney(((sellingPrice - purchasePrice) / purchasePrice) * 100) : 0;
}

/** A stored selling price was proposed if it is its margin's, rounded up. A typed one has the exact margin beside it. */
export function storedPriceSource({ purchasePrice, marginPercent, sellingPrice }: LinkedPrices): PriceSource {
  const isProposed =
    sellingPrice === proposeSellingPrice(purchasePrice, marginPercent) &&
    marginPercent !== marginBetween(purchasePrice, sellingPrice);
  return isProposed ? 'PURCHASE' : null;
}

/** What else changes once one of the linked prices was typed. A price that was typed or stored moves the margin. */
export function followingPrices(prices: LinkedPrices, typed: LinkedPrice): Partial<LinkedPrices> {
  const { purchasePrice, marginPercent, sellingPrice, priceSource } = prices;
  const sellingFollows = sellingPrice === 0 || priceSource === 'PURCHASE';
  if (typed === 'marginPercent' || (typed === 'purchasePrice' && sellingFollows)) {
    return { priceSource: 'PURCHASE', sellingPrice: proposeSellingPrice(purchasePrice, marginPercent) };
  }
  // A price that was emptied tells no margin, and is then proposed or calculated with this one.
  const margin = sellingPrice > 0 ? marginBetween(purchasePrice, sellingPrice) : DEFAULT_MARGIN;
  return { priceSource: null, ...(purchasePrice > 0 && { marginPercent: margin }) };
}

/** The same for goods that no bill tells the cost of: until it is typed, it is calculated from the selling price. */
export function followingStockPrices(prices: LinkedPrices, typed: LinkedPrice): Partial<LinkedPrices> {
  const { purchasePrice, marginPercent, sellingPrice, priceSource } = prices;
  return typed !== 'purchasePrice' && (priceSource === 'SELLING' || purchasePrice === 0)
    ? { priceSource: 'SELLING', purchasePrice: purchasePriceFromSelling(sellingPrice, marginPercent) }
    : followingPrices(prices, typed);
}

/** The MRP is only ever raised. */
export function followingPricesWithMrp(prices: LinkedPrices & { mrp: number }, typed: LinkedPrice) {
  const following = followingStockPrices(prices, typed);
  const { mrp, sellingPrice } = { ...prices, ...following };
  return mrp < sellingPrice ? { ...following, mrp: sellingPrice } : following;
}
