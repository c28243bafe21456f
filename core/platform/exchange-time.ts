/** A line that carries less is taken for a broken one. */
const SLOWEST_BYTES_PER_MS = 16;

/** As from a signal of the platform's own. */
const TOO_LATE = new DOMException('The exchange took too long.', 'TimeoutError');

/** Ends an exchange that has waited too long. What a slow line needs for the bytes themselves does not count as waiting. */
export class ExchangeTime {
  private readonly late = new AbortController();
  readonly signal = this.late.signal;
  private end: number;
  private timer: NodeJS.Timeout | undefined;

  constructor(longestWaitMs: number) {
    this.end = performance.now() + longestWaitMs;
    this.allowFor(0);
  }

  allowFor(bytes: number): void {
    this.end += bytes / SLOWEST_BYTES_PER_MS;
    this.stop();
    this.timer = setTimeout(() => this.late.abort(TOO_LATE), this.end - performance.now()).unref();
  }

  stop(): void {
    clearTimeout(this.timer);
  }
}
