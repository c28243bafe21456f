// Labels and receipts that are out stay out when a backup is restored, so their numbers are never issued again.
import { randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import { IDENTITY_CODE_FORMATS } from '#common/identity-codes';
import { localDate, startOfLocalDay } from '#common/local-date';
import { log } from '#core/logging/log';
import { cloudServicePlace } from './cloud-copy.ts';
import { queryAll } from './connection.ts';
import { tableExists } from './migrations/steps/columns.ts';

/**
 * Counted in steps of so many milliseconds since 1970, a number is ahead of all that were issued. A till knows a credit by
 * six digits.
 */
const PRINTED_CODES = { BARCODE: 100, EXCHANGE: 3_600_000, PAYMENT: 60_000 };

/** Raises the counters of a database that is about to replace the open one. What cannot be read is left out. */
export function carryIssuedNumbersInto(incoming: Database): void {
  const codeCounters = readableRows<{ entity_type: string }>('identity_counters');
  // An off-site service brings the later records back, so every code that they bear is still taken.
  const keepsEveryCode = cloudServicePlace() === 'ELSEWHERE';
  const takenCounters = codeCounters.filter(({ entity_type }) => keepsEveryCode || entity_type in PRINTED_CODES);
  const barcodeCounter = codeCounters.filter(({ entity_type }) => entity_type === 'BARCODE');
  const billSequences = readableRows<object>('pos_daily_bill_sequences');
  incoming.transaction(() => {
    if (!raiseCounters(incoming, 'identity_counters', 'entity_type', barcodeCounter)) {
      leavePrintedCodesBehind(incoming);
    }
    raiseCounters(incoming, 'identity_counters', 'entity_type', takenCounters);
    raiseCounters(incoming, 'pos_daily_bill_sequences', 'date_key', billSequences);
  })();
}

/** For a database that cannot tell what has been printed, as on a new computer. */
export function leavePrintedCodesBehind(database: Database): void {
  const now = Date.now();
  const counters = (['BARCODE', 'EXCHANGE', 'PAYMENT'] as const).map((entity_type) => ({
    id: randomUUID(),
    entity_type,
    ...IDENTITY_CODE_FORMATS[entity_type],
    current_number: Math.floor(now / PRINTED_CODES[entity_type]),
    created_at: now,
    updated_at: now,
  }));
  raiseCounters(database, 'identity_counters', 'entity_type', counters);
  // No shop makes a bill every second.
  const secondsOfDay = Math.ceil((now - startOfLocalDay(now)) / 1000);
  const billsOfToday = {
    date_key: localDate(now).slice(2).replaceAll('-', ''),
    current_number: Math.max(1, secondsOfDay),
    updated_at: now,
  };
  raiseCounters(database, 'pos_daily_bill_sequences', 'date_key', [billsOfToday]);
}

/** Answers whether one was at least as far as that of the database. */
function raiseCounters(database: Database, table: string, key: string, counters: object[]): boolean {
  const columns = Object.keys(counters[0] ?? {});
  if (columns.length === 0 || !tableExists(database, table)) {
    return false;
  }
  const raise = database.prepare(
    `INSERT OR IGNORE INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})
     ON CONFLICT (${key}) DO UPDATE SET current_number = excluded.current_number, updated_at = excluded.updated_at
     WHERE excluded.current_number >= current_number`,
  );
  return counters.filter((counter) => raise.run(Object.values(counter)).changes > 0).length > 0;
}

function readableRows<Row>(table: string): Row[] {
  try {
    return queryAll<Row>(`SELECT * FROM ${table}`);
  } catch (failure) {
    log.warn(`[DatabaseRestore] The counters in ${table} cannot be read.`, failure);
    return [];
  }
}
