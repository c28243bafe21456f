import { computed, Injectable, signal } from '@angular/core';
import { failureText } from '#screens/shared/format/failure-text';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { Timer } from '#screens/shared/state/timer';

export const DATABASE_UNAVAILABLE = 'Database unavailable.';
const SHOWN_FOR_MS = 3000;
const READING_TIME_MS = 2000;

export type PosMessageTone = 'information' | 'warning' | 'error';

interface PosMessage {
  text: string;
  tone: PosMessageTone;
  persistent: boolean;
  isOfRead?: boolean;
}

/** The one line through which everything at the till reports. Each message replaces the one before it. */
@Injectable()
export class PosMessages {
  private readonly current = signal<PosMessage | null>(null);
  private readonly hideTimer = new Timer();
  private shownAt = 0;

  readonly posMessage = this.current.asReadonly();
  /** The scan field is framed in red then, since that is where the cashier looks. */
  readonly reportsTrouble = computed(() => ['warning', 'error'].includes(this.current()?.tone ?? ''));

  constructor() {
    readOnceConnected(
      () => this.current()?.isOfRead === true,
      () => this.clear(),
    );
  }

  inform(text: string, { persistent = false } = {}): void {
    this.show({ text, tone: 'information', persistent });
  }

  warn(text: string, { persistent = false } = {}): void {
    this.show({ text, tone: 'warning', persistent });
  }

  /** An error stays until it is dismissed or replaced. */
  error(text: string): void {
    this.show({ text, tone: 'error', persistent: true });
  }

  fail(failure: unknown, fallback: string): void {
    this.error(failureText(failure, fallback));
  }

  /** For what changes nothing: it has no more to say once the Main / Host is back. */
  failToRead(failure: unknown, fallback: string): void {
    this.show({ text: failureText(failure, fallback), tone: 'error', persistent: true, isOfRead: true });
  }

  clear(): void {
    this.hideTimer.cancel();
    this.current.set(null);
  }

  /** For input that may have been waiting: it must not wipe what the step before it has just reported. */
  clearIfRead(): void {
    if (performance.now() - this.shownAt >= READING_TIME_MS) {
      this.clear();
    }
  }

  private show(message: PosMessage): void {
    this.hideTimer.cancel();
    this.current.set(message);
    this.shownAt = performance.now();
    if (!message.persistent) {
      this.hideTimer.after(SHOWN_FOR_MS, () => this.clear());
    }
  }
}
