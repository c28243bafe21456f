/*
 * Holds the parts that run in the current installation mode and moves the computer from one mode
 * to the next. Starts, stops and changes pass through one lifecycle chain, so they do not overlap,
 * and `requireActive` turns other work away meanwhile. A change is checked in full, then the old
 * parts stop, the files are saved and the new parts start from those files. If that fails, the old
 * files are put back and started the same way.
 */
import { randomUUID } from 'node:crypto';
import { messageOf } from '#common/failure-text';
import {
  type ConnectionDetails,
  type InstallationMode,
  installationModeFromLocal,
  type MultiSystemConfiguration,
  type ShopInfrastructureConfig,
} from '#common/network/configuration';
import type { HubTestResult, ShopInfrastructureStatus } from '#common/network/infrastructure-status';
import type { CloudConnectionResult, SyncReason, SyncStatus } from '#common/sync/sync-status';
import { requireWritable } from '#core/database/connection';
import { type Installation, requireInstallation } from '#core/erp-login/installation';
import { resolveShopInfrastructureConfig } from '#core/installation/infrastructure-config';
import { checkedSetting, settingOfMode } from '#core/installation/mode-settings';
import { LocalHubClient } from '#core/local-hub/local-hub-client';
import { LocalHubServer } from '#core/local-hub/local-hub-server';
import { log } from '#core/logging/log';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { singleInstance } from '#core/platform/single-instance';
import { BusinessEntitySyncService } from '#core/sync/business-entity-sync-service';
import type { BusinessSyncEngine } from '#core/sync/business-sync-engine';
import { configureBusinessSync, NO_SYNC_STATUS, startOwnedSync } from './business-sync.ts';
import { withProvenHost } from './host-probe.ts';
import { LifecycleChain } from './lifecycle-chain.ts';
import { SavedMode } from './saved-mode.ts';
import { ShopRouter } from './shop-router.ts';
import { HubTransactionGateway, LocalTransactionGateway, type TransactionGateway } from './transaction-gateway.ts';

function hubNotRunning({ hubPort }: ShopInfrastructureConfig): string {
  return `Local Hub is not running. Check that port ${hubPort} is free, then use Save & Apply.`;
}

/** Turns this computer's installation mode into running parts: the cloud sync, and the hub's server or client. */
export class ShopInfrastructureManager extends ShopRouter {
  private readonly savedMode = new SavedMode();
  private readonly lifecycle = new LifecycleChain();
  /**
   * One service for the life of the manager. Each start initializes it again and hands it to a new
   * engine.
   */
  private readonly entities = new BusinessEntitySyncService();
  /**
   * Set early in a start, so a value here does not prove that the hub or the gateway came up.
   */
  private config: ShopInfrastructureConfig | null = null;
  private server: LocalHubServer | null = null;
  private client: LocalHubClient | null = null;
  private sync: BusinessSyncEngine | null = null;
  /**
   * Set near the end of a start. Together with `config` it tells a complete start from one that
   * failed halfway.
   */
  private gateway: TransactionGateway | null = null;

  static getInstance(): ShopInfrastructureManager {
    return singleInstance(ShopInfrastructureManager);
  }

  start(): Promise<void> {
    return this.lifecycle.run(async () => {
      // A start that failed halfway left no gateway, so calling again retries it. After a complete
      // start this does nothing.
      if (!this.config || !this.gateway) {
        await this.startParts();
      }
    });
  }

  /** Needs no database: at quit that is closed without waiting for this. */
  stop(): Promise<void> {
    return this.lifecycle.run(() => this.stopParts());
  }

  /**
   * Being async, it turns an error thrown by `thisComputer` or `settingOfMode` into a rejection,
   * as with the other failures of a change.
   */
  async configureInstallationMode(
    mode: InstallationMode,
    details: ConnectionDetails = {},
  ): Promise<ShopInfrastructureStatus> {
    return this.configureLocal(settingOfMode(mode, details, this.thisComputer()));
  }

  /**
   * Whatever can refuse the setting stands before `switchTo`, so a refusal leaves the running
   * parts and both files as they were.
   */
  configureLocal(input: unknown): Promise<ShopInfrastructureStatus> {
    return this.lifecycle.run(async () => {
      // Read inside the chain, so the stored key is the one left by the change that ran before
      // this one.
      const computer = this.thisComputer();
      const proposed = checkedSetting(input, computer);
      const isAdditional = installationModeFromLocal(proposed) === 'ADDITIONAL';
      const setting = isAdditional ? await withProvenHost(proposed, computer) : proposed;
      // Checked after the Main / Host has answered, because a sync may have begun during that
      // wait.
      if (this.sync?.status().running) {
        throw new Error(
          'Cloud synchronization is in progress. Wait for it to finish, then use Save & Apply again. ' +
            'The current computer mode is unchanged.',
        );
      }
      // Neither the new mode nor the previous one could start.
      requireWritable();
      await this.switchTo(setting);
      return this.status();
    });
  }

