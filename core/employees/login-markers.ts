import { readSyncState, writeSyncState } from '#core/database/sync-state';

type Marker = 'employee_login_initialized' | 'first_run_setup_completed';

export function hasMarker(marker: Marker): boolean {
  return readSyncState(marker) === '1';
}

export function setMarker(marker: Marker): void {
  writeSyncState(marker, '1');
}
