// The cloud serves the last change of each row, so a row can arrive before the change that frees its name, or before
// its parent. Such a change waits here, stored in the transaction that moves the cursor past it.
import Sqlite from 'better-sqlite3';
import type { IncomingChange } from '#common/sync/sync-exchange';
import type { UnappliedChanges } from '#common/sync/sync-status';
import { execute, queryAll, queryValue } from '#core/database/connection';
import { log } from '#core/logging/log';
import { tableOf } from './incoming-change.ts';

const SHOWN_CHANGES = 5;
const NAMING_COLUMN = /^(name|(product|supplier)_name|\w+_number|sku_code)$/;
const ALREADY_TAKEN = 'another record on this computer has its name or number';

const CLASHES: Record<string, string> = {
  SQLITE_CONSTRAINT_UNIQUE: ALREADY_TAKEN,
  SQLITE_CONSTRAINT_PRIMARYKEY: ALREADY_TAKEN,
  SQLITE_CONSTRAINT_FOREIGNKEY: 'it belongs to a record that is not on this computer',
};

export interface WaitingChange {
  position: number;
  change: IncomingChange;
}

/** Why a change has to wait. Any failure but that of a unique or foreign key is raised again. */
export function requireClash(failure: unknown): string {
  const clash = failure instanceof Sqlite.SqliteError ? CLASHES[failure.code] : undefined;
  if (!clash) {
    throw failure;
  }
  return clash;
}

export function keepWaiting(change: IncomingChange): void {
  execute('INSERT INTO sync_waiting_changes (table_name, entity_id, change_json) VALUES (?, ?, ?)', [
    tableOf(change).name,
    change.entityId,
    JSON.stringify(change),
  ]);
}

/** Whatever change of that row is waiting, this one takes its place. */
export function endWaitOfRow(change: IncomingChange): void {
  execute('DELETE FROM sync_waiting_changes WHERE table_name = ? AND entity_id = ?', [
    tableOf(change).name,
    change.entityId,
  ]);
}

export function forgetWaitingChanges(): void {
  execute('DELETE FROM sync_waiting_changes');
}

/** In the order of their arrival. */
export function waitingChanges(after: number, limit: number): WaitingChange[] {
  return queryAll<{ position: number; json: string }>(
    'SELECT position, change_json AS json FROM sync_waiting_changes WHERE position > ? ORDER BY position LIMIT ?',
    [after, limit],
  ).map(({ position, json }) => ({ position, change: JSON.parse(json) }));
}

/** Records what is wrong with a change that no further pass will apply. The log hears of it once. */
export function recordProblem({ position, change }: WaitingChange, clash: string): void {
  const table = tableOf(change).name;
  const row = Object.entries(change.payload.data ?? {});
  const name = row.find(([column, value]) => value && NAMING_COLUMN.test(column))?.[1] ?? change.entityId;
  const problem = `"${String(name)}" in ${table.replaceAll('_', ' ')}: ${clash}.`;
  const isNew = execute(
    'UPDATE sync_waiting_changes SET problem = @problem WHERE position = @position AND problem IS NOT @problem',
    { position, problem },
  );
  if (isNew) {
    log.warn('[CloudSync] A cloud change could not be applied', { table, entityId: change.entityId, problem });
  }
}

export function unappliedChanges(): UnappliedChanges {
  const recorded = 'FROM sync_waiting_changes WHERE problem IS NOT NULL';
  const first = queryAll<{ problem: string }>(`SELECT problem ${recorded} ORDER BY position LIMIT ${SHOWN_CHANGES}`);
  return {
    count: queryValue<number>(`SELECT COUNT(*) ${recorded}`) ?? 0,
    problems: first.map(({ problem }) => problem),
  };
}
