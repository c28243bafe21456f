/*
 * Creates a one-row context with the device id and a switch for suppressing the outbox, plus a
 * key-value table for sync state. It then puts capture triggers for inserts, updates and deletes
 * on the main business tables.
 */
import type { Migration } from './migration.ts';
import { createCaptureTriggers } from './steps/capture-triggers.ts';

/** Safe to run again: later migrations do so to restore the triggers of the tables they rebuild. */
export const migration050BusinessEntityOutbox: Migration = {
  version: 50,
  name: 'business-entity-outbox-capture',
  up(database) {
    // On a second run OR IGNORE leaves the context row alone, so an assigned device id and the
    // suppress flag survive. On the first run the defaults apply: 'UNASSIGNED' and 0.
    database.exec(`
      CREATE TABLE IF NOT EXISTS sync_runtime_context (
        id INTEGER PRIMARY KEY CHECK (id = 1),
        device_id TEXT NOT NULL DEFAULT 'UNASSIGNED',
        suppress_outbox INTEGER NOT NULL DEFAULT 0 CHECK (suppress_outbox IN (0, 1))
      );
      INSERT OR IGNORE INTO sync_runtime_context (id) VALUES (1);

      CREATE TABLE IF NOT EXISTS sync_state (
        key TEXT PRIMARY KEY NOT NULL,
        value TEXT NOT NULL,
        updated_at INTEGER NOT NULL
      );
    `);
    createCaptureTriggers(database, ['insert', 'update', 'delete'], {
      masters: 'updated_at',
      products: 'updated_at',
      product_skus: 'updated_at',
      suppliers: 'updated_at',
      purchases: 'updated_at',
      purchase_items: 'updated_at',
      purchase_expenses: 'updated_at',
      inventory_stock_movements: 'created_at',
      shop_profiles: 'updated_at',
    });
  },
};
