import type { IncomingChange } from '#common/sync/sync-exchange';
import { sum } from '#common/plain-values';
import { execute, joinTransaction, transaction } from '#core/database/connection';
import { withoutOutboxCapture } from '#core/database/erase/erase-outbox';
import { readSyncState, writeSyncState } from '#core/database/sync-state';
import { log } from '#core/logging/log';
import { forgetAliases } from './aliases.ts';
import { hydrateEntry } from './hydration.ts';
import { applyChange } from './incoming-change.ts';
import { owedRows, queueNextSlice } from './seed-backlog.ts';
import { SyncInboxService } from './sync-inbox-service.ts';
import { SYNC_KEYS } from './sync-keys.ts';
import type { OutboxEntry } from './sync-outbox-service.ts';
import { endWaitOfRow, forgetWaitingChanges, keepWaiting, requireClash } from './waiting-changes.ts';
import { WaitingRetry } from './waiting-retry.ts';

const CURSOR_KEY = 'cloud_cursor';

interface CloudScope {
  shopId: string;
  cloudConfigId: string;
  cloudConfigVersion: number;
}

/** The database's side of the sync: what leaves it, what may enter it, and how far it has come. */
export class BusinessEntitySyncService {
  private readonly inbox = new SyncInboxService();
  private cursorKey = CURSOR_KEY;
  private deviceId = '';
  private shopId = '';

  initialize(deviceId: string, scope?: CloudScope): void {
    this.deviceId = deviceId;
    this.shopId = scope?.shopId ?? '';
    this.cursorKey = scope
      ? `${CURSOR_KEY}:${scope.shopId}:${scope.cloudConfigId}:v${scope.cloudConfigVersion}`
      : CURSOR_KEY;
    execute('UPDATE sync_runtime_context SET device_id = ? WHERE id = 1', [deviceId]);
  }

  /**
   * A database meets another shop's cloud when its computer is enrolled, or when it is restored on a new installation.
   */
  joinShop(): void {
    const formerShopId = this.getState(SYNC_KEYS.shopId);
    if (!this.shopId || formerShopId === this.shopId) {
      return;
    }
    if (formerShopId) {
      log.info('[CloudBootstrap] This database last synchronized with another shop.', { formerShopId });
      this.startOver();
    } else {
      this.setState(SYNC_KEYS.shopId, this.shopId);
    }
  }

  /** For a cloud that has none of this database's rows: they are all owed again, and so is the first discovery. */
  startOver(): void {
    transaction(() => {
      execute('DELETE FROM sync_state WHERE key IN (SELECT value FROM json_each(?))', [
        JSON.stringify([...Object.values(SYNC_KEYS), this.cursorKey]),
      ]);
      forgetAliases();
      forgetWaitingChanges();
      this.seedExisting(this.deviceId);
      this.setState(SYNC_KEYS.shopId, this.shopId);
    });
  }

  markInitialSeedSatisfied(): void {
    this.setState(SYNC_KEYS.seeded, '1');
  }

  /** Owes the cloud every row, unless that was done before. Queues the first slice of them, and answers its size. */
  seedExisting(deviceId: string): number {
    if (this.getState(SYNC_KEYS.seeded) !== null) {
      return 0;
    }
    const count = joinTransaction(() => {
      this.markInitialSeedSatisfied();
      owedRows.fill();
      return queueNextSlice(deviceId);
    });
    log.info('[Outbox] Existing business data seeded', { count, toFollow: owedRows.size() });
    return count;
  }

  continueSeed(): number {
    return queueNextSlice(this.deviceId);
  }

  hydrate(entries: OutboxEntry[]): OutboxEntry[] {
    return entries.map(hydrateEntry);
  }

  /**
   * Commits a page whole, with its cursor and the changes that have to wait, or not at all. Answers the number of rows
   * inserted or overwritten.
   */
  applyIncoming(changes: IncomingChange[], cursor?: string | null): number {
    return joinTransaction(() => {
      const applied = withoutOutboxCapture(() => sum(changes, (change) => Number(this.applyOnce(change))));
      if (typeof cursor === 'string') {
        this.setCursor(cursor);
      }
      this.setState(SYNC_KEYS.lastPullAt, String(Date.now()));
      return applied;
    });
  }

  retryWaiting(): WaitingRetry {
    return new WaitingRetry(this.deviceId);
  }

  getCursor(): string | null {
    return this.getState(this.cursorKey);
  }

  setCursor(cursor: string): void {
    this.setState(this.cursorKey, cursor);
  }

  getState(key: string): string | null {
    return readSyncState(key);
  }

  setState(key: string, value: string): void {
    writeSyncState(key, value);
  }

  private applyOnce(change: IncomingChange): boolean {
    if (this.inbox.hasProcessed(change.eventId)) {
      return false;
    }
    this.inbox.record(change);
    endWaitOfRow(change);
    try {
      return transaction(() => applyChange(change, { deviceId: this.deviceId, isLastResort: false }));
    } catch (failure) {
      requireClash(failure);
      keepWaiting(change);
      return false;
    }
  }
}
