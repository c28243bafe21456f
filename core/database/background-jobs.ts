import type { MessagePort } from 'node:worker_threads';
import Sqlite from 'better-sqlite3';
import { writeParts } from '#common/bridge/answer-in-parts';
import { messageOf } from '#common/failure-text';
import type { JobOrder, JobReport, Tasks } from './background-threads.ts';
import { setConnection } from './connection.ts';

/** A background thread's end of `background-threads.ts`. The core sends it one order at a time. */
export function serveJobs(core: MessagePort, tasks: Tasks): void {
  const report = (message: JobReport, transfer: ArrayBuffer[] = []) => core.postMessage(message, transfer);

  async function carryOut({ task, args }: JobOrder): Promise<void> {
    const run = tasks[task];
    if (!run) {
      throw new Error(`Unknown background task: ${task}`);
    }
    for (const part of writeParts(await Reflect.apply(run, undefined, args))) {
      report({ part }, [part.buffer]);
    }
  }

  // The first database loads SQLite itself.
  new Sqlite(':memory:').close();
  report('ready');

  core.on('message', (order: JobOrder) => {
    inSnapshot(order.databasePath, () => carryOut(order)).then(
      () => report({ isDone: true }),
      // A database error would lose its message on the way to the other thread.
      (failure: unknown) =>
        report({ failure: { name: failure instanceof Error ? failure.name : 'Error', message: messageOf(failure) } }),
    );
  });
}

/** The work reads one state of the database, with every commit made before it began. Nothing stays open after it. */
async function inSnapshot(databasePath: string, work: () => Promise<void>): Promise<void> {
  const database = new Sqlite(databasePath, { readonly: true });
  try {
    // The process keeps much of what SQLite has once allocated, so the cache is small and long sorts go to a file.
    database.pragma('cache_size = -8000');
    database.exec('BEGIN');
    setConnection(database);
    await work();
  } finally {
    setConnection(undefined);
    database.close();
  }
}
