import { execute, queryValue } from '#core/database/connection';

type Marker = 'employee_login_initialized' | 'first_run_setup_completed';

export function hasMarker(marker: Marker): boolean {
  return queryValue<string>('SELECT value FROM sync_state WHERE key = ?', [marker]) === '1';
}

export function setMarker(marker: Marker): void {
  execute(
    `INSERT INTO sync_state (key, value, updated_at) VALUES (?, '1', ?)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`,
    [marker, Date.now()],
  );
}
