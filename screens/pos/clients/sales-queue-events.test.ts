import { afterEach, expect, test, vi } from 'vitest';
import type { LocalEvent } from '#common/network/local-event';
import { SalesQueueEvents } from './sales-queue-events';

afterEach(() => vi.useRealTimers());

test('a burst of queue events reloads once, and none does after the page has closed', async () => {
  vi.useFakeTimers();
  const listeners = new Set<(event: LocalEvent) => void>();
  const refresh = vi.fn(async () => undefined);
  const events = new SalesQueueEvents((listener) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  }, refresh);
  const origin = { eventId: '', shopId: '', sourceDeviceId: '', entityType: '', entityId: '' };
  const push = (eventType: string, thenWait: number) => {
    listeners.forEach((hear) => hear({ ...origin, eventType, version: 1, sequence: 1, occurredAt: 0, payload: {} }));
    vi.advanceTimersByTime(thenWait);
  };

  await Promise.all([events.setMode('PAYMENT'), events.setMode('PAYMENT')]);
  expect(listeners.size).toBe(1);
  refresh.mockClear();

  push('SALE_CREATED', 500);
  push('SALE_AWAITING_PAYMENT', 100);
  push('PAYMENT_COMPLETED', 149);
  expect(refresh).not.toHaveBeenCalled();
  push('SALE_CREATED', 1);
  push('SALE_CANCELLED', 100);
  events.destroy();
  vi.runAllTimers();
  expect([refresh.mock.calls.length, listeners.size]).toEqual([1, 0]);
});
