import type { Migration } from './migration.ts';
import { FIRST_MASTER_TYPES, MASTER_INDEXES, masterColumns } from './steps/master-tables.ts';

export const migration003Masters: Migration = {
  version: 3,
  name: 'Create generic masters and master references',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS masters (${masterColumns(FIRST_MASTER_TYPES)});
      ${MASTER_INDEXES}

      CREATE TABLE IF NOT EXISTS master_references (
        id TEXT PRIMARY KEY NOT NULL,
        master_id TEXT NOT NULL REFERENCES masters (id) ON DELETE RESTRICT,
        entity_type TEXT NOT NULL,
        entity_id TEXT NOT NULL,
        field_name TEXT NOT NULL,
        created_at INTEGER NOT NULL,
        UNIQUE (master_id, entity_type, entity_id, field_name)
      );
      CREATE INDEX IF NOT EXISTS idx_master_references_master ON master_references (master_id);
      CREATE INDEX IF NOT EXISTS idx_master_references_entity ON master_references (entity_type, entity_id);
    `);
  },
};
