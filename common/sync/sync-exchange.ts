// What a computer and the shop's cloud service say to each other about business changes.

export const SYNC_PATHS = {
  push: '/v1/business-sync/push',
  pull: '/v1/business-sync/pull',
  acknowledge: '/v1/business-sync/acknowledge',
  empty: '/v1/business-sync/empty',
} as const;

export const PULL_PAGE_SIZE = 200;

export const SYNC_OPERATIONS = ['CREATE', 'UPDATE', 'DELETE'] as const;

export type SyncOperation = (typeof SYNC_OPERATIONS)[number];

/** A row of a synchronized table, by column name. */
export type SyncRow = Record<string, unknown>;

export interface IncomingChange {
  eventId: string;
  /** The device on which the change arose. */
  source: string;
  entityType: string;
  entityId: string;
  operation?: string | undefined;
  version: number;
  payload: {
    table?: string | null | undefined;
    data?: SyncRow | null | undefined;
    deleted?: unknown;
  };
}

export interface PushRejection {
  id: string;
  code: string;
  message: string;
}

export interface PushAnswer {
  acknowledgedIds: string[];
  rejected?: PushRejection[] | null | undefined;
}
