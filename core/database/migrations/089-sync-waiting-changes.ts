/*
 * Creates a store for sync changes that cannot be applied yet, with at most one row per table and
 * entity. The partial index covers just the rows that have a problem.
 */
import type { Migration } from './migration.ts';

export const migration089SyncWaitingChanges: Migration = {
  version: 89,
  name: 'sync-waiting-changes',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS sync_waiting_changes (
        position INTEGER PRIMARY KEY,
        table_name TEXT NOT NULL,
        entity_id TEXT NOT NULL,
        change_json TEXT NOT NULL,
        problem TEXT, -- null until every way to apply it has been tried
        UNIQUE (table_name, entity_id)
      );
      CREATE INDEX IF NOT EXISTS idx_sync_waiting_problems ON sync_waiting_changes (position) WHERE problem IS NOT NULL;
    `);
  },
};
