// SQLite copies its write-ahead log into the database, and waits for the disk, inside the commit that makes the log
// long. After ordinary work that is brief. Whoever writes much has it done in the background instead.
import { log } from '#core/logging/log';
import { backgroundThreads } from './background-threads.ts';
import { getDatabase, queryOne } from './connection.ts';
import { withFile } from './database-files.ts';

/** Half of the length at which SQLite steps in. */
const LONG_LOG_PAGES = 500;

export const CHECKPOINT_TASKS = { checkpoint };

const inBackground = backgroundThreads.callerOf<typeof CHECKPOINT_TASKS>();

/** Commits the work without a checkpoint, however long the log becomes. */
export function withoutCheckpoint<Result>(work: () => Result): Result {
  const database = getDatabase();
  const usualPages = Number(database.pragma('wal_autocheckpoint', { simple: true }));
  database.pragma('wal_autocheckpoint = 0');
  try {
    return work();
  } finally {
    database.pragma(`wal_autocheckpoint = ${usualPages}`);
  }
}

/** Does nothing while the log is short. It never fails: what it leaves undone falls to a later commit. */
export async function checkpointInBackground(): Promise<void> {
  try {
    const pages = queryOne<{ log: number; checkpointed: number }>('PRAGMA wal_checkpoint(NOOP)');
    if (pages && pages.log >= LONG_LOG_PAGES && pages.checkpointed < pages.log) {
      await (await inBackground('checkpoint')).read();
    }
  } catch (failure) {
    log.warn('[Database] A checkpoint was left for later.', failure);
  }
}

/** The job's own connection may only read. */
function checkpoint(): void {
  withFile(getDatabase().name, {}, (database) => database.pragma('wal_checkpoint(PASSIVE)'));
}
