import type { ItemState } from '#common/inventory/stock-records';
import { recordItemState } from '#core/stock/item-state';
import { recordMovement } from '#core/stock/stock-ledger';
import type { InventoryItem } from './inventory-item.ts';
import { passCorrectedLabelOn } from './label-withdrawal.ts';

/** Books units against the item's own receipt, so that the change shows among the movements of its batch. */
export function bookAdjustment(item: InventoryItem, quantityDelta: number, notes: string, occurredAt: number): string {
  return recordMovement({
    productId: item.productId,
    productSkuId: item.productSkuId,
    movementType: 'ADJUSTMENT',
    quantityDelta,
    unitCost: item.cost,
    sourceType: item.sourceType,
    sourceId: item.sourceId,
    notes,
    occurredAt,
  });
}

/** Takes one item out of the available stock, or brings it back. Answers the movement's id. */
export function bookStateChange(item: InventoryItem, state: ItemState, notes: string, occurredAt = Date.now()): string {
  const movementId = bookAdjustment(item, state === 'AVAILABLE' ? 1 : -1, notes, occurredAt);
  recordItemState({ productItemId: item.id, state, reason: notes, movementId });
  if (state !== 'AVAILABLE') {
    passCorrectedLabelOn(item);
  }
  return movementId;
}
