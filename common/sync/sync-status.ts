export type CloudState = 'ONLINE' | 'OFFLINE' | 'NOT_CONFIGURED';

type SyncPhase = 'IDLE' | 'PUSHING' | 'PULLING' | 'APPLYING' | 'COMPLETE' | 'ERROR';

/** The counts of the latest cycle or start-up restore. */
export interface SyncProgress {
  phase: SyncPhase;
  uploaded: number;
  downloaded: number;
  applied: number;
}

export type BootstrapState = 'NOT_REQUIRED' | 'DETECTING' | 'NEW_SHOP' | 'RESTORING' | 'RESTORED' | 'WAITING_FOR_CLOUD';

/** How a database's first meeting with the shop's cloud went. */
export interface CloudBootstrap {
  state: BootstrapState;
  /** Null before the cloud has answered. */
  cloudDataDetected: boolean | null;
  restoredRecords: number;
  message: string;
}

export interface SyncStatus {
  /** This computer owns the cloud link. */
  enabled: boolean;
  cloud: CloudState;
  lastSuccessfulSync: number | null;
  lastPushAt: number | null;
  lastPullAt: number | null;
  /** Empty or null when there is none. */
  lastError: string | null;
  pendingChanges: number;
  failedChanges: number;
  running: boolean;
  progress: SyncProgress;
  bootstrap: CloudBootstrap;
  backendDependency: string | null;
}

export type SyncReason = 'STARTUP' | 'INTERVAL' | 'FOCUS' | 'RESUME' | 'LOCAL_CHANGE';

export interface CloudConnectionResult {
  connected: true;
  projectId: string;
  message: string;
}
