export type OperationMode = 'SINGLE_TERMINAL' | 'MULTI_TERMINAL';
export type TerminalRole = 'GENERAL' | 'HUB' | 'BILLING' | 'PAYMENT' | 'DELIVERY';

export interface SyncProgress {
  phase: 'IDLE' | 'PUSHING' | 'PULLING' | 'APPLYING' | 'COMPLETE' | 'ERROR';
  uploaded: number;
  downloaded: number;
  applied: number;
}

/** The check of a fresh database against the cloud service. */
export interface CloudBootstrapStatus {
  state: 'NOT_REQUIRED' | 'DETECTING' | 'NEW_SHOP' | 'RESTORING' | 'RESTORED' | 'WAITING_FOR_CLOUD';
  cloudDataDetected: boolean;
  restoredRecords: number;
  message: string | null;
}

export interface SyncStatus {
  enabled: boolean;
  cloud: 'ONLINE' | 'OFFLINE' | 'NOT_CONFIGURED';
  lastSuccessfulSync: number | null;
  lastPushAt: number | null;
  lastPullAt: number | null;
  lastError: string | null;
  pendingChanges: number;
  failedChanges: number;
  running: boolean;
  progress: SyncProgress;
  bootstrap: CloudBootstrapStatus;
  backendDependency: string | null;
}

export interface ShopInfrastructureStatus extends SyncStatus {
  operationMode: OperationMode;
  terminalRole: TerminalRole;
  hubMode: 'RUNNING' | 'STOPPED';
  connection: 'NOT_REQUIRED' | 'CONNECTED' | 'RECONNECTING' | 'DISCONNECTED';
  hubHost: string;
  hubPort: number;
  restartRequired: boolean;
  hubError: string | null;
}
