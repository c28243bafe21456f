/*
 * Decides when the database and the shop's cloud exchange changes, and keeps the status that is
 * shown for it. A cycle aligns with the cloud, reads it to its end if that was never done, pushes
 * what is due and then pulls. The transfer itself is left to a `SyncRun` made for each attempt,
 * while the outcome goes into fields here and, through the entity service, into the stored sync
 * state. Failures end up in the status instead of being thrown, so callers have to look there.
 */
import { messageOf } from '#common/failure-text';
import { finiteNumber } from '#common/plain-values';
import {
  type CloudBootstrap,
  type CloudConnectionResult,
  type CloudState,
  NO_OPEN_CHANGES,
  type OpenChanges,
  type SyncProgress,
  type SyncReason,
  type SyncStatus,
} from '#common/sync/sync-status';
import { acceptsWrites, getDatabase, isDatabaseOpen, transaction } from '#core/database/connection';
import { leavePrintedCodesBehind } from '#core/database/issued-numbers';
import { ErpUserControlSyncService } from '#core/erp-login/erp-user-control-sync-service';
import { log } from '#core/logging/log';
import { AutomaticSchedule } from './automatic-schedule.ts';
import * as records from './bootstrap-records.ts';
import {
  type BusinessCloudAdapter,
  BusinessCloudError,
  NO_CLOUD_CONFIGURATION,
  UnavailableBusinessCloudAdapter,
} from './business-cloud-adapter.ts';
import type { BusinessEntitySyncService } from './business-entity-sync-service.ts';
import { owedRows } from './seed-backlog.ts';
import { SYNC_KEYS } from './sync-keys.ts';
import { SyncOutboxService } from './sync-outbox-service.ts';
import { SyncRun } from './sync-run.ts';
import { unappliedChanges } from './waiting-changes.ts';

/** Moves business changes between the database and the shop's cloud. Only `testConnection` raises for the network. */
export class BusinessSyncEngine {
  private readonly available: boolean;
  private readonly outbox: SyncOutboxService;
  private readonly adapter: BusinessCloudAdapter;
  private readonly entities: BusinessEntitySyncService | undefined;
  private readonly schedule = new AutomaticSchedule();
  /**
   * Serves as the lock between bootstrap and cycle. It is checked and set with no await in
   * between, so two callers cannot both get through.
   */
  private activity: 'BOOTSTRAP' | 'CYCLE' | null = null;
  private cloud: CloudState;
  /**
   * While a run is under way this is the run's own object, so its counts show up in the status as
   * they grow.
   */
  private progress: SyncProgress = { phase: 'IDLE', uploaded: 0, downloaded: 0, applied: 0 };
  /**
   * Holds the failure of this session only. While it is null, the status falls back on the stored
   * one.
   */
  private lastError: string | null = null;
  /**
   * Needs no reset on success, because the status reads it only together with OFFLINE.
   */
  private wasUnreachable = false;
  private bootstrap = records.NOT_REQUIRED;

  /** `available` says that this computer owns the cloud link. */
  constructor(
    available: boolean,
    outbox = new SyncOutboxService(),
    adapter: BusinessCloudAdapter = new UnavailableBusinessCloudAdapter(),
    entities?: BusinessEntitySyncService,
  ) {
    this.available = available;
    this.outbox = outbox;
    this.adapter = adapter;
    this.entities = entities;
    this.cloud = available ? 'OFFLINE' : 'NOT_CONFIGURED';
  }

  start(): void {
    if (!this.available) {
      return;
    }
    // Comes before the schedule, so that the first automatic cycle already finds what an earlier
    // run left unfinished.
    this.outbox.recoverInterrupted();
    const recovered = this.outbox.recoverLegacyProtocolFailures();
    if (recovered > 0) {
      log.info('[CloudSync] Requeued records rejected by the legacy batch protocol', { recovered });
    }
    this.schedule.start((reason) => void this.requestAutomaticSync(reason));
  }

