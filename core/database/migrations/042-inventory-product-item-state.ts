import type { Migration } from './migration.ts';
import { STATE_EVENT_INDEXES } from './steps/item-state-events.ts';

export const migration042InventoryProductItemState: Migration = {
  version: 42,
  name: 'inventory product item state',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS inventory_product_item_state_events (
        id TEXT PRIMARY KEY NOT NULL,
        product_item_id TEXT NOT NULL REFERENCES product_items (id) ON DELETE RESTRICT,
        movement_id TEXT NOT NULL REFERENCES inventory_stock_movements (id) ON DELETE RESTRICT,
        state TEXT NOT NULL CHECK (state IN ('AVAILABLE', 'ADJUSTED_OUT')),
        reason TEXT NOT NULL,
        created_at INTEGER NOT NULL
      );
      ${STATE_EVENT_INDEXES}
    `);
  },
};
