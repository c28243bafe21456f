/**
 * Finds an item's newest state event, with ties broken by id, and the events of a movement.
 */
export const STATE_EVENT_INDEXES = `
  CREATE INDEX IF NOT EXISTS ix_inventory_item_state_latest
    ON inventory_product_item_state_events (product_item_id, created_at DESC, id DESC);
  CREATE INDEX IF NOT EXISTS ix_inventory_item_state_movement ON inventory_product_item_state_events (movement_id);`;
