// The rows that the cloud is owed enter the outbox as the push empties it. Later rows are queued by their triggers.
import { BUSINESS_SYNC_TABLES, requireSyncTable } from '#common/sync/sync-tables';
import { execute } from '#core/database/connection';
import { RowBacklog, type RowRange } from './row-backlog.ts';
import { SYNC_KEYS } from './sync-keys.ts';

export const owedRows = new RowBacklog(
  SYNC_KEYS.seedBacklog,
  BUSINESS_SYNC_TABLES.map(({ name }) => name),
);

/** Answers the slice's rows: none once nothing is owed. */
export function queueNextSlice(deviceId: string): number {
  return owedRows.workOffSlice((range) => queueRows(range, deviceId));
}

export function queueRow(table: string, rowId: number, deviceId: string): void {
  queueRows({ table, after: rowId - 1, through: rowId }, deviceId);
}

/** The ids begin with the row's number. Wholly random ones would rewrite the outbox's index over and over. */
function queueRows(range: RowRange, deviceId: string): void {
  const { name, versionColumn } = requireSyncTable(range.table);
  execute(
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
