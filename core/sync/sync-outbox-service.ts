import { randomUUID } from 'node:crypto';
import type { SyncOperation } from '#common/sync/sync-exchange';
import { execute, insertRow, queryAll, queryValue } from '#core/database/connection';
import { log } from '#core/logging/log';

const BATCH_SIZE = 50;
const LONGEST_ERROR = 500;
const LONGEST_RETRY_DELAY_MS = 300_000;
const LEGACY_PROTOCOL_ERRORS = ['Financial records and events are immutable.', 'Stock movements are immutable.'];

type OutboxStatus = 'PENDING' | 'SYNCING' | 'SYNCED' | 'FAILED';

export interface OutboxEntry {
  id: string;
  entityType: string;
  entityId: string;
  operation: SyncOperation;
  /** As stored, it only names the table and the row. Hydration puts the row itself in the pushed copy. */
  payloadJson: string;
  version: number;
  originDeviceId: string;
  status: OutboxStatus;
  attemptCount: number;
  lastAttemptAt: number | null;
  nextAttemptAt: number | null;
  lastError: string | null;
  createdAt: number;
  updatedAt: number;
  syncedAt: number | null;
}

type NewOutboxEntry = Pick<OutboxEntry, 'entityType' | 'entityId' | 'operation' | 'version' | 'originDeviceId'> & {
  payload: object;
};

// Triggers stamp whole seconds, so only the row id keeps a parent ahead of its children.
const oldestWhere = (condition: string) => `
  SELECT * FROM (SELECT rowid FROM sync_outbox WHERE ${condition} ORDER BY created_at, rowid LIMIT @limit)`;

// Asked apart, the entries without a retry time come off the index in order, however long the backlog is. A retry that
// lies too far ahead was set before the clock was put back.
const DUE_ENTRIES = `
  SELECT id, entity_type AS entityType, entity_id AS entityId, operation, payload_json AS payloadJson, version,
         origin_device_id AS originDeviceId, status, attempt_count AS attemptCount, last_attempt_at AS lastAttemptAt,
         next_attempt_at AS nextAttemptAt, last_error AS lastError, created_at AS createdAt, updated_at AS updatedAt,
         synced_at AS syncedAt
  FROM sync_outbox
  WHERE rowid IN (
    ${oldestWhere(`status = 'PENDING' AND next_attempt_at IS NULL`)}
    UNION ALL ${oldestWhere(`status = 'FAILED' AND next_attempt_at IS NULL`)}
    UNION ALL ${oldestWhere(`status IN ('PENDING', 'FAILED') AND next_attempt_at <= @now`)}
    UNION ALL ${oldestWhere(`status IN ('PENDING', 'FAILED') AND next_attempt_at > @now + ${LONGEST_RETRY_DELAY_MS}`)}
  )
  ORDER BY created_at, rowid
  LIMIT @limit`;

/** Keeps each local change until the cloud has acknowledged it, and then as history. */
export class SyncOutboxService {
  enqueue({ entityType, entityId, operation, payload, version, originDeviceId }: NewOutboxEntry): string {
    const id = randomUUID();
    const now = Date.now();
    insertRow('sync_outbox', {
      id,
      entity_type: entityType,
      entity_id: entityId,
      operation,
      payload_json: JSON.stringify(payload),
      version,
      origin_device_id: originDeviceId,
      created_at: now,
      updated_at: now,
    });
    log.info('[Outbox] Enqueued', { id, entityType, entityId });
    return id;
  }

  ready(limit = BATCH_SIZE): OutboxEntry[] {
    return queryAll<OutboxEntry>(DUE_ENTRIES, { limit, now: Date.now() });
  }

  markSyncing(ids: string[]): void {
    updateEntries(ids, `status = 'SYNCING', attempt_count = attempt_count + 1, last_attempt_at = @now`);
  }

  markSynced(ids: string[]): void {
    updateEntries(ids, `status = 'SYNCED', synced_at = @now, last_error = NULL, next_attempt_at = NULL`);
  }

  markFailed(ids: string[], error: string): void {
    scheduleRetry(ids, 'FAILED', error);
  }

  markDeferred(ids: string[], error: string): void {
    scheduleRetry(ids, 'PENDING', error);
  }

  retryFailed(): number {
    return makeDue(`status = 'FAILED'`);
  }

  /** Ends the wait of the entries that an unreachable cloud put off. */
  resumeDeferred(): number {
    return makeDue(`status = 'PENDING' AND next_attempt_at > @now`);
  }

  recoverLegacyProtocolFailures(): number {
    return makeDue(`status = 'FAILED' AND last_error IN (SELECT value FROM json_each(@errors))`, 'NULL', {
      errors: JSON.stringify(LEGACY_PROTOCOL_ERRORS),
    });
  }

  /** The cloud skips those that it knows. */
  repeatDeletions(): number {
    return makeDue(`status = 'SYNCED' AND operation = 'DELETE'`);
  }

  recoverInterrupted(): number {
    return makeDue(`status = 'SYNCING'`, `'Application restarted during synchronization'`);
  }

  counts(): { pending: number; failed: number } {
    return {
      pending: queryValue<number>(`SELECT COUNT(*) FROM sync_outbox WHERE status IN ('PENDING', 'SYNCING')`) ?? 0,
      failed: queryValue<number>(`SELECT COUNT(*) FROM sync_outbox WHERE status = 'FAILED'`) ?? 0,
    };
  }
}

function updateEntries(ids: string[], assignments: string, values: object = {}): void {
  execute(`UPDATE sync_outbox SET ${assignments}, updated_at = @now WHERE id IN (SELECT value FROM json_each(@ids))`, {
    ...values,
    ids: JSON.stringify(ids),
    now: Date.now(),
  });
}

/** The wait is one second, doubled for each further attempt. The exponent is bounded before it can overflow. */
function scheduleRetry(ids: string[], status: OutboxStatus, error: string): void {
  updateEntries(
    ids,
    `status = @status, last_error = @error,
     next_attempt_at = @now + MIN(${LONGEST_RETRY_DELAY_MS}, 1000 << MIN(MAX(attempt_count - 1, 0), 20))`,
    { status, error: error.slice(0, LONGEST_ERROR) },
  );
}

function makeDue(condition: string, lastErrorSql = 'last_error', values: object = {}): number {
  return execute(
    `UPDATE sync_outbox
     SET status = 'PENDING', next_attempt_at = NULL, last_error = ${lastErrorSql}, updated_at = @now
     WHERE ${condition}`,
    { ...values, now: Date.now() },
  );
}
