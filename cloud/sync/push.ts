/*
 * Appends a batch of pushed row changes to the event log and tells the sender which were
 * acknowledged and which rejected. An entry must have the right shape, carry its own row and name
 * a known table before it reaches the log writer. The writer compares it with the latest event of
 * the same row, then drops it or appends it and marks that event as superseded. Entries are
 * handled in order, so a later one is compared with what an earlier one has just written.
 */
import { z } from 'zod';
import { finiteNumber } from '#common/plain-values';
import { type PushAnswer, type PushRejection, SYNC_OPERATIONS } from '#common/sync/sync-exchange';
import { findSyncTable, type SyncTable, UNSUPPORTED_TABLE_MESSAGE } from '#common/sync/sync-tables';
import { atomically, type CloudDatabase } from '../database.ts';
import type { Caller } from '../http/route.ts';

/**
 * Row values are flat: a boolean or a nested object in `data` makes the change malformed.
 */
const changeShape = z.object({
  id: z.string(),
  entityType: z.string(),
  entityId: z.string().min(1).max(1000),
  operation: z.enum(SYNC_OPERATIONS),
  version: z.number(),
  payload: z.object({
    table: z.string().optional(),
    data: z.record(z.string(), z.union([z.string(), z.number(), z.null()])).nullish(),
    deleted: z.unknown().optional(),
  }),
});

type PushedChange = z.infer<typeof changeShape>;

interface LatestEvent {
  sequence: number;
  version: number;
  writeCount: number;
}

/** One bad change is rejected alone. What is acknowledged is committed before the answer leaves. */
export function pushChanges({ database, device }: Caller, items: { id: string }[]): PushAnswer {
  const append = logWriter(database, device.id);
  const acknowledgedIds: string[] = [];
  const rejected: PushRejection[] = [];
  atomically(database, () => {
    for (const item of items) {
      const change = changeShape.safeParse(item).data;
      // Without a table in the payload, the entity type decides: 'MASTERS' looks up `masters`.
      const table = findSyncTable(change?.payload.table ?? change?.entityType.toLowerCase());
      if (!change || !carriesItsOwnRow(change)) {
        rejected.push({ id: item.id, code: 'INVALID_CHANGE', message: 'The change is malformed.' });
      } else if (!table) {
        rejected.push({ id: item.id, code: 'UNSUPPORTED_ENTITY', message: UNSUPPORTED_TABLE_MESSAGE });
      } else {
        append(table, change);
        // A repeat or a stale copy that the writer dropped is acknowledged too, since sending it
        // again would not change the outcome.
        acknowledgedIds.push(item.id);
      }
    }
  });
  return { acknowledgedIds, rejected };
}

function carriesItsOwnRow(change: PushedChange): boolean {
  // Entity 'n' with a row whose id is 'm' fails here, as it would be logged under the wrong id.
  return isDeletion(change) || change.payload.data?.['id'] === change.entityId;
}

function isDeletion({ operation, payload }: PushedChange): boolean {
  // Either sign is enough: a CREATE with `deleted: 1` is logged as a deletion.
  return operation === 'DELETE' || Boolean(payload.deleted);
}

function logWriter(database: CloudDatabase, source: string): (table: SyncTable, change: PushedChange) => void {
  const findEvent = database.prepare<[string]>('SELECT 1 FROM sync_events WHERE id = ?');
  const findLatest = database.prepare<[string, string], LatestEvent>(
    `SELECT sequence, version, write_count AS writeCount FROM sync_events
     WHERE table_name = ? AND entity_id = ? AND superseded_at IS NULL`,
  );
  const insert = database.prepare(
    `INSERT INTO sync_events (id, source, table_name, entity_id, operation, deleted, version, write_count, data_json)
     VALUES (@id, @source, @table, @entityId, @operation, @deleted, @version, @writeCount, @dataJson)`,
  );
  const supersede = database.prepare('UPDATE sync_events SET superseded_at = ? WHERE sequence = ?');

  return (table, change) => {
    // Without this test, a resent entry could reach the insert, break the UNIQUE id and fail the
    // whole batch.
    if (findEvent.get(change.id)) {
      return;
    }
    const latest = findLatest.get(table.name, change.entityId);
    const content = isDeletion(change) ? tombstone(change, latest) : rowContent(table, change);
    if (latest && isStale(content, latest)) {
      return;
    }
    const { id, entityId } = change;
    const { lastInsertRowid } = insert.run({ ...content, id, source, table: table.name, entityId });
    if (latest) {
      // The insert has to come first, because its sequence is what the former latest event is
      // marked with.
      supersede.run(lastInsertRowid, latest.sequence);
    }
  };
}

/** A change carries its row as it was at the push, which can be newer than the change's own version says. */
function rowContent(table: SyncTable, { operation, version, payload: { data } }: PushedChange) {
  return {
    operation,
    deleted: 0,
    version: finiteNumber(data?.[table.versionColumn], version),
    writeCount: finiteNumber(data?.['version']),
    dataJson: JSON.stringify(data),
  };
}

/** A deletion is never stale: that of an erase carries a write counter even where the row's version is a time. */
function tombstone(change: PushedChange, latest: LatestEvent | undefined) {
  // The version never falls below the latest one: a deletion with version 1 after a row at 500 is
  // logged at 500. An old copy at 400 that arrives later, with no higher write counter, is then
  // still stale and cannot bring the row back.
  return {
    operation: 'DELETE',
    deleted: 1,
    version: Math.max(change.version, latest?.version ?? 0),
    writeCount: latest?.writeCount ?? 0,
    dataJson: null,
  };
}

/** An overtaken copy is accepted and dropped. A higher write counter outweighs a clock that was set back. */
function isStale(pushed: Omit<LatestEvent, 'sequence'>, latest: LatestEvent): boolean {
  // Against a latest event of version 500 and write count 2, a push of 400 and 1 is stale, while
  // 400 and 3 is kept for its counter and 500 and 2 because equal versions pass.
  return pushed.version < latest.version && pushed.writeCount <= latest.writeCount;
}
