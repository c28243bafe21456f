import { signal } from '@angular/core';

/** Keeps a piece of work from running twice at once. */
export class Busy {
  private readonly running = signal(false);

  readonly active = this.running.asReadonly();

  /** Does nothing, and answers undefined, while earlier work is still running. */
  async run<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
    if (this.running()) {
      return undefined;
    }
    this.running.set(true);
    try {
      return await work();
    } finally {
      this.running.set(false);
    }
  }
}