  /** A cycle under way runs to its end. */
  stop(): void {
    this.schedule.stop();
  }

  async requestAutomaticSync(reason: SyncReason = 'INTERVAL'): Promise<SyncStatus> {
    if (this.mayBegin() && !this.schedule.isBackingOff) {
      log.info('[CloudSync] Automatic sync requested', { reason, pending: this.outbox.counts().pending });
      await this.runCycle();
      // A cycle does not throw, so the cloud state it leaves is the only sign of how it ended.
      if (this.cloud === 'ONLINE') {
        this.schedule.noteSuccess();
      } else {
        this.schedule.noteFailure(reason);
      }
    }
    return this.status();
  }

  /** The user's own request waits neither for the back-off nor for the retry time of a deferred change. */
  async syncNow(): Promise<SyncStatus> {
    // The outcome is not passed to the schedule, so a manual cycle neither ends nor lengthens the
    // back-off.
    if (this.mayBegin()) {
      await this.runCycle({ resumeDeferred: true });
    }
    return this.status();
  }

  /** Before a fresh database first takes part, restores into it whatever the shop has in the cloud. */
  async prepareFreshDatabaseBootstrap(): Promise<CloudBootstrap> {
    // While another run is busy or the database takes no writes, the caller gets the latest known
    // record.
    if (!this.mayBegin()) {
      return this.bootstrap;
    }
    const run = new SyncRun(this.outbox, this.adapter, this.entities);
    this.activity = 'BOOTSTRAP';
    try {
      await run.alignWithCloud();
      this.bootstrap = records.NOT_REQUIRED;
      if (this.requiresInitialCloudPull()) {
        await this.detectAndRestore(run);
      }
    } catch (failure) {
      // The installation can go on without the cloud. A discovery that is still open is taken up
      // by the next cycle, before that cycle pushes anything.
      const message = this.recordFailure(run, failure);
      this.bootstrap = records.waitingForCloud(message);
      log.warn('[CloudBootstrap] Fresh installation bootstrap deferred', { message });
    } finally {
      this.activity = null;
    }
    return this.bootstrap;
  }

  /**
   * False as soon as a cursor is stored, even if the discovery is still open. A restore that was
   * cut short is then continued from that cursor by an ordinary cycle.
   */
  requiresInitialCloudPull(): boolean {
    return this.isDiscoveryOpen() && !this.entities?.getCursor();
  }

  retryFailed(): number {
    const count = this.outbox.retryFailed();
    log.info('[CloudSync] Failed changes queued for retry', { count });
    return count;
  }

  async testConnection(): Promise<CloudConnectionResult> {
    if (!this.available) {
      throw new Error(NO_CLOUD_CONFIGURATION);
    }
    const result = await this.adapter.testConnection();
    // Reached only on success. A failed test reaches the caller as an error and leaves the cloud
    // state as it was.
    this.cloud = 'ONLINE';
    log.info('[BusinessCloud] Connection verified', { projectId: result.projectId });
    return result;
  }

  /** Also answers while the database is closed. */
  status(): SyncStatus {
    // What waits on a computer that does not own the cloud link is never uploaded, so it is not reported as pending.
    const hasOpenChanges = this.available && isDatabaseOpen();
    // The link belongs to this computer, but there is no service behind it.
    const lacksBackend = this.available && this.adapter instanceof UnavailableBusinessCloudAdapter;
    return {
      enabled: this.available,
      cloud: this.cloud,
      lastSuccessfulSync: this.storedTime(SYNC_KEYS.lastSuccessAt),
      lastPushAt: this.storedTime(SYNC_KEYS.lastPushAt),
      lastPullAt: this.storedTime(SYNC_KEYS.lastPullAt),
      lastError: this.lastError ?? this.stored(SYNC_KEYS.lastError),
      unreachable: this.cloud === 'OFFLINE' && this.wasUnreachable,
      ...(hasOpenChanges ? this.openChanges() : NO_OPEN_CHANGES),
      running: this.activity === 'CYCLE',
      progress: { ...this.progress },
      bootstrap:
        this.bootstrap.state === 'NOT_REQUIRED'
          ? records.rememberedBootstrap(this.stored(SYNC_KEYS.bootstrapMode), this.restoredCount())
          : this.bootstrap,
      backendDependency: lacksBackend ? 'Secure authenticated shop business-cloud API is required.' : null,
    };
  }

