import type { ExchangeableLine, ExchangeEligibility, ScannedGoods } from './exchange.ts';

export const ALREADY_RETURNED = 'This item has already been returned from this bill.';
export const NOT_COMPLETED = 'Original sale is not completed.';
export const NEVER_SOLD = 'No completed sale was found for this barcode.';

export function isAlreadyReturned(lines: ExchangeableLine[], { productItemId }: ScannedGoods): boolean {
  return productItemId !== null && !lines.some((line) => line.productItemIds.includes(productItemId));
}

/** Offered for a unit that is back already, the bill would refund it again in the name of another unit. */
export function withScannedGoods(bill: ExchangeEligibility, scanned: ScannedGoods): ExchangeEligibility {
  if (isAlreadyReturned(bill.items, scanned)) {
    throw new Error(ALREADY_RETURNED);
  }
  return { ...bill, scanned };
}