  getLocalConfiguration(): MultiSystemConfiguration | null {
    const stored = this.savedMode.setting();
    if (stored || !this.config) {
      return stored;
    }
    // The file gave no setting but a mode is running, so the answer comes from that mode, without
    // the two ids that a setting does not contain.
    const { shopId, deviceId, ...running } = this.config;
    return running;
  }

  isAdditionalSystem(): boolean {
    return this.config !== null && installationModeFromLocal(this.config) === 'ADDITIONAL';
  }

  status(): ShopInfrastructureStatus {
    // Can be asked at any time, even when `stopParts` has just emptied the fields: without a
    // configuration it describes a single terminal with a stopped hub.
    return {
      operationMode: this.config?.operationMode ?? 'SINGLE_TERMINAL',
      terminalRole: this.config?.terminalRole ?? 'GENERAL',
      hubMode: this.server?.status().mode ?? 'STOPPED',
      connection: this.connection(),
      hubHost: this.config?.hubHost ?? null,
      hubPort: this.config?.hubPort ?? null,
      restartRequired: false,
      hubError: this.hubError(),
      ...(this.sync?.status() ?? NO_SYNC_STATUS),
    };
  }

  async testHubConnection(): Promise<HubTestResult> {
    const { config, client } = this.requireActive();
    const mode = installationModeFromLocal(config);
    if (mode === 'SINGLE') {
      return { ok: true, message: 'Local Hub is not required in single-terminal mode.' };
    }
    // Only a server that has started is kept, so its presence is proof enough. A Main / Host
    // without one gets the port message next, which leaves the client's test to an Additional
    // System.
    if (this.server) {
      return { ok: true, message: `Local Hub is running on port ${this.server.status().port}.` };
    }
    if (mode === 'HOST') {
      throw new Error(hubNotRunning(config));
    }
    if (!client) {
      throw new Error('Local Hub client is not initialized.');
    }
    await client.testConnection();
    return { ok: true, message: 'Connected to Local Hub.' };
  }

  async publishDemoEvent(): Promise<{ eventId: string }> {
    if (!this.config || !this.gateway) {
      throw new Error('Shop transaction gateway is not initialized.');
    }
    const eventId = randomUUID();
    // Goes through the gateway of the running mode, which was built on this computer's own events
    // or on the hub client.
    await this.gateway.dispatch({
      eventId,
      eventType: 'PHASE5_DEMO',
      shopId: this.config.shopId,
      sourceDeviceId: this.config.deviceId,
      entityType: 'DEMO',
      entityId: randomUUID(),
      version: 1,
      sequence: this.events.nextSequence(),
      occurredAt: Date.now(),
      payload: { safe: true },
    });
    return { eventId };
  }

  async syncNow(): Promise<SyncStatus> {
    if (!this.sync) {
      throw new Error('Sync engine is not initialized.');
    }
    return this.sync.syncNow();
  }

  async requestAutomaticSync(reason: SyncReason = 'INTERVAL'): Promise<SyncStatus> {
    return this.sync ? this.sync.requestAutomaticSync(reason) : this.status();
  }

  /** Is not waited for and never fails: a change has committed, whatever becomes of its sync. */
  syncInBackground(reason: SyncReason, warning = '[Sync] Sync deferred.'): void {
    // `requestAutomaticSync` is async, so even an error thrown directly by the engine ends up in
    // this catch.
    this.requestAutomaticSync(reason).catch((failure: unknown) => log.warn(warning, failure));
  }

  async testBusinessCloudConnection(): Promise<CloudConnectionResult> {
    // Has to come before the check for an engine: an Additional System has one too, but with an
    // adapter that reaches no cloud.
    if (this.isAdditionalSystem()) {
      throw new Error('The Main / Host synchronizes for this computer. Test the cloud connection there.');
    }
    if (!this.sync) {
      throw new Error('Business cloud synchronization is not initialized.');
    }
    return this.sync.testConnection();
  }

  retryFailed(): number {
    return this.sync?.retryFailed() ?? 0;
  }

  private thisComputer(): Installation & { presentKey: string | null | undefined } {
    // `presentKey` is undefined when no setting is stored and null when the stored one has no key.
    // The checks use it to tell a key already in use from a new one.
    return { ...requireInstallation(), presentKey: this.savedMode.setting()?.hubAuthSecret };
  }

  protected requireActive(): { config: ShopInfrastructureConfig; client: LocalHubClient | null } {
    // Comes first because `startParts` sets `config` while it still has work to do, so the second
    // check alone would let a sale into a half-started mode.
    if (this.lifecycle.transitioning) {
      throw new Error('Computer mode is being applied. Wait for Save & Apply to finish, then reopen this screen.');
    }
    if (!this.config) {
      throw new Error('Shop infrastructure is not initialized.');
    }
    return { config: this.config, client: this.client };
  }