  private openChanges(): OpenChanges {
    const { pending, failed } = this.outbox.counts();
    // Rows still owed from the first seeding are not in the outbox yet but have to be uploaded
    // too. With 40 entries pending and 500 rows owed, 540 are reported.
    return { pendingChanges: pending + owedRows.size(), failedChanges: failed, unappliedChanges: unappliedChanges() };
  }

  private mayBegin(): boolean {
    return this.available && this.activity === null && acceptsWrites();
  }

  private async runCycle({ resumeDeferred = false } = {}): Promise<void> {
    const run = new SyncRun(this.outbox, this.adapter, this.entities);
    this.activity = 'CYCLE';
    this.lastError = null;
    this.progress = run.progress;
    // Not awaited, so the cycle neither waits for it nor depends on its outcome.
    void ErpUserControlSyncService.getInstance().sync('SYNC');
    // Only labels the log entry of a failure. It also reads PUSH while the cycle aligns or
    // discovers.
    let phase = 'PUSH';
    try {
      await run.alignWithCloud();
      // Has to precede the push, so that a fresh database takes in the shop's rows before it sends
      // its own.
      if (this.isDiscoveryOpen()) {
        log.info('[CloudSync] Fresh database detected; running cloud-first bootstrap pull.');
        await this.discover(run);
        log.info('[CloudSync] Initial cloud discovery completed', pulledCounts(run));
      }
      // Left by a cycle that lost its connection to a backup restore which then failed.
      this.outbox.recoverInterrupted();
      if (resumeDeferred) {
        this.outbox.resumeDeferred();
      }
      await run.pushDueEntries();
      // Tells when the push step last got through, even if there was nothing to send.
      this.store(SYNC_KEYS.lastPushAt, Date.now());
      log.info('[CloudSync] Push complete', { uploaded: run.progress.uploaded });

      phase = 'PULL_AFTER_PUSH';
      // The cursor is read again here, because a discovery earlier in the cycle has moved it.
      await run.pullAllPages(this.resumeCursor());
      await run.dropVoidHistory();
      this.recordSuccess();
    } catch (failure) {
      log.warn('[CloudSync] Sync failed', { phase, message: this.recordFailure(run, failure) });
    } finally {
      this.activity = null;
    }
  }

  private async detectAndRestore(run: SyncRun): Promise<void> {
    this.bootstrap = records.DETECTING;
    if (!(await run.cloudHasData())) {
      // The seed is not marked as satisfied on this path, so the local rows are still owed to the
      // empty cloud.
      this.completeDiscovery(false);
      this.cloud = 'ONLINE';
      return;
    }
    // Even a restore that is cut short must not have its rows queued as new.
    this.entities?.markInitialSeedSatisfied();
    this.bootstrap = records.RESTORING;
    this.progress = run.progress;
    await this.discover(run);
    this.recordSuccess();
    log.info('[CloudBootstrap] Fresh installation restored from cloud', pulledCounts(run));
  }

  /** Nothing is pushed before the cloud has been read to its end once, however many runs that takes. */
  private isDiscoveryOpen(): boolean {
    // Either the completion flag or an earlier success closes the discovery. Without an entity
    // service its progress could not be stored, so it counts as closed.
    return (
      this.entities !== undefined &&
      this.stored(SYNC_KEYS.bootstrapCompleted) !== '1' &&
      this.storedTime(SYNC_KEYS.lastSuccessAt) === null
    );
  }

