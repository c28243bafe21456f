import type { ItemState } from '#common/inventory/stock-records';
import { roundMoney } from '#common/money';
import type { SaleOrigin } from '#common/sales/bill';

/** A unit sells only in the state that the cashier saw, and a damaged one only by override. */
export function isAcceptedSaleOrigin(status: ItemState, claimed: SaleOrigin, sellOverride: boolean): boolean {
  return status === claimed && sellOverride === (claimed === 'DAMAGED');
}

/** A damaged unit left the stock when it was marked damaged, so only the available ones move the ledger. */
export function availableImpactForSale(states: ItemState[]): number {
  return states.filter((state) => state === 'AVAILABLE').length;
}

/** A unit sells at the price that the till displayed, whatever its SKU costs by now. */
export function resolvedPosSalePrice(displayedPrice: unknown): number {
  const price = Number(displayedPrice);
  if (!Number.isFinite(price) || price < 0) {
    throw new Error('The displayed item price is invalid. Refresh the bill.');
  }
  return roundMoney(price);
}
