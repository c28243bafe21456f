import type { MultiSystemConfiguration } from '../../network/configuration.ts';
import type { HubTestResult, ShopInfrastructureStatus } from '../../network/infrastructure-status.ts';
import type { CloudConnectionResult, SyncStatus } from '../../sync/sync-status.ts';
import type { OkEnvelope } from '../ok-envelope.ts';

export interface CloudSyncApi {
  getStatus(): ShopInfrastructureStatus;
  testConnection(): OkEnvelope<CloudConnectionResult>;
  testHubConnection(): OkEnvelope<HubTestResult>;
  /** A run that fails is still answered with `ok`: the status tells of the failure. */
  syncNow(): OkEnvelope<SyncStatus>;
  retryFailed(): OkEnvelope<{ retried: number }>;
  publishDemoEvent(): OkEnvelope<{ eventId: string }>;
  /** With the connection key as plain text, so that it can be copied to another computer. */
  getLocalConfiguration(): MultiSystemConfiguration | null;
  configureLocal(input: MultiSystemConfiguration): OkEnvelope<ShopInfrastructureStatus>;
}
