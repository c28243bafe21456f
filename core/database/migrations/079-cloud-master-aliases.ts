/*
 * Does for `masters` what version 78 does for SKUs: many remote ids may lead to one local record,
 * and an alias goes when that record is deleted.
 */
import type { Migration } from './migration.ts';

export const migration079CloudMasterAliases: Migration = {
  version: 79,
  name: 'cloud-master-aliases',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS sync_master_aliases (
        remote_master_id TEXT PRIMARY KEY NOT NULL,
        local_master_id TEXT NOT NULL REFERENCES masters (id) ON DELETE CASCADE,
        source TEXT NOT NULL,
        created_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS ix_sync_master_alias_local ON sync_master_aliases (local_master_id);
    `);
  },
};
