// Reads and writes of a synchronized row. A table's name comes from the fixed list, never from the network.
import { messageOf } from '#common/failure-text';
import type { SyncRow } from '#common/sync/sync-exchange';
import type { SyncTable } from '#common/sync/sync-tables';
import { execute, queryOne } from '#core/database/connection';

const COLUMN_NAME = /^[a-z0-9_]+$/;

export function readRow(table: SyncTable, id: string): SyncRow | undefined {
  return queryOne<SyncRow>(`SELECT * FROM ${table.name} WHERE id = ?`, [id]);
}

/** Never a REPLACE, which would delete the row first and take its children with it. */
export function writeRow(table: SyncTable, id: string, row: SyncRow): void {
  const fields = Object.entries({ ...row, id }).filter(([name]) => COLUMN_NAME.test(name));
  const columns = fields.map(([name]) => `"${name}"`);
  const assignments = columns.filter((column) => column !== '"id"').map((column) => `${column} = excluded.${column}`);
  execute(
    `INSERT INTO ${table.name} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})
     ON CONFLICT (id) DO ${assignments.length > 0 ? `UPDATE SET ${assignments.join(', ')}` : 'NOTHING'}`,
    fields.map(([, value]) => value),
  );
}

/** False, with nothing changed, when other rows still refer to it. */
export function deleteUnlessReferenced(table: SyncTable, id: string): boolean {
  try {
    execute(`DELETE FROM ${table.name} WHERE id = ?`, [id]);
    return true;
  } catch (failure) {
    if (messageOf(failure) === 'FOREIGN KEY constraint failed') {
      return false;
    }
    throw failure;
  }
}
