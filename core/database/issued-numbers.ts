// What bears a number stays out when a backup is restored, so no number is issued again.
import type { Database } from 'better-sqlite3';
import { log } from '#core/logging/log';
import { queryAll } from './connection.ts';
import { tableExists } from './migrations/steps/columns.ts';

/** Raises the counters of a database that is about to replace the open one. What cannot be read is left out. */
export function carryIssuedNumbersInto(incoming: Database): void {
  incoming.transaction(() => {
    raiseCounters(incoming, 'identity_counters', 'entity_type');
    raiseCounters(incoming, 'pos_daily_bill_sequences', 'date_key');
  })();
}

function raiseCounters(database: Database, table: string, key: string): void {
  const counters = readableRows(table);
  const columns = Object.keys(counters[0] ?? {});
  if (columns.length === 0 || !tableExists(database, table)) {
    return;
  }
  const raise = database.prepare(
    `INSERT OR IGNORE INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})
     ON CONFLICT (${key}) DO UPDATE SET current_number = excluded.current_number, updated_at = excluded.updated_at
     WHERE excluded.current_number > current_number`,
  );
  counters.forEach((counter) => raise.run(Object.values(counter)));
}

function readableRows(table: string): object[] {
  try {
    return queryAll<object>(`SELECT * FROM ${table}`);
  } catch (failure) {
    log.warn(`[DatabaseRestore] The counters in ${table} cannot be read.`, failure);
    return [];
  }
}
