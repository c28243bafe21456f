/*
 * Times how long it takes to bring an empty SQLite file to the current schema by running the whole
 * migration catalogue.
 */
import path from 'node:path';
import Sqlite from 'better-sqlite3';
import { configureDatabase, createMigrationTable, runPendingMigrations } from '#core/database/migration-runner';
import { MIGRATIONS } from '#core/database/migrations/catalogue';
import type { Measure } from '../figure.ts';
import { timeEach } from '../timing.ts';

export const measure: Measure = async (folder) => {
  // The run number in the file name gives each run a file of its own; in a reused one no migration
  // would be pending.
  const samples = await timeEach(9, (run) => path.join(folder, `fresh-${run}.db`), createDatabase);
  return [{ name: 'A fresh database through every migration', samples, targets: [{ under: 1000 }] }];
};

function createDatabase(filePath: string): void {
  const database = new Sqlite(filePath);
  configureDatabase(database);
  createMigrationTable(database);
  runPendingMigrations(database, MIGRATIONS);
  database.close();
}
