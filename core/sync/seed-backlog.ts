// Queueing every row of a large shop at once would hold the till for seconds. The rows that are owed are noted as a
// range of each table instead, and enter the outbox a slice at a time, as the push empties it.
import { sum } from '#common/plain-values';
import { BUSINESS_SYNC_TABLES, requireSyncTable } from '#common/sync/sync-tables';
import { execute, joinTransaction, queryValue } from '#core/database/connection';
import { readSyncState, writeSyncState } from '#core/database/sync-state';
import { SYNC_KEYS } from './sync-keys.ts';

const SLICE_ROWS = 200;

/** The row ids above `after`, up to `through`. Later rows are queued by their triggers. */
interface RowRange {
  table: string;
  after: number;
  through: number;
}

export function oweEveryRow(): void {
  writeBacklog(
    BUSINESS_SYNC_TABLES.map(({ name }) => {
      return { table: name, after: 0, through: queryValue<number>(`SELECT MAX(rowid) FROM ${name}`) ?? 0 };
    }),
  );
}

/** At most this many rows are still owed: those that were deleted are counted too. */
export function backlogSize(): number {
  return sum(readBacklog(), ({ after, through }) => through - after);
}

/** Commits the slice together with the backlog's new beginning. Answers its rows: none once nothing is owed. */
export function queueNextSlice(deviceId: string): number {
  const backlog = readBacklog();
  if (backlog.length === 0) {
    return 0;
  }
  return joinTransaction(() => {
    let queued = 0;
    for (const range of backlog) {
      if (queued < SLICE_ROWS) {
        const through = lastRowOfSlice(range, SLICE_ROWS - queued);
        queued += queueRows({ ...range, through }, deviceId);
        range.after = through;
      }
    }
    writeBacklog(backlog);
    return queued;
  });
}

function lastRowOfSlice({ table, after, through }: RowRange, rows: number): number {
  const sql = `SELECT rowid FROM ${table} WHERE rowid > ? AND rowid <= ? ORDER BY rowid LIMIT 1 OFFSET ?`;
  return queryValue<number>(sql, [after, through, rows - 1]) ?? through;
}

/** The ids begin with the row's number. Wholly random ones would rewrite the outbox's index over and over. */
function queueRows(range: RowRange, deviceId: string): number {
  const { name, versionColumn } = requireSyncTable(range.table);
  return execute(
    `INSERT INTO sync_outbox (
       id, entity_type, entity_id, operation, payload_json, version, origin_device_id, created_at, updated_at
     )
     SELECT printf('%08x', rowid) || lower(hex(randomblob(12))),
            upper(@table), id, 'CREATE', json_object('table', @table, 'id', id),
            COALESCE(${versionColumn}, 1), @deviceId, @now, @now
     FROM ${name}
     WHERE rowid > @after AND rowid <= @through
     ORDER BY rowid`,
    { ...range, deviceId, now: Date.now() },
  );
}

function readBacklog(): RowRange[] {
  const backlog: RowRange[] = JSON.parse(readSyncState(SYNC_KEYS.seedBacklog) || '[]');
  return backlog.map((range) => ({ ...range, table: requireSyncTable(range.table).name }));
}

function writeBacklog(backlog: RowRange[]): void {
  writeSyncState(SYNC_KEYS.seedBacklog, JSON.stringify(backlog.filter(({ after, through }) => after < through)));
}
