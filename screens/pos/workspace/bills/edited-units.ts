// An edit cancels the sale that it replaces, so that sale's units are free for it, at the price that was paid.
import type { AvailableItem, LookupCandidate } from '#common/sales/lookup-candidate';
import type { BillSession, CartLine } from './bill-session';

export function soldLineOf({ editSourceItems }: BillSession, productItemId: string): CartLine | undefined {
  return editSourceItems.find((line) => line.productItemIds.includes(productItemId));
}

/** A damaged unit is sold only by its own barcode. */
export function withSoldUnits(
  { editSourceItems }: BillSession,
  skuId: string | null,
  available: readonly AvailableItem[],
  productItemId: string | null = null,
): AvailableItem[] {
  const sold = editSourceItems
    .filter((line) => line.skuId === skuId && (!line.sellOverride || productItemId !== null))
    .flatMap(({ productItemIds, barcode, rate }) =>
      productItemIds.map((id) => ({ productItemId: id, barcode, receivedAt: 0, sellingPrice: rate })),
    );
  return [...sold, ...available];
}

export function candidateFor(
  bill: BillSession,
  candidate: LookupCandidate,
  productItemId: string | null,
): LookupCandidate {
  const units = withSoldUnits(bill, candidate.skuId, candidate.availableItems, productItemId);
  const availableItems = units.filter((unit) => candidate.batchItemIds?.includes(unit.productItemId) ?? true);
  return { ...candidate, availableItems };
}
