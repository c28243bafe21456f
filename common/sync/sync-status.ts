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

/** Pulled changes that clash with this database. Every sync tries them again. */
export interface UnappliedChanges {
  count: number;
  /** A sentence for each of the first few. */
  problems: string[];
}

export interface OpenChanges {
  pendingChanges: number;
  failedChanges: number;
  unappliedChanges: UnappliedChanges;
}

export const NO_OPEN_CHANGES: OpenChanges = {
  pendingChanges: 0,
  failedChanges: 0,
  unappliedChanges: { count: 0, problems: [] },
};

export interface SyncStatus extends OpenChanges {
  /** This computer owns the cloud link. */
  enabled: boolean;
  cloud: CloudState;
  lastSuccessfulSync: number | null;
  lastPushAt: number | null;
  lastPullAt: number | null;
  /** Empty or null when there is none. */
  lastError: string | null;
  /** The latest failure was that the service did not answer, or could not serve. */
  unreachable: boolean;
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
