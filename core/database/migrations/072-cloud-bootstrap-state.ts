/*
 * Seeds one more sync marker, which records whether the cloud bootstrap has completed.
 */
import type { Migration } from './migration.ts';
import { seedEmptySyncMarkers } from './steps/sync-state.ts';

export const migration072CloudBootstrapState: Migration = {
  version: 72,
  name: 'cloud-bootstrap-state',
  up(database) {
    seedEmptySyncMarkers(database, ['cloud_bootstrap_completed']);
  },
};
