import type { OperationMode, TerminalRole } from './configuration.ts';

export interface SyncProgress {
  phase: 'IDLE' | 'PUSHING' | 'PULLING' | 'APPLYING' | 'COMPLETE' | 'ERROR';
  uploaded: number;
  downloaded: number;
  applied: number;
}

/** The check of a fresh database against the cloud service. */
export interface CloudBootstrapStatus {
  state: 'NOT_REQUIRED' | 'DETECTING' | 'NEW_SHOP' | 'RESTORING' | 'RESTORED' | 'WAITING_FOR_CLOUD';
  /** Null before the cloud service was asked. */
  cloudDataDetected: boolean | null;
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

export interface CloudConnectionResult {
  connected: boolean;
  projectId: string;
  message: string;
}

export type HubMode = 'RUNNING' | 'STOPPED';
export type HubConnectionState = 'CONNECTED' | 'RECONNECTING' | 'DISCONNECTED';

export interface HubTestResult {
  ok: true;
  message: string;
}

export interface ShopInfrastructureStatus extends SyncStatus {
  operationMode: OperationMode;
  terminalRole: TerminalRole;
  hubMode: HubMode;
  connection: 'NOT_REQUIRED' | HubConnectionState;
  hubHost: string | null;
  hubPort: number | null;
  restartRequired: boolean;
  hubError: string | null;
}
