import { setImmediate as letOthersIn } from 'node:timers/promises';
import type { Database } from 'better-sqlite3';
import { messageOf } from '#common/failure-text';
import type { PushAnswer } from '#common/sync/sync-exchange';
import type { SyncProgress } from '#common/sync/sync-status';
import { checkpointInBackground, untilLogIsOnDisk } from '#core/database/checkpoints';
import { cloudServicePlace, isCloudRenewalOwed, settleCloudRenewal } from '#core/database/cloud-copy';
import { getDatabase, transaction } from '#core/database/connection';
import { log } from '#core/logging/log';
import { type BusinessCloudAdapter, BusinessCloudError, PushTooLargeError } from './business-cloud-adapter.ts';
import type { BusinessEntitySyncService } from './business-entity-sync-service.ts';
import { owedRows } from './seed-backlog.ts';
import type { OutboxEntry, SyncOutboxService } from './sync-outbox-service.ts';
import { declareHistoryVoid, dropVoidSlice } from './void-history.ts';

const MOST_BATCHES = 100;
const MOST_PAGES = 100;
const MOST_VOID_SLICES = 100;

/**
 * The exchanges of one cycle or start-up restore. It belongs to the connection that was open when it began: a quit, a
 * backup restore or a factory reset may close that one during any wait, and the run then ends without another write.
 */
export class SyncRun {
  readonly progress: SyncProgress = { phase: 'IDLE', uploaded: 0, downloaded: 0, applied: 0 };
  private readonly database: Database = getDatabase();
  private readonly outbox: SyncOutboxService;
  private readonly adapter: BusinessCloudAdapter;
  private readonly entities: BusinessEntitySyncService | undefined;

  constructor(outbox: SyncOutboxService, adapter: BusinessCloudAdapter, entities?: BusinessEntitySyncService) {
    this.outbox = outbox;
    this.adapter = adapter;
    this.entities = entities;
  }

  get hasLostDatabase(): boolean {
    return !this.database.open;
  }

  /** Comes first. Every step of a renewal can be repeated, so it stays owed until the last one has committed. */
  async alignWithCloud(): Promise<void> {
    if (this.entities && isCloudRenewalOwed()) {
      if (cloudServicePlace() === 'EMBEDDED') {
        await this.waitFor(this.adapter.emptyBusinessCopy());
        declareHistoryVoid();
        this.entities.startOver();
      } else {
        this.outbox.repeatDeletions();
        owedRows.fill();
      }
      // Unlike a commit, this survives a power cut, as the marker's removal will.
      this.database.pragma('wal_checkpoint(PASSIVE)');
      settleCloudRenewal();
      log.info('[CloudSync] The service is being sent this whole database again.');
    }
    this.entities?.joinShop();
  }

  async cloudHasData(): Promise<boolean> {
    return (await this.waitFor(this.adapter.inspectCloudData())).hasData;
  }

  async pushDueEntries(): Promise<void> {
    this.progress.phase = 'PUSHING';
    for (let batch = 1; batch <= MOST_BATCHES; batch += 1) {
      const entries = this.dueEntries();
      if (entries.length === 0) {
        return;
      }
      log.info('[CloudSync] Push batch', { batch, count: entries.length });
      await this.pushBatch(entries);
      if (batch > 1) {
        await this.makeRoomInLog();
      }
    }
  }

  /** `onApplied` hears of each page that held changes, inside its transaction, and at last of the changes that waited. */
  async pullAllPages(firstCursor: string | null, onApplied?: (count: number) => void): Promise<void> {
    let cursor = firstCursor;
    for (let page = 1; ; page += 1) {
      this.progress.phase = 'PULLING';
      log.info('[CloudSync] Pull started', { cursor, page });
      const { changes, cursor: nextCursor, hasMore } = await this.waitFor(this.adapter.pullChanges(cursor));
      if (isCloudRenewalOwed()) {
        // Data was erased during this run, and the page may hold it.
        return;
      }

      this.progress.phase = 'APPLYING';
      this.progress.downloaded += changes.length;
      const applied = transaction(() => {
        const count = this.entities?.applyIncoming(changes, nextCursor) ?? 0;
        if (changes.length > 0) {
          onApplied?.(count);
        }
        return count;
      });
      if (changes.length > 0) {
        await this.waitFor(this.adapter.acknowledge(changes.map((change) => change.eventId)));
      }
      this.progress.applied += applied;
      cursor = nextCursor ?? cursor;
      log.info('[CloudSync] Pull batch applied', { page, received: changes.length, applied, cursor });

      if (page === MOST_PAGES) {
        throw new Error('Cloud sync stopped after 100 pull pages. Run Sync Now again to continue safely.');
      }
      if (!hasMore) {
        return this.retryWaitingChanges(onApplied);
      }
      if (!nextCursor) {
        throw new Error('Cloud sync server returned another page without a cursor.');
      }
      await this.makeRoomInLog();
    }
  }

