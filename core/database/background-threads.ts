import { PassThrough } from 'node:stream';
import { Worker } from 'node:worker_threads';
import { AnswerInParts, type Delivered } from '#common/bridge/answer-in-parts';
import { log } from '#core/logging/log';
import { getDatabase } from './connection.ts';

/** With one, every read would wait behind a backup. */
const MOST_THREADS = 2;
const IDLE_MS = 20_000;
/** A thread keeps the memory that its longest answer took. Ending the thread is the sure way to get it back. */
const LONG_ANSWER_BYTES = 8 * 1024 * 1024;

const STOPPED = 'The work stopped before it was finished. Try again.';

export interface JobOrder {
  task: string;
  args: unknown[];
  databasePath: string;
}

export type JobReport =
  'ready' | { part: Uint8Array } | { isDone: true } | { failure: { name: string; message: string } };

/** Plain functions of plain values: a thread has no platform, no services and no clock but the system's. */
export type Tasks = Record<string, (...args: never[]) => unknown>;

/** One run of a task. Its parts wait here for whoever carries them, so a slow reader never holds a thread. */
class Job {
  readonly task: string;
  readonly args: unknown[];
  /** Settles with the first part, so that an early failure is an ordinary one. */
  readonly answer = Promise.withResolvers<AsyncIterable<Uint8Array>>();
  readonly ended = Promise.withResolvers<void>();
  bytes = 0;
  private readonly parts = new PassThrough({ objectMode: true }).on('error', () => undefined);

  constructor(task: string, args: unknown[]) {
    this.task = task;
    this.args = args;
  }

  add(part: Uint8Array): void {
    this.bytes += part.length;
    this.parts.write(part);
    this.answer.resolve(this.parts);
  }

  end(failure?: unknown): void {
    if (failure) {
      this.answer.reject(failure);
      this.parts.destroy(new Error(STOPPED, { cause: failure }));
    } else {
      this.parts.end();
    }
    this.ended.resolve();
  }
}

interface Thread {
  worker: Worker;
  /** Until then it may not be ended: a thread that is ended while it loads SQLite takes the whole process with it. */
  ready: Promise<unknown>;
  job?: Job;
  retirement?: NodeJS.Timeout;
}

/** Runs what would hold the core's thread, and every till with it. Threads start on demand and retire when idle. */
class BackgroundThreads {
  /** The file that a thread runs. It knows the tasks, which lie above this layer. */
  entry: URL | undefined;
  readonly threads = new Set<Thread>();
  private readonly waiting: Job[] = [];
  private holds = 0;

  /** Answers a function that runs any of these tasks by name. The entry must serve them. */
  callerOf<Table extends Tasks>() {
    return async <Name extends keyof Table & string>(task: Name, ...args: Parameters<Table[Name]>) => {
      const job = new Job(task, args);
      this.waiting.push(job);
      this.dispatch();
      return new AnswerInParts<Delivered<Awaited<ReturnType<Table[Name]>>>>(await job.answer.promise);
    };
  }

  /** Runs the work once no thread has a file open: Windows neither renames nor removes an open file. */
  async whileIdle<Result>(work: () => Result): Promise<Result> {
    this.holds += 1;
    try {
      await Promise.all([...this.threads].map(async ({ job }) => job?.ended.promise));
      return work();
    } finally {
      this.holds -= 1;
      this.dispatch();
    }
  }

  /** Fails whatever runs or waits. An idle thread has nothing open, and keeps no process from ending. */
  async abandonJobs(): Promise<void> {
    this.waiting.splice(0).forEach((job) => job.end(new Error(STOPPED)));
    await Promise.all([...this.threads].filter(({ job }) => job).map((thread) => this.retire(thread)));
  }

  private dispatch(): void {
    while (this.holds === 0 && [...this.threads].filter(({ job }) => job).length < MOST_THREADS) {
      const job = this.waiting.shift();
      if (!job) {
        return;
      }
      try {
        this.begin(job);
      } catch (failure) {
        job.end(failure);
      }
    }
  }

  private begin(job: Job): void {
    const order: JobOrder = { task: job.task, args: job.args, databasePath: getDatabase().name };
    const thread = [...this.threads].find((other) => !other.job) ?? this.startThread();
    thread.worker.postMessage(order);
    thread.worker.ref();
    thread.job = job;
    clearTimeout(thread.retirement);
  }

  private startThread(): Thread {
    if (!this.entry) {
      throw new Error('The background threads have no entry.');
    }
    const worker = new Worker(this.entry);
    const ready = new Promise((resolve) => worker.once('message', resolve).once('exit', resolve));
    const thread: Thread = { worker, ready };
    worker
      .on('message', (report: JobReport) => this.receive(thread, report))
      .on('error', (failure) => log.error('[Background] A thread has stopped.', failure))
      .on('exit', () => {
        this.threads.delete(thread);
        thread.job?.end(new Error(STOPPED));
        this.dispatch();
      });
    this.threads.add(thread);
    return thread;
  }

  private receive(thread: Thread, report: JobReport): void {
    const { job, worker } = thread;
    if (!job || report === 'ready') {
      return;
    }
    if ('part' in report) {
      return job.add(report.part);
    }
    job.end('failure' in report ? Object.assign(new Error(), report.failure) : undefined);
    thread.job = undefined;
    worker.unref();
    if (job.bytes > LONG_ANSWER_BYTES) {
      void this.retire(thread);
    } else {
      thread.retirement = setTimeout(() => void this.retire(thread), IDLE_MS).unref();
    }
    this.dispatch();
  }

  private async retire(thread: Thread): Promise<void> {
    this.threads.delete(thread);
    await thread.ready;
    await thread.worker.terminate();
  }
}

export const backgroundThreads = new BackgroundThreads();
