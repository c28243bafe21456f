import type { IncomingChange, SyncRow } from '#common/sync/sync-exchange';
import { requireSyncTable, type SyncTable } from '#common/sync/sync-tables';
import { execute, queryOne, queryValue } from '#core/database/connection';
import { isOfErase } from '#core/database/erase/erase-outbox';
import { readSyncState } from '#core/database/sync-state';
import { log } from '#core/logging/log';
import { aliasToLocalTwin, type Attempt, withLocalReferences } from './aliases.ts';
import { reserveCodesOf } from './pulled-codes.ts';
import { queueRow } from './seed-backlog.ts';
import { SYNC_KEYS } from './sync-keys.ts';
import { deleteUnlessReferenced, readRow, writeRow } from './synced-rows.ts';

export function tableOf({ payload, entityType }: IncomingChange): SyncTable {
  return requireSyncTable(payload.table ?? entityType.toLowerCase());
}

/** Applies one pulled change inside its page's transaction. True when a row was inserted or overwritten. */
export function applyChange(change: IncomingChange, attempt: Attempt): boolean {
  const { payload, entityId } = change;
  const table = tableOf(change);
  if (change.operation === 'DELETE' || payload.deleted || !payload.data) {
    applyDeletion(table, change, attempt);
    return false;
  }

  const row = withLocalReferences(payload.data);
  const local = readRow(table, entityId);
  if (!local) {
    return (
      !wasDeletedHere(table, entityId) && !aliasToLocalTwin(table, change, row, attempt) && write(table, entityId, row)
    );
  }
  const isNewer = change.version > versionOf(table, local);
  if (!table.immutable) {
    return isNewer && write(table, entityId, row);
  }

  const reason = harmlessReason(change.source === attempt.deviceId, isIdentical(row, local), isNewer);
  if (!reason) {
    throw new Error(`Sync conflict for immutable entity: ${table.name}/${entityId}.`);
  }
  log.info('[CloudSync] Acknowledging existing immutable record', { ...logDetails(table, change), reason });
  return false;
}

function applyDeletion(table: SyncTable, change: IncomingChange, { deviceId }: Attempt): void {
  if (wasPushedFromHere(change)) {
    return;
  }
  if (readSyncState(SYNC_KEYS.restored) && isOfErase(change.eventId)) {
    returnToCloud(table, change, deviceId);
  } else if (table.immutable) {
    log.warn('[CloudSync] Ignoring remote tombstone for immutable synchronized entity', logDetails(table, change));
  } else if (!deleteUnlessReferenced(table, change.entityId)) {
    log.warn('[CloudSync] Ignoring remote tombstone for referenced entity', logDetails(table, change));
  }
}

/** A restore takes an erase back. The row has to be as new as its deletion, or the cloud would not take it. */
function returnToCloud({ name, immutable, versionColumn }: SyncTable, change: IncomingChange, deviceId: string): void {
  const { entityId, version } = change;
  const rowId = queryValue<number>(`SELECT rowid FROM ${name} WHERE id = ?`, [entityId]);
  if (rowId === undefined) {
    return;
  }
  if (!immutable) {
    execute(`UPDATE ${name} SET ${versionColumn} = MAX(${versionColumn}, ?) WHERE id = ?`, [version, entityId]);
  }
  queueRow(name, rowId, deviceId);
}

/** The row was gone when its deletion was pushed. If it exists now, it has been written again since. */
function wasPushedFromHere({ eventId }: IncomingChange): boolean {
  return queryOne('SELECT 1 FROM sync_outbox WHERE id = ?', [eventId]) !== undefined;
}

/** A missing row that the outbox has heard of did exist here, and an echo must not bring it back. */
function wasDeletedHere(table: SyncTable, id: string): boolean {
  const entry = queryOne('SELECT 1 FROM sync_outbox WHERE entity_type = ? AND entity_id = ?', [
    table.name.toUpperCase(),
    id,
  ]);
  return entry !== undefined;
}

/** Physical items do not travel: a reservation is nothing without its item, while an exchange line keeps its value. */
function write(table: SyncTable, id: string, row: SyncRow): boolean {
  if (table.name === 'sales_stock_reservations' && !hasPhysicalItem(row['product_item_id'])) {
    return false;
  }
  const lostItsItem = table.name === 'exchange_items' && !hasPhysicalItem(row['original_product_item_id']);
  writeRow(table, id, lostItsItem ? { ...row, original_product_item_id: null } : row);
  reserveCodesOf(table, row);
  return true;
}

function hasPhysicalItem(id: unknown): boolean {
  return queryOne('SELECT 1 FROM product_items WHERE id = ?', [id ?? null]) !== undefined;
}

function versionOf(table: SyncTable, row: SyncRow): number {
  return Number(row[table.versionColumn] ?? row['version'] ?? row['updated_at'] ?? row['created_at'] ?? 0);
}

function isIdentical(incoming: SyncRow, local: SyncRow): boolean {
  return Object.entries(incoming).every(
    ([field, value]) => Object.hasOwn(local, field) && String(value ?? '') === String(local[field] ?? ''),
  );
}

function harmlessReason(sameDevice: boolean, identical: boolean, newer: boolean): string | null {
  if (sameDevice) {
    return 'SAME_DEVICE';
  }
  if (identical) {
    return 'IDENTICAL';
  }
  return newer ? null : 'STALE';
}

function logDetails(table: SyncTable, { entityId, eventId }: IncomingChange) {
  return { table: table.name, entityId, eventId };
}
