import { execute, queryValue } from './connection.ts';

// `sync_state` holds a database's durable markers: those of the cloud sync and those of first-run setup.

/** Set from a restore until the cloud has been read to its end. */
export const RESTORED_KEY = 'restored_since_last_sync';

export function readSyncState(key: string): string | null {
  return queryValue<string>('SELECT value FROM sync_state WHERE key = ?', [key]) ?? null;
}

export function writeSyncState(key: string, value: string): void {
  execute(
    `INSERT INTO sync_state (key, value, updated_at) VALUES (?, ?, ?)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`,
    [key, value, Date.now()],
  );
}
