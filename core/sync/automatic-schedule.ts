import type { SyncReason } from '#common/sync/sync-status';
import { isWaiting } from '#common/timed-wait';
import { log } from '#core/logging/log';

const STARTUP_DELAY_MS = 2000;
const AUTOMATIC_INTERVAL_MS = 15_000;
const LONGEST_BACKOFF_MS = 300_000;

/** When cycles run by themselves: on two timers, and ever more rarely while they fail. */
export class AutomaticSchedule {
  private startupTimer: NodeJS.Timeout | undefined;
  private automaticTimer: NodeJS.Timeout | undefined;
  private automaticFailureCount = 0;
  private nextAutomaticAttemptAt = 0;

  get isBackingOff(): boolean {
    return isWaiting(this.nextAutomaticAttemptAt, LONGEST_BACKOFF_MS);
  }

  start(request: (reason: SyncReason) => void): void {
    this.stop();
    this.startupTimer = setTimeout(request, STARTUP_DELAY_MS, 'STARTUP');
    this.automaticTimer = setInterval(request, AUTOMATIC_INTERVAL_MS, 'INTERVAL');
  }

  stop(): void {
    clearTimeout(this.startupTimer);
    clearInterval(this.automaticTimer);
  }

  noteSuccess(): void {
    this.automaticFailureCount = 0;
    this.nextAutomaticAttemptAt = 0;
  }

  noteFailure(reason: SyncReason): void {
    const backoffMs = Math.min(LONGEST_BACKOFF_MS, AUTOMATIC_INTERVAL_MS * 2 ** this.automaticFailureCount);
    this.automaticFailureCount += 1;
    this.nextAutomaticAttemptAt = Date.now() + backoffMs;
    log.info('[CloudSync] Automatic sync backoff', { reason, backoffMs, failureCount: this.automaticFailureCount });
  }
}
