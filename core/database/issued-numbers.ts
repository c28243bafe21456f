// Labels and receipts that are out stay out when a backup is restored, so their numbers are never issued again.
import type { Database } from 'better-sqlite3';
import { log } from '#core/logging/log';
import { cloudServicePlace } from './cloud-copy.ts';
import { queryAll } from './connection.ts';
import { tableExists } from './migrations/steps/columns.ts';

const PRINTED_CODES = ['BARCODE', 'EXCHANGE'];

interface CodeCounter {
  entity_type: string;
}

/** Raises the counters of a database that is about to replace the open one. What cannot be read is left out. */
export function carryIssuedNumbersInto(incoming: Database): void {
  // An off-site service brings the later records back, so every code that they bear is still taken.
  const keepsEveryCode = cloudServicePlace() === 'ELSEWHERE';
  const codeCounters = readableRows<CodeCounter>('identity_counters').filter(
    (counter) => keepsEveryCode || PRINTED_CODES.includes(counter.entity_type),
  );
  const billSequences = readableRows<object>('pos_daily_bill_sequences');
  incoming.transaction(() => {
    raiseCounters(incoming, 'identity_counters', 'entity_type', codeCounters);
    raiseCounters(incoming, 'pos_daily_bill_sequences', 'date_key', billSequences);
  })();
}

function raiseCounters(database: Database, table: string, key: string, counters: object[]): void {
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

function readableRows<Row>(table: string): Row[] {
  try {
    return queryAll<Row>(`SELECT * FROM ${table}`);
  } catch (failure) {
    log.warn(`[DatabaseRestore] The counters in ${table} cannot be read.`, failure);
    return [];
  }
}
