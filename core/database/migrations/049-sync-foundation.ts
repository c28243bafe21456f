/*
 * Creates the two ledgers of synchronisation. The outbox holds local changes with their payload,
 * delivery status and retry times, and the inbox records which incoming events have been
 * processed.
 */
import type { Migration } from './migration.ts';

export const migration049SyncFoundation: Migration = {
  version: 49,
  name: 'shop-infrastructure-sync-foundation',
  up(database) {
    // The ready index starts with status and next_attempt_at, which suits a search for pending
    // rows that are due, oldest first. In the inbox event_id is the primary key, so recording the
    // same event twice fails, unless the insert handles the conflict.
    database.exec(`
      CREATE TABLE IF NOT EXISTS sync_outbox (
        id TEXT PRIMARY KEY NOT NULL,
        entity_type TEXT NOT NULL,
        entity_id TEXT NOT NULL,
        operation TEXT NOT NULL CHECK (operation IN ('CREATE', 'UPDATE', 'DELETE')),
        payload_json TEXT NOT NULL,
        version INTEGER NOT NULL DEFAULT 1,
        origin_device_id TEXT NOT NULL,
        status TEXT NOT NULL DEFAULT 'PENDING' CHECK (status IN ('PENDING', 'SYNCING', 'SYNCED', 'FAILED')),
        attempt_count INTEGER NOT NULL DEFAULT 0,
        last_attempt_at INTEGER,
        next_attempt_at INTEGER,
        last_error TEXT,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL,
        synced_at INTEGER
      );
      CREATE INDEX IF NOT EXISTS idx_sync_outbox_ready ON sync_outbox (status, next_attempt_at, created_at);
      CREATE INDEX IF NOT EXISTS idx_sync_outbox_entity ON sync_outbox (entity_type, entity_id, version);

      CREATE TABLE IF NOT EXISTS sync_inbox (
        event_id TEXT PRIMARY KEY NOT NULL,
        source TEXT NOT NULL,
        entity_type TEXT NOT NULL,
        entity_id TEXT NOT NULL,
        version INTEGER NOT NULL,
        processed_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS idx_sync_inbox_entity ON sync_inbox (entity_type, entity_id, version);
    `);
  },
};
