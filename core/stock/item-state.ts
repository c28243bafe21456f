import type { ItemState } from '#common/inventory/stock-records';
import { execute, queryValue } from '#core/database/connection';
import { randomIdNear } from '#core/repositories/row-id';
import { itemStateSql } from './item-rules.ts';

interface ItemStateChange {
  productItemId: string;
  state: ItemState;
  reason: string;
  /** The ledger movement that goes with the change, where there is one. */
  movementId: string | null;
}

/**
 * The only writer of the state history. An event is always stamped later than the item's previous one, so that two
 * changes within one millisecond, or a clock that was set back, cannot bring an older state to the top.
 */
export function recordItemState({ productItemId, state, reason, movementId }: ItemStateChange): void {
  execute(
    `INSERT INTO inventory_product_item_state_events (id, product_item_id, movement_id, state, reason, created_at)
     SELECT @id, @productItemId, @movementId, @state, @reason, MAX(@now, COALESCE(MAX(created_at) + 1, 0))
     FROM inventory_product_item_state_events
     WHERE product_item_id = @productItemId`,
    {
      id: randomIdNear(movementId ?? productItemId),
      productItemId,
      movementId,
      state,
      reason,
      now: Date.now(),
    },
  );
}

export function readItemState(productItemId: string): ItemState {
  return queryValue<ItemState>(`SELECT ${itemStateSql('?')}`, [productItemId]) ?? 'AVAILABLE';
}
