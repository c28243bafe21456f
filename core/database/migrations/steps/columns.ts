import type { Database } from 'better-sqlite3';

/** The current time as SQL makes it: whole seconds, in milliseconds. */
export const SQL_NOW = 'unixepoch() * 1000';

/** An id made inside SQL: 32 hexadecimal characters. */
export const SQL_RANDOM_ID = 'lower(hex(randomblob(16)))';

export const RECORD_ENVELOPE = `
  created_at INTEGER NOT NULL,
  updated_at INTEGER NOT NULL,
  created_by TEXT,
  updated_by TEXT,
  version INTEGER NOT NULL DEFAULT 1,
  sync_status TEXT NOT NULL DEFAULT 'PENDING' CHECK (sync_status IN ('PENDING', 'SYNCED', 'FAILED')),
  is_deleted INTEGER NOT NULL DEFAULT 0 CHECK (is_deleted IN (0, 1)),
  deleted_at INTEGER,
  deleted_by TEXT`;

export function tableExists(database: Database, table: string): boolean {
  return database.prepare(`SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?`).get(table) !== undefined;
}

export function columnsOf(database: Database, table: string): Set<string> {
  return new Set(database.prepare<[string], string>('SELECT name FROM pragma_table_info(?)').pluck().all(table));
}

/** Adds, in the order given, the columns that the table lacks. An existing column keeps its own definition. */
export function addMissingColumns(database: Database, table: string, definitions: Record<string, string>): void {
  const existing = columnsOf(database, table);
  for (const [column, definition] of Object.entries(definitions)) {
    if (!existing.has(column)) {
      database.exec(`ALTER TABLE ${table} ADD COLUMN ${column} ${definition}`);
    }
  }
}
