import type { IncomingChange, PushAnswer } from '#common/sync/sync-exchange';
import type { CloudConnectionResult } from '#common/sync/sync-status';
import type { OutboxEntry } from './sync-outbox-service.ts';

export const NO_CLOUD_CONFIGURATION = 'Business cloud configuration is unavailable for this shop.';

/** A batch that meets a retryable one is put off. Any other failure marks it as failed. */
export class BusinessCloudError extends Error {
  readonly retryable: boolean;

  constructor(message: string, retryable: boolean, options?: ErrorOptions) {
    super(message, options);
    this.name = 'BusinessCloudError';
    this.retryable = retryable;
  }
}

/** The service refuses a request of this size, whatever it holds. */
export class PushTooLargeError extends BusinessCloudError {
  constructor(message: string) {
    super(message, false);
    this.name = 'PushTooLargeError';
  }
}

export interface PullPage {
  changes: IncomingChange[];
  cursor: string | null;
  hasMore: boolean;
}

export interface CloudInspection {
  hasData: boolean;
  sampleCount: number;
}

/** The sync engine's only way to the shop's cloud service. */
export interface BusinessCloudAdapter {
  pushChanges(entries: OutboxEntry[]): Promise<PushAnswer>;
  /** A null cursor asks from the beginning. */
  pullChanges(cursor: string | null): Promise<PullPage>;
  inspectCloudData(): Promise<CloudInspection>;
  acknowledge(eventIds: string[]): Promise<void>;
  /** Only an embedded service allows it. */
  emptyBusinessCopy(): Promise<void>;
  testConnection(): Promise<CloudConnectionResult>;
  /** Where the latest pull ended, whether or not its page could be applied. */
  getCursor(): string | null;
}

/** What the adapters without a service share: there is never anything to pull. */
export abstract class EmptyCloudAdapter implements BusinessCloudAdapter {
  abstract pushChanges(entries: OutboxEntry[]): Promise<PushAnswer>;
  abstract testConnection(): Promise<CloudConnectionResult>;

  pullChanges(): Promise<PullPage> {
    return Promise.resolve({ changes: [], cursor: null, hasMore: false });
  }

  inspectCloudData(): Promise<CloudInspection> {
    return Promise.resolve({ hasData: false, sampleCount: 0 });
  }

  acknowledge(): Promise<void> {
    return Promise.resolve();
  }

  emptyBusinessCopy(): Promise<void> {
    return Promise.resolve();
  }

  getCursor(): null {
    return null;
  }
}

/** For a computer that does not own the cloud link. */
export class UnavailableBusinessCloudAdapter extends EmptyCloudAdapter {
  pushChanges(): Promise<PushAnswer> {
    return Promise.reject(new Error(NO_CLOUD_CONFIGURATION));
  }

  testConnection(): Promise<CloudConnectionResult> {
    return Promise.reject(new Error(NO_CLOUD_CONFIGURATION));
  }
}
