/*
 * Sorts SQLite failures into damage and everything else, so that an integrity check answers false
 * for a damaged file, while another failure, such as a lock, still reaches the caller.
 */
import Sqlite, { type Database } from 'better-sqlite3';

export class DamagedDatabaseError extends Error {
  constructor(cause: unknown) {
    super('The database in use is damaged, so no backup can be made of it. Restore your latest backup.', { cause });
  }
}

export function isDamage(failure: unknown): boolean {
  // The pattern has no end anchor, so extended codes such as SQLITE_IOERR_READ match too.
  return failure instanceof Sqlite.SqliteError && /^SQLITE_(CORRUPT|NOTADB|IOERR)/.test(failure.code);
}

/** Some damage is listed by the check, and some stops it. */
export function passesIntegrityCheck(database: Database): boolean {
  try {
    return database.pragma('integrity_check', { simple: true }) === 'ok';
  } catch (failure) {
    if (isDamage(failure)) {
      return false;
    }
    throw failure;
  }
}
