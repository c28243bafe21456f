/*
 * Seeds the markers that hold the cloud cursor, the times of the last pull, push and success, and
 * the last error.
 */
import type { Migration } from './migration.ts';
import { seedEmptySyncMarkers } from './steps/sync-state.ts';

export const migration071CloudSyncPullState: Migration = {
  version: 71,
  name: 'cloud-sync-pull-state',
  up(database) {
    seedEmptySyncMarkers(database, [
      'cloud_cursor',
      'last_pull_at',
      'last_push_at',
      'last_successful_sync_at',
      'last_sync_error',
    ]);
  },
};
