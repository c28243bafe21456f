import { once } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import type { Figure } from '../figure.ts';

const LONGEST_WAIT_MS = 100;
/** What a screen asks for just after it has painted, and what the core clears up after an answer, count too. */
const AFTERMATH_MS = 300;

/** Another counter, which scans while the owner works. */
export class Scanner {
  private readonly thread: Worker;

  constructor(address: string, barcodes: string[]) {
    this.thread = new Worker(new URL('./scanner-thread.ts', import.meta.url), { workerData: { address, barcodes } });
  }

  /** The longest that a scan waited during the work. Where the work answers the time it took, that is listed too. */
  async during(name: string, work: () => Promise<number | void>, limits: Limits = {}): Promise<Figure[]> {
    await this.takeLongestWait();
    const took = await work();
    await pause(AFTERMATH_MS);
    const { wait = LONGEST_WAIT_MS, done } = limits;
    const figures: Figure[] = [{ name, samples: [await this.takeLongestWait()], targets: [{ under: wait }] }];
    if (took) {
      const label = done ? `${name}, until done` : '  until done';
      figures.push({ name: label, samples: [took], targets: done ? [{ under: done }] : [] });
    }
    return figures;
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.thread.terminate();
  }

  private async takeLongestWait(): Promise<number> {
    this.thread.postMessage('longest wait');
    const [longestWait] = await once(this.thread, 'message');
    return longestWait;
  }
}

/** In milliseconds. */
interface Limits {
  wait?: number;
  done?: number;
}
