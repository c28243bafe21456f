import { signal } from '@angular/core';
import { failureText } from '../format/failure-text';

/** The error, warning and success messages of a screen, shown by `app-feedback`. */
export class Feedback {
  readonly error = signal('');
  readonly warning = signal('');
  readonly success = signal('');

  /** Shows a caught failure by its own sentence, or by the fallback when it has none. */
  fail(failure: unknown, fallback: string): void {
    this.refuse(failureText(failure, fallback));
  }

  /** The same, but what an earlier action has achieved stays on show. */
  addFailure(failure: unknown, fallback: string): void {
    this.error.set(failureText(failure, fallback));
  }

  /** Shows a sentence of the screen's own as the error. */
  refuse(message: string): void {
    this.clear();
    this.error.set(message);
  }

  /** For work that ran, but did not achieve all that was asked. */
  warn(message: string): void {
    this.clear();
    this.warning.set(message);
  }

  succeed(message: string): void {
    this.clear();
    this.success.set(message);
  }

  clear(): void {
    this.error.set('');
    this.warning.set('');
    this.success.set('');
  }

  /** Runs work that takes the error away, such as reading a list again, and shows it once more. */
  async keepError(work: () => Promise<unknown>): Promise<void> {
    const error = this.error();
    await work();
    if (error) {
      this.refuse(error);
    }
  }

  /** Clears the messages, runs the work and shows its failure. Answers whether it succeeded. */
  async attempt(fallback: string, work: () => Promise<unknown>): Promise<boolean> {
    this.clear();
    try {
      await work();
      return true;
    } catch (failure) {
      this.fail(failure, fallback);
      return false;
    }
  }
}
