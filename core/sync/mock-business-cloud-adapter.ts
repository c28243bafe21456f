/*
 * Keeps pushed entries in memory and acknowledges all of them at once. `pushed` grows over the
 * calls in their order, so an entry pushed twice is listed twice; what is not overridden here
 * comes from `EmptyCloudAdapter`.
 */
import type { PushAnswer } from '#common/sync/sync-exchange';
import type { CloudConnectionResult } from '#common/sync/sync-status';
import { EmptyCloudAdapter } from './business-cloud-adapter.ts';
import type { OutboxEntry } from './sync-outbox-service.ts';

/** A cloud in memory that accepts everything. */
export class MockBusinessCloudAdapter extends EmptyCloudAdapter {
  readonly pushed: OutboxEntry[] = [];

  pushChanges(entries: OutboxEntry[]): Promise<PushAnswer> {
    this.pushed.push(...entries);
    return Promise.resolve({ acknowledgedIds: entries.map((entry) => entry.id) });
  }

  testConnection(): Promise<CloudConnectionResult> {
    return Promise.resolve({
      connected: true,
      projectId: 'test-project',
      message: 'Business cloud connection verified.',
    });
  }
}