  async dropVoidHistory(): Promise<void> {
    for (let slice = 1; slice <= MOST_VOID_SLICES && dropVoidSlice(); slice += 1) {
      await this.makeRoomInLog();
      await this.waitFor(letOthersIn());
    }
  }

  /** Between the steps of a long run. The one batch that follows a sale is not worth a thread. */
  private makeRoomInLog(): Promise<void> {
    return this.waitFor(checkpointInBackground());
  }

  private dueEntries(): OutboxEntry[] {
    const entries = this.outbox.ready();
    return entries.length === 0 && this.entities?.continueSeed() ? this.outbox.ready() : entries;
  }

  private async retryWaitingChanges(onApplied?: (count: number) => void): Promise<void> {
    const retry = this.entities?.retryWaiting();
    const slices = retry?.slices();
    while (!isCloudRenewalOwed() && slices?.next().done === false) {
      await this.waitFor(letOthersIn());
    }
    if (retry?.written) {
      onApplied?.(retry.written);
      this.progress.applied += retry.written;
    }
  }

  private async pushBatch(entries: OutboxEntry[]): Promise<void> {
    const ids = entries.map((entry) => entry.id);
    try {
      const hydrated = this.entities?.hydrate(entries) ?? entries;
      this.outbox.markSyncing(ids);
      // A bill that only the service had kept after a power cut would come back without its units.
      await this.waitFor(untilLogIsOnDisk());
      await this.pushSplit(hydrated);
    } catch (failure) {
      if (!this.hasLostDatabase) {
        this.putBack(ids, failure);
      }
      throw failure;
    }
  }

  /** A change that is too large by itself has failed, and holds nothing up. */
  private async pushSplit(entries: OutboxEntry[]): Promise<void> {
    const ids = entries.map((entry) => entry.id);
    try {
      this.settle(ids, await this.waitFor(this.adapter.pushChanges(entries)));
    } catch (failure) {
      if (!(failure instanceof PushTooLargeError)) {
        throw failure;
      }
      if (entries.length === 1) {
        this.outbox.markFailed(ids, failure.message);
      } else {
        const middle = Math.ceil(entries.length / 2);
        await this.pushSplit(entries.slice(0, middle));
        await this.pushSplit(entries.slice(middle));
      }
    }
  }

  private settle(ids: string[], answer: PushAnswer): void {
    const acknowledged = new Set(answer.acknowledgedIds);
    const reasons = new Map(answer.rejected?.map(({ id, code, message }) => [id, `${code}: ${message}`]));
    const synced = ids.filter((id) => acknowledged.has(id));
    transaction(() => {
      this.outbox.markSynced(synced);
      for (const id of ids.filter((id) => !acknowledged.has(id))) {
        this.outbox.markFailed([id], reasons.get(id) ?? 'Cloud adapter did not acknowledge the change.');
      }
    });
    this.progress.uploaded += synced.length;
  }

  private putBack(ids: string[], failure: unknown): void {
    if (failure instanceof BusinessCloudError && failure.retryable) {
      this.outbox.markDeferred(ids, failure.message);
    } else {
      this.outbox.markFailed(ids, messageOf(failure));
    }
  }

  private async waitFor<Answer>(exchange: Promise<Answer>): Promise<Answer> {
    const answer = await exchange;
    if (this.hasLostDatabase) {
      throw new Error('The database was closed during synchronization.');
    }
    return answer;
  }
}
