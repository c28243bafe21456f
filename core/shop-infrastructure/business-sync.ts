/*
 * Builds the cloud sync engine of one computer and brings it up. `configureBusinessSync` has to
 * come first: it gives the entity service its device and shop, then hands the same service to the
 * engine. `startOwnedSync` takes that pair through the rest, which is the cloud's answer, the
 * seeding and the start, in this order.
 */
import { NO_OPEN_CHANGES, type SyncStatus } from '#common/sync/sync-status';
import { isDatabaseOpen } from '#core/database/connection';
import { log } from '#core/logging/log';
import { type InstallationIdentity, InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { UnavailableBusinessCloudAdapter } from '#core/sync/business-cloud-adapter';
import type { BusinessEntitySyncService } from '#core/sync/business-entity-sync-service';
import { BusinessSyncEngine } from '#core/sync/business-sync-engine';
import { HostedBusinessCloudAdapter } from '#core/sync/hosted-business-cloud-adapter';
import { SyncOutboxService } from '#core/sync/sync-outbox-service';

/**
 * The manager's `status()` falls back to this while it holds no engine, so its callers find the
 * same fields with or without one.
 */
export const NO_SYNC_STATUS: SyncStatus = {
  enabled: false,
  cloud: 'NOT_CONFIGURED',
  lastSuccessfulSync: null,
  lastPushAt: null,
  lastPullAt: null,
  lastError: null,
  unreachable: false,
  ...NO_OPEN_CHANGES,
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

/** Every computer gets an engine, but only that of the cloud link's owner ever runs. */
export function configureBusinessSync(
  identity: InstallationIdentity,
  ownsCloud: boolean,
  entities: BusinessEntitySyncService,
): BusinessSyncEngine {
  const { deviceId, shopId, cloudConfigId, cloudConfigVersion } = identity;
  entities.initialize(deviceId, { shopId, cloudConfigId, cloudConfigVersion });
  const adapter = ownsCloud ? hostedAdapter(identity) : new UnavailableBusinessCloudAdapter();
  return new BusinessSyncEngine(ownsCloud, new SyncOutboxService(), adapter, entities);
}

/** Asks the cloud before anything is queued for it, so that a fresh database is restored rather than uploaded. */
export async function startOwnedSync(
  engine: BusinessSyncEngine,
  entities: BusinessEntitySyncService,
  deviceId: string,
): Promise<void> {
  // A rejection here leaves before the seeding, so nothing is queued, and it fails the start of
  // the mode that awaits it.
  log.info('[CloudBootstrap] Startup result', await engine.prepareFreshDatabaseBootstrap());
  // A quit does not wait for the cloud's answer.
  if (isDatabaseOpen()) {
    entities.seedExisting(deviceId);
    engine.start();
  }
}

function hostedAdapter({
  cloudConfigId,
  cloudConfigVersion,
  cloudConfig,
}: InstallationIdentity): HostedBusinessCloudAdapter {
  const store = InstallationIdentityStore.getInstance();
  // The credential goes in as a function, so the store is asked again at each call. The ids and
  // names beside it are read once, and a change to them needs a new adapter.
  return new HostedBusinessCloudAdapter(undefined, () => store.getDeviceCredential(), {
    cloudConfigId,
    configVersion: cloudConfigVersion,
    projectId: cloudConfig.projectId,
    environment: cloudConfig.environment,
  });
}
