import { appendFileSync } from 'node:fs';
import { messageOf } from '#common/failure-text';
import { log } from '#core/logging/log';
import { readTextIfPresent, writeFileAtomically } from '#core/platform/atomic-file';
import { userDataPath } from '#core/platform/platform';

const LINES_BETWEEN_REWRITES = 10_000;

const lineOf = ([nonce, validUntil]: [string, number]) => `\n${validUntil} ${nonce}`;

/**
 * The nonces of the requests that were accepted and would still pass the clock check. They are kept in a file too, for
 * the next start, and not in the database, which a restore takes back to before them.
 */
export class TakenNonces {
  private readonly file = userDataPath('hub-nonces.txt');
  /** For each nonce, the last moment at which its request would pass. */
  private readonly nonces = new Map<string, number>();
  private linesAdded = 0;

  constructor() {
    this.withFile(() => {
      for (const [, validUntil, nonce = ''] of (readTextIfPresent(this.file) ?? '').matchAll(/^(\S+) (.+)$/gm)) {
        this.nonces.set(nonce, Number(validUntil));
      }
      this.rewriteFile();
    });
  }

  has(nonce: string): boolean {
    return (this.nonces.get(nonce) ?? -Infinity) >= Date.now();
  }

  add(nonce: string, validUntil: number): void {
    this.nonces.set(nonce, validUntil);
    this.linesAdded += 1;
    this.withFile(() => appendFileSync(this.file, lineOf([nonce, validUntil])));
    if (this.linesAdded >= LINES_BETWEEN_REWRITES) {
      this.withFile(() => this.rewriteFile());
    }
  }

  private rewriteFile(): void {
    this.linesAdded = 0;
    for (const nonce of this.nonces.keys()) {
      if (!this.has(nonce)) {
        this.nonces.delete(nonce);
      }
    }
    writeFileAtomically(this.file, [...this.nonces].map(lineOf).join(''));
  }

  /** A full disk must not shut the counters out. */
  private withFile(work: () => void): void {
    try {
      work();
    } catch (failure) {
      log.warn('[Hub] The accepted requests could not be kept for the next start.', messageOf(failure));
    }
  }
}
