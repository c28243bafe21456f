// SQLite copies its write-ahead log into the database, and waits for the disk, inside the commit that makes the log
// long. After ordinary work that is brief. Whoever writes much has it done in the background instead.
import fs from 'node:fs/promises';
import { log } from '#core/logging/log';
import { backgroundThreads } from './background-threads.ts';
import { getDatabase, queryOne } from './connection.ts';
import { withFile } from './database-files.ts';

/** The length at which SQLite steps in. */
const USUAL_LOG_PAGES = 1000;
const LONG_LOG_PAGES = USUAL_LOG_PAGES / 2;

export const CHECKPOINT_TASKS = { checkpoint };

const inBackground = backgroundThreads.callerOf<typeof CHECKPOINT_TASKS>();

let holds = 0;

/** Until the work has ended no commit makes a checkpoint, however long the log becomes. Then a thread makes it. */
export async function withCheckpointAfter<Result>(work: () => Result | Promise<Result>): Promise<Result> {
  const database = getDatabase();
  database.pragma('wal_autocheckpoint = 0');
  holds += 1;
  try {
    const result = await work();
    await checkpointInBackground();
    return result;
  } finally {
    holds -= 1;
    if (holds === 0 && database.open) {
      database.pragma(`wal_autocheckpoint = ${USUAL_LOG_PAGES}`);
    }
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

/** Waits until a power cut would spare every commit so far. Meanwhile others commit. It never fails either. */
export async function untilLogIsOnDisk(): Promise<void> {
  try {
    const file = await fs.open(`${getDatabase().name}-wal`, 'r+');
    await file.datasync().finally(() => file.close());
  } catch (failure) {
    log.warn('[Database] The latest commits were left to the system to write.', failure);
  }
}

/** The job's own connection may only read. */
function checkpoint(): void {
  withFile(getDatabase().name, {}, (database) => database.pragma('wal_checkpoint(PASSIVE)'));
}
