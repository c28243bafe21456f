/*
 * Replaces the table of item state events with one whose CHECK accepts a wider set of states. Old
 * rows are copied, and their new state is worked out from the old state and the free text of the
 * reason.
 */
import type { Migration } from './migration.ts';
import { STATE_EVENT_INDEXES } from './steps/item-state-events.ts';
import { rebuildNewTableFirst, unchangedColumns } from './steps/rebuild-table.ts';

export const migration043ProductItemLifecycleStatus: Migration = {
  version: 43,
  name: 'product item lifecycle status',
  up(database) {
    // The first matching WHEN wins, so 'Lost after damage' becomes DAMAGED, not LOST. A reason
    // that matches no pattern ends as OTHER, and the copy produces no SOLD rows.
    rebuildNewTableFirst(database, {
      table: 'inventory_product_item_state_events',
      version: 43,
      columns: `
        id TEXT PRIMARY KEY NOT NULL,
        product_item_id TEXT NOT NULL REFERENCES product_items (id) ON DELETE RESTRICT,
        movement_id TEXT REFERENCES inventory_stock_movements (id) ON DELETE RESTRICT,
        state TEXT NOT NULL CHECK (state IN ('AVAILABLE', 'DAMAGED', 'LOST', 'THEFT', 'OTHER', 'SOLD')),
        reason TEXT NOT NULL,
        created_at INTEGER NOT NULL`,
      values: {
        ...unchangedColumns('id', 'product_item_id', 'movement_id', 'reason', 'created_at'),
        state: `
          CASE
            WHEN state = 'AVAILABLE' THEN 'AVAILABLE'
            WHEN UPPER(reason) LIKE '%DAMAGE%' THEN 'DAMAGED'
            WHEN UPPER(reason) LIKE '%LOST%' THEN 'LOST'
            WHEN UPPER(reason) LIKE '%THEFT%' THEN 'THEFT'
            ELSE 'OTHER'
          END`,
      },
    });
    // SQLite drops a table's indexes together with the table, so they are created after the
    // rebuild.
    database.exec(STATE_EVENT_INDEXES);
  },
};
