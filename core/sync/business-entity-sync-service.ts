import type { IncomingChange } from '#common/sync/sync-exchange';
import { BUSINESS_SYNC_TABLES, type SyncTable } from '#common/sync/sync-tables';
import { sum } from '#common/plain-values';
import { execute, joinTransaction, transaction } from '#core/database/connection';
import { withoutOutboxCapture } from '#core/database/erase/erase-outbox';
import { readSyncState, writeSyncState } from '#core/database/sync-state';
import { log } from '#core/logging/log';
import { forgetAliases } from './aliases.ts';
import { hydrateEntry } from './hydration.ts';
import { applyChange } from './incoming-change.ts';
import { SyncInboxService } from './sync-inbox-service.ts';
import { SYNC_KEYS } from './sync-keys.ts';
import type { OutboxEntry } from './sync-outbox-service.ts';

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
   * That cloud has none of its rows: they are all queued again, and the first discovery starts over.
   */
  joinShop(): void {
    const formerShopId = this.getState(SYNC_KEYS.shopId);
    if (!this.shopId || formerShopId === this.shopId) {
      return;
    }
    transaction(() => {
      if (formerShopId) {
        log.info('[CloudBootstrap] This database last synchronized with another shop.', { formerShopId });
        execute('DELETE FROM sync_state WHERE key IN (SELECT value FROM json_each(?))', [
          JSON.stringify(Object.values(SYNC_KEYS)),
        ]);
        forgetAliases();
        this.seedExisting(this.deviceId);
      }
      this.setState(SYNC_KEYS.shopId, this.shopId);
    });
  }

  markInitialSeedSatisfied(): void {
    this.setState(SYNC_KEYS.seeded, '1');
  }

  /** Queues every row, once in a database's life with a shop. */
  seedExisting(deviceId: string): number {
    if (this.getState(SYNC_KEYS.seeded) !== null) {
      return 0;
    }
    const now = Date.now();
    const count = joinTransaction(() => {
      this.markInitialSeedSatisfied();
      return sum(BUSINESS_SYNC_TABLES, (table) => queueEveryRow(table, deviceId, now));
    });
    log.info('[Outbox] Existing business data seeded', { count });
    return count;
  }

  hydrate(entries: OutboxEntry[]): OutboxEntry[] {
    return entries.map(hydrateEntry);
  }

  /** Commits a page whole, with its cursor, or not at all. Answers the number of rows inserted or overwritten. */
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
    const written = applyChange(change, this.deviceId);
    this.inbox.record(change);
    return written;
  }
}

/** The ids begin with the row's number. Wholly random ones would rewrite the outbox's index over and over. */
function queueEveryRow({ name, versionColumn }: SyncTable, deviceId: string, now: number): number {
  return execute(
    `INSERT INTO sync_outbox (
       id, entity_type, entity_id, operation, payload_json, version, origin_device_id, created_at, updated_at
     )
     SELECT printf('%08x', rowid) || lower(hex(randomblob(12))),
            upper(@name), id, 'CREATE', json_object('table', @name, 'id', id),
            COALESCE(${versionColumn}, 1), @deviceId, @now, @now
     FROM ${name}
     ORDER BY rowid`,
    { name, deviceId, now },
  );
}
