import type { LocalEvent } from '#common/network/local-event';
import { log } from '#core/logging/log';
import { RecentIds } from './recent-ids.ts';

export type LocalEventListener = (event: LocalEvent) => void;

/** Carries events to this computer's windows and, on a Main / Host, to the other computers. */
export class LocalEventBus {
  private sequence = 0;
  private readonly listeners = new Set<LocalEventListener>();
  private readonly published = new RecentIds();

  /** False for an event that was published before. Never fails: the change that it tells of has committed. */
  publish(event: LocalEvent): boolean {
    const { eventId, eventType, sequence } = event;
    if (!this.published.remember(eventId)) {
      return false;
    }
    this.sequence = Math.max(this.sequence, sequence);
    log.info('[LocalEvent] Published', { eventId, eventType, sequence });
    for (const listener of [...this.listeners]) {
      try {
        listener(event);
      } catch (failure) {
        log.warn('[LocalEvent] A listener failed.', failure);
      }
    }
    return true;
  }

  subscribe(listener: LocalEventListener): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  nextSequence(): number {
    return this.sequence + 1;
  }
}
