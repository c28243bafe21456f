import path from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect } from 'vitest';
import { EMBEDDED_SERVICE } from '#common/sync/embedded-service';
import { BUSINESS_SYNC_TABLES } from '#common/sync/sync-tables';
import type { Computer } from '../support/computer.ts';

/** The sync's own records, the counters that a restore keeps, and the templates that every start writes anew. */
const BOOKKEEPING = /^(sync_|_|sqlite_|identity_counters|pos_daily_bill_sequences|(barcode|receipt)_template)/;

export const databasePathOf = (computer: Computer) => path.join(computer.userData, 'database', 'ormida.db');

export function readColumn(databasePath: string, sql: string): unknown[] {
  return read(databasePath, (database) => database.prepare(sql).pluck().all());
}

export function businessTables(databasePath: string): Record<string, unknown[]> {
  const tables = readColumn(databasePath, `SELECT name FROM sqlite_master WHERE type = 'table'`).map(String);
  return read(databasePath, (database) =>
    Object.fromEntries(
      tables
        .filter((table) => !BOOKKEEPING.test(table))
        .map((table) => [table, database.prepare(`SELECT * FROM ${table}`).all()]),
    ),
  );
}

/** The embedded service holds the rows of the database, and no others. */
export function expectCloudToMatchDatabase(computer: Computer): void {
  const everyRow = BUSINESS_SYNC_TABLES.map(({ name }) => `SELECT '${name} ' || id FROM ${name}`).join(' UNION ');
  const inCloud = readColumn(
    path.join(computer.userData, EMBEDDED_SERVICE.folderName, EMBEDDED_SERVICE.fileName),
    `SELECT table_name || ' ' || entity_id FROM sync_events WHERE superseded_at IS NULL AND NOT deleted ORDER BY 1`,
  );
  expect(inCloud).toEqual(readColumn(databasePathOf(computer), `${everyRow} ORDER BY 1`));
}

function read<Result>(databasePath: string, work: (database: Sqlite.Database) => Result): Result {
  const database = new Sqlite(databasePath, { readonly: true });
  try {
    return work(database);
  } finally {
    database.close();
  }
}
