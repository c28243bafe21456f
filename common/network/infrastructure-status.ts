import type { SyncStatus } from '../sync/sync-status.ts';
import type { OperationMode, TerminalRole } from './configuration.ts';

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
