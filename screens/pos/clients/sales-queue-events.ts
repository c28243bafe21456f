import type { Subscription } from '#common/bridge/desktop-bridge';
import type { LocalEvent } from '#common/network/local-event';

/** The combined counter, the billing counter and the cashier counter. */
export type WorkspaceMode = 'GENERAL' | 'BILLING' | 'PAYMENT';

const QUEUE_EVENTS = ['SALE_AWAITING_PAYMENT', 'SALE_CANCELLED', 'PAYMENT_COMPLETED', 'HUB_RECONNECTED'];

/** Reloads a cashier counter's payment queue once after each burst of events that may have changed it. */
export class SalesQueueEvents {
  private generation = 0;
  private destroyed = false;
  private unsubscribe: (() => void) | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly subscribe: Subscription<LocalEvent>,
    private readonly refresh: () => Promise<void>,
    private readonly delay = 150,
  ) {}

  async setMode(mode: WorkspaceMode): Promise<void> {
    this.stop();
    const generation = this.generation;
    if (mode !== 'PAYMENT' || this.destroyed) {
      return;
    }
    await this.refresh();
    if (generation === this.generation) {
      this.unsubscribe = this.subscribe((event) => this.hear(event, generation));
    }
  }

  /** As after an event. Where none come, nothing is reloaded either. */
  reloadSoon(): void {
    if (this.unsubscribe) {
      clearTimeout(this.timer);
      this.timer = setTimeout(this.refresh, this.delay);
    }
  }

  destroy(): void {
    this.destroyed = true;
    this.stop();
  }

  private hear(event: LocalEvent, generation: number): void {
    if (generation === this.generation && QUEUE_EVENTS.includes(event.eventType)) {
      this.reloadSoon();
    }
  }

  private stop(): void {
    this.generation++;
    clearTimeout(this.timer);
    this.unsubscribe?.();
    this.unsubscribe = undefined;
  }
}
