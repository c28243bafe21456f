import type { CloudState, SyncStatus } from '../sync/sync-status.ts';
import { installationModeFromLocal, type OperationMode, type TerminalRole } from './configuration.ts';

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

/** An Additional System needs no cloud link of its own: the Main / Host synchronizes what is done there. */
export function shownCloudState(status: ShopInfrastructureStatus): CloudState | 'VIA_HOST' {
  return installationModeFromLocal(status) === 'ADDITIONAL' ? 'VIA_HOST' : status.cloud;
}
