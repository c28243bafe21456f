// Once the embedded service's copy has been emptied, the record of what was pushed to it and pulled from it is void.
// Kept, it would grow by the whole shop at every restore or erase.
import { execute } from '#core/database/connection';
import { RowBacklog } from './row-backlog.ts';

const voidRows = new RowBacklog('void_sync_history', ['sync_outbox', 'sync_inbox']);

export function declareHistoryVoid(): void {
  voidRows.fill();
}

/**
 * Only for the end of a pull: an entry that was still unsent at the emptying is needed until its echo has come back.
 * Answers whether there was a slice.
 */
export function dropVoidSlice(): boolean {
  const rows = voidRows.workOffSlice(({ table, after, through }) => {
    const settled = table === 'sync_outbox' ? `AND +status = 'SYNCED'` : '';
    execute(`DELETE FROM ${table} WHERE rowid > ? AND rowid <= ? ${settled}`, [after, through]);
  });
  return rows > 0;
}
