import type { CloudConnectionResult, SyncStatus } from '#common/network/infrastructure-status';

export interface SyncEngine {
  stop(): void;
  status(): SyncStatus;
  syncNow(): Promise<SyncStatus>;
  requestAutomaticSync(reason: string): Promise<SyncStatus>;
  testConnection(): Promise<CloudConnectionResult>;
  retryFailed(): number;
}

export const NO_SYNC_STATUS: SyncStatus = {
  enabled: false,
  cloud: 'NOT_CONFIGURED',
  lastSuccessfulSync: null,
  lastPushAt: null,
  lastPullAt: null,
  lastError: null,
  pendingChanges: 0,
  failedChanges: 0,
  running: false,
  progress: { phase: 'IDLE', uploaded: 0, downloaded: 0, applied: 0 },
  bootstrap: {
    state: 'NOT_REQUIRED',
    cloudDataDetected: null,
    restoredRecords: 0,
    message: 'Cloud synchronization is not owned by this terminal.',
  },
  backendDependency: null,
};
