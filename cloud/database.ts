import { chmodSync, existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { EMBEDDED_SERVICE } from '#common/sync/embedded-service';
import { SCHEMA_STEPS } from './schema.ts';

export type CloudDatabase = Sqlite.Database;

const FILE_NAME = EMBEDDED_SERVICE.fileName;

export function hasCloudDatabase(folder: string): boolean {
  return existsSync(join(folder, FILE_NAME));
}

/** The running service and the operator's commands may have the file open at the same time. */
export function openCloudDatabase(folder: string): CloudDatabase {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const file = join(folder, FILE_NAME);
  const database = new Sqlite(file, { timeout: 5000 });
  try {
    // It holds PIN verifiers and the certificate's key.
    chmodSync(file, 0o600);
    database.pragma('journal_mode = WAL');
    // A computer forgets what the service has acknowledged, so a commit has to survive a power cut.
    database.pragma('synchronous = FULL');
    database.pragma('foreign_keys = ON');
    // 4 MB: it mostly appends, and when embedded it shares the memory of a till.
    database.pragma('cache_size = -4000');
    atomically(database, () => {
      migrate(database);
    });
    return database;
  } catch (failure) {
    database.close();
    throw failure;
  }
}

/** Takes the write lock first, so what `work` reads cannot be changed by another process before it writes. */
export function atomically<Result>(database: CloudDatabase, work: () => Result): Result {
  return database.transaction(work).immediate();
}

function migrate(database: CloudDatabase): void {
  const version = Number(database.pragma('user_version', { simple: true }));
  if (version > SCHEMA_STEPS.length) {
    throw new Error('The cloud service data was written by a newer version of Ormida ERP.');
  }
  for (const step of SCHEMA_STEPS.slice(version)) {
    database.exec(step);
  }
  database.pragma(`user_version = ${SCHEMA_STEPS.length}`);
}
