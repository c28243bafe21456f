import type { Database } from 'better-sqlite3';

/** Adds markers that are not set yet. A marker that exists keeps its value. */
export function seedEmptySyncMarkers(database: Database, keys: string[]): void {
  const insert = database.prepare(`INSERT OR IGNORE INTO sync_state (key, value, updated_at) VALUES (?, '', ?)`);
  const now = Date.now();
  for (const key of keys) {
    insert.run(key, now);
  }
}
