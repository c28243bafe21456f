import { randomUUID } from 'node:crypto';
import { insertRow, queryValue } from '#core/database/connection';
import { singleInstance } from '#core/platform/single-instance';

export type WriteOperation = 'CREATE' | 'UPDATE' | 'DELETE';

interface SyncQueueEntry {
  id: string;
  entityType: string;
  entityId: string;
  operation: WriteOperation;
  payload: unknown;
  status: 'PENDING';
  retryCount: number;
  lastError: null;
  createdAt: number;
  updatedAt: number;
  syncedAt: null;
}

/** The older per-record queue. It is still written, but the cloud sync sends only the outbox. */
export class SyncQueueService {
  static getInstance(): SyncQueueService {
    return singleInstance(SyncQueueService);
  }

  enqueue(entityType: string, entityId: string, operation: WriteOperation, payload: unknown): SyncQueueEntry {
    const now = Date.now();
    const entry: SyncQueueEntry = {
      id: randomUUID(),
      entityType,
      entityId,
      operation,
      payload,
      status: 'PENDING',
      retryCount: 0,
      lastError: null,
      createdAt: now,
      updatedAt: now,
      syncedAt: null,
    };
    insertRow('sync_queue', {
      id: entry.id,
      entity_type: entityType,
      entity_id: entityId,
      operation,
      payload: JSON.stringify(payload),
      status: entry.status,
      retry_count: entry.retryCount,
      created_at: now,
      updated_at: now,
    });
    return entry;
  }

  countPending(): number {
    return queryValue<number>(`SELECT COUNT(*) FROM sync_queue WHERE status IN ('PENDING', 'FAILED')`) ?? 0;
  }
}