  /** The restored count is stored page by page. That it is stored at all tells that the cloud held data. */
  private async discover(run: SyncRun): Promise<void> {
    await run.pullAllPages(this.resumeCursor(), (applied) => {
      leavePrintedCodesBehind(getDatabase());
      this.entities?.markInitialSeedSatisfied();
      // Adds to what earlier pages and runs have stored. Pages that apply 200 and 150 rows give
      // 350, even with a restart between them.
      this.store(SYNC_KEYS.restoredRecords, this.restoredCount() + applied);
    });
    this.completeDiscovery(this.stored(SYNC_KEYS.restoredRecords) !== null);
  }

  private completeDiscovery(cloudHeldData: boolean): void {
    const outcome = cloudHeldData ? records.restored(this.restoredCount()) : records.NEW_SHOP;
    // Stored together, so that a completed discovery cannot be found later without its mode and
    // count. The record in memory follows only after the commit.
    transaction(() => {
      this.store(SYNC_KEYS.bootstrapCompleted, 1);
      this.store(SYNC_KEYS.bootstrapMode, outcome.state);
      this.store(SYNC_KEYS.restoredRecords, outcome.restoredRecords);
    });
    this.bootstrap = outcome;
  }

  /** The adapter's cursor serves only where none can be stored: it also moves past a page that failed to apply. */
  private resumeCursor(): string | null {
    // An empty stored cursor is treated like a missing one, and the pull starts from the
    // beginning.
    return this.entities ? this.entities.getCursor() || null : this.adapter.getCursor();
  }

  private recordSuccess(): void {
    transaction(() => {
      this.store(SYNC_KEYS.bootstrapCompleted, 1);
      this.store(SYNC_KEYS.lastSuccessAt, Date.now());
      this.store(SYNC_KEYS.lastError, '');
      this.store(SYNC_KEYS.restored, '');
    });
    // Set after the commit, so a success that could not be stored does not show as ONLINE and is
    // handled by the caller as a failure.
    this.cloud = 'ONLINE';
    this.progress.phase = 'COMPLETE';
  }

  private recordFailure(run: SyncRun, failure: unknown): string {
    const message = messageOf(failure);
    this.cloud = 'OFFLINE';
    this.lastError = message;
    // Only a retryable cloud error means that the service was out of reach. A refusal or a local
    // failure also shows as OFFLINE, but not as unreachable.
    this.wasUnreachable = failure instanceof BusinessCloudError && failure.retryable;
    this.progress.phase = 'ERROR';
    // The fields above are set first, because storing may fail for the same reason as the run. The
    // message is then still shown for this session.
    try {
      // A run that has lost its database leaves its error in memory only.
      if (!run.hasLostDatabase) {
        this.store(SYNC_KEYS.lastError, message);
      }
    } catch (storeFailure) {
      log.warn('[CloudSync] The failure could not be stored.', storeFailure);
    }
    return message;
  }

  private store(key: string, value: string | number): void {
    // Without an entity service nothing is kept, and the status rests on the fields alone.
    this.entities?.setState(key, String(value));
  }

  private stored(key: string): string | null {
    // The check for an open database lets the status be asked for at any time. Null stands for a
    // closed database, a missing service and a missing value alike.
    return isDatabaseOpen() ? (this.entities?.getState(key) ?? null) : null;
  }

  private storedTime(key: string): number | null {
    const time = finiteNumber(this.stored(key));
    // Zero or less counts as never, so an absent time is not shown as a date in 1970.
    return time > 0 ? time : null;
  }

  private restoredCount(): number {
    return finiteNumber(this.stored(SYNC_KEYS.restoredRecords));
  }
}

function pulledCounts({ progress: { downloaded, applied } }: SyncRun) {
  return { downloaded, applied };
}
