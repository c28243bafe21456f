const BAR_WIDTH = 30;
const STEPS_IN_A_LOG = 10;

/** Rewrites itself on a terminal. In a log it leaves a line for every tenth of the work. */
export class ProgressLine {
  private readonly title: string;
  private readonly startedAt = performance.now();
  private loggedStep = 0;

  constructor(title: string) {
    this.title = title;
  }

  show(done: number, total: number, unit: string): void {
    const share = total === 0 ? 1 : done / total;
    const bar = '#'.repeat(Math.round(share * BAR_WIDTH)).padEnd(BAR_WIDTH, '.');
    const seconds = Math.round((performance.now() - this.startedAt) / 1000);
    const line = `${this.title} [${bar}] ${done} of ${total} ${unit}, ${seconds} s`;
    const step = Math.floor(share * STEPS_IN_A_LOG);

    if (process.stdout.isTTY) {
      process.stdout.write(`\r${line}${share === 1 ? '\n' : ''}`);
    } else if (step > this.loggedStep) {
      process.stdout.write(`${line}\n`);
    }
    this.loggedStep = step;
  }
}
