import fs from 'node:fs';
import Sqlite, { type Database } from 'better-sqlite3';
import { log } from '#core/logging/log';
import { renameFile } from '#core/platform/file-system';

/** SQLite's write-ahead log and shared memory. They belong to their database file and travel with it. */
const SIDECAR_SUFFIXES = ['-wal', '-shm'];

export function moveSidecars(from: string, to: string): void {
  for (const suffix of SIDECAR_SUFFIXES) {
    if (fs.existsSync(from + suffix)) {
      renameFile(from + suffix, to + suffix);
    }
  }
}

export function removeDatabaseFile(filePath: string): void {
  for (const suffix of ['', '-journal', ...SIDECAR_SUFFIXES]) {
    fs.rmSync(filePath + suffix, { force: true });
  }
}

/** One that will not go, because a virus scanner holds it, must neither fail the work nor hide why that failed. */
export function discardWorkingFile(filePath: string): void {
  try {
    removeDatabaseFile(filePath);
  } catch (failure) {
    log.warn('[Database] A working file could not be removed.', failure);
  }
}

/** Where a restore keeps the live database until the restored one has proved sound. */
export function preRestorePath(livePath: string): string {
  return `${livePath}.pre-restore`;
}

/** A process that dies in mid-restore can leave no file at the live path. The shop must not then start empty. */
export function undoInterruptedRestore(livePath: string): boolean {
  const previousPath = preRestorePath(livePath);
  if (fs.existsSync(livePath) || !fs.existsSync(previousPath)) {
    return false;
  }
  moveSidecars(previousPath, livePath);
  renameFile(previousPath, livePath);
  return true;
}

/** Raises a plain sentence in place of SQLite's own when it could not write a file in the folder. */
export function explainUnwritableFolder(failure: unknown, folder: string): void {
  const code = failure instanceof Sqlite.SqliteError ? failure.code : '';
  if (/^SQLITE_(CANTOPEN|READONLY|PERM)/.test(code)) {
    throw new Error(`Ormida cannot write to ${folder}. Choose another folder.`, { cause: failure });
  }
  if (code === 'SQLITE_FULL') {
    const remedy = 'Free some space there, or choose another folder.';
    throw new Error(`There is no room left in ${folder}: the disk is full. ${remedy}`, { cause: failure });
  }
}

export function isSameFile(firstPath: string, secondPath: string): boolean {
  const [first, second] = [firstPath, secondPath].map((filePath) =>
    fs.statSync(filePath, { bigint: true, throwIfNoEntry: false }),
  );
  return first !== undefined && first.dev === second?.dev && first.ino === second.ino;
}

export function withFile<Result>(
  filePath: string,
  options: Sqlite.Options,
  work: (database: Database) => Result,
): Result {
  const database = new Sqlite(filePath, { ...options, fileMustExist: true });
  try {
    return work(database);
  } finally {
    database.close();
  }
}
