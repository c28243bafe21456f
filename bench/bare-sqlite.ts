import { hash, randomUUID } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import Sqlite from 'better-sqlite3';
import { configureDatabase } from '#core/database/migration-runner';
import { Dice } from './dice.ts';
import type { BareOperation } from './figure.ts';
import { timeEach } from './timing.ts';

const ROWS = 500_000;
const INSERTS_IN_A_TRANSACTION = 30;

export type BareTimes = Record<BareOperation, number[]>;

/** Unique, and in no order: like most keys that the application writes, each falls on a page of its own. */
const codeOf = (rowNumber: number): string => hash('sha1', String(rowNumber));

/** What this machine's SQLite does with nothing of ours around it, under the application's pragmas. */
export async function measureBareSqlite(folder: string): Promise<BareTimes> {
  fs.mkdirSync(folder, { recursive: true });
  const database = new Sqlite(path.join(folder, 'bare.db'));
  try {
    configureDatabase(database);
    database.exec('CREATE TABLE bare (id TEXT PRIMARY KEY NOT NULL, code TEXT NOT NULL UNIQUE, created_at INTEGER)');
    const insert = database.prepare('INSERT INTO bare VALUES (?, ?, ?)');
    const select = database.prepare('SELECT * FROM bare WHERE code = ?');
    const dice = new Dice();
    let rowCount = 0;
    const newRows = (length: number) => Array.from({ length }, () => [randomUUID(), codeOf(rowCount++), Date.now()]);
    const insertRows = database.transaction((rows: unknown[][]) => rows.forEach((row) => insert.run(row)));

    insertRows(newRows(ROWS));
    database.pragma('wal_checkpoint(TRUNCATE)');
    return {
      read: await timeEach(
        20_000,
        () => codeOf(dice.below(ROWS)),
        (code) => select.get(code),
      ),
      transaction: await timeEach(500, () => newRows(INSERTS_IN_A_TRANSACTION), insertRows),
    };
  } finally {
    database.close();
    fs.rmSync(folder, { recursive: true });
  }
}