  private connection(): ShopInfrastructureStatus['connection'] {
    if (this.config?.operationMode === 'SINGLE_TERMINAL') {
      return 'NOT_REQUIRED';
    }
    // A Main / Host whose port was taken has neither server nor client and so counts as
    // disconnected, as does a computer without a mode.
    return this.server ? 'CONNECTED' : (this.client?.status() ?? 'DISCONNECTED');
  }

  private hubError(): string | null {
    const { config, server, client, lifecycle } = this;
    // During a start the configuration is there before the server, so without the check for a
    // transition each start of a Main / Host would briefly look like a failure.
    if (config && !server && !lifecycle.transitioning && installationModeFromLocal(config) === 'HOST') {
      return hubNotRunning(config);
    }
    return client?.connectionError() ?? null;
  }

  private async switchTo(setting: MultiSystemConfiguration): Promise<void> {
    // Taken before anything is stopped or saved, while the files still hold the previous mode.
    const restoreFiles = this.savedMode.remember();
    try {
      await this.restartAfter(() => this.savedMode.save(setting));
    } catch (failure) {
      const outcome = (await this.rollBack(restoreFiles))
        ? 'Computer mode was not changed. The previous configuration has been restored.'
        : 'Unable to apply the computer mode or restart the previous mode. Restart Ormida and check Cloud & Sync.';
      // Joins the outcome of the rollback to the failure that caused it. An error of the rollback
      // itself goes only to the log.
      throw new Error(`${outcome} ${messageOf(failure)}`, { cause: failure });
    }
  }

  private async rollBack(restoreFiles: () => void): Promise<boolean> {
    try {
      // With no earlier mode `startParts` returns without starting anything, and that too counts
      // as restored.
      await this.restartAfter(restoreFiles);
      return true;
    } catch (failure) {
      log.error('[Infrastructure] The previous mode could not be restarted.', failure);
      // Clears what the failed restart left behind. A failed start of the program keeps those
      // parts, but here neither mode could be brought up.
      await this.stopParts();
      return false;
    }
  }

  private async restartAfter(changeFiles: () => void): Promise<void> {
    // The old server must have let go of its port first, since the new mode may use the same one.
    // The files change next because `startParts` reads its setting from them.
    await this.stopParts();
    changeFiles();
    await this.startParts();
  }

  /** After a failure the parts before it stay, so a Main / Host whose port is taken can still sell. */
  private async startParts(): Promise<void> {
    const identity = InstallationIdentityStore.getInstance().getIdentity();
    const setting = identity && this.savedMode.settingToStart(identity.deviceId);
    if (!setting) {
      return;
    }
    const config = resolveShopInfrastructureConfig(identity, setting);
    const mode = installationModeFromLocal(config);
    this.config = config;
    // Matters when a failed start is retried: its engine is still there and would run on beside
    // the new one.
    this.sync?.stop();
    this.sync = configureBusinessSync(identity, mode !== 'ADDITIONAL', this.entities);

    if (mode === 'ADDITIONAL') {
      this.startHubClient(config);
      return;
    }
    // Awaited before the server opens, so the question of restoring a fresh database is settled
    // before a counter can connect.
    await startOwnedSync(this.sync, this.entities, config.deviceId);
    if (mode === 'HOST') {
      await this.startHubServer(config);
    } else {
      log.info('[Hub] Not required in SINGLE_TERMINAL mode');
    }
    // Not reached when the server fails, which is what lets a later `start` try again.
    this.gateway = new LocalTransactionGateway(this.events);
  }

  private async startHubServer(config: ShopInfrastructureConfig): Promise<void> {
    const server = new LocalHubServer(config, {
      events: this.events,
      // Leaves the sync to the background, so the hub's callback returns without waiting for the
      // cloud.
      onBusinessChange: () => this.syncInBackground('LOCAL_CHANGE', '[Hub] Background sync deferred.'),
    });
    await server.start();
    // Kept only once it has started, because `status` and `testHubConnection` take its presence to
    // mean a running hub.
    this.server = server;
  }

  private startHubClient(config: ShopInfrastructureConfig): void {
    // Publishes what the hub sends among this computer's own events, so listeners here also hear
    // of sales made elsewhere.
    this.client = new LocalHubClient(config, (event) => this.events.publish(event));
    this.client.start();
    this.gateway = new HubTransactionGateway(this.client);
    log.info('[Sync] Cloud ownership delegated to Local Hub', { role: config.terminalRole });
  }

  private async stopParts(): Promise<void> {
    // Held in a local variable because the fields are emptied before the wait. Callers see a
    // stopped computer at once, and an error while the server closes leaves no stale parts behind.
    const { server } = this;
    this.sync?.stop();
    this.client?.stop();
    this.server = null;
    this.client = null;
    this.sync = null;
    this.gateway = null;
    this.config = null;
    await server?.stop();
  }
}
