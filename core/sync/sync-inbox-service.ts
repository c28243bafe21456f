/*
 * Keeps the ids of received events in `sync_inbox`, where the conflict on `event_id` lets a
 * repeated event pass without an error or a second row.
 */
import type { IncomingChange } from '#common/sync/sync-exchange';
import { execute, queryOne } from '#core/database/connection';

type InboxRecord = Pick<IncomingChange, 'eventId' | 'source' | 'entityType' | 'entityId' | 'version'>;

/** Remembers every pulled change, so that none is applied twice. */
export class SyncInboxService {
  hasProcessed(eventId: string): boolean {
    return queryOne('SELECT 1 FROM sync_inbox WHERE event_id = ?', [eventId]) !== undefined;
  }

  /** False when the event was known. */
  record({ eventId, source, entityType, entityId, version }: InboxRecord): boolean {
    const inserted = execute(
      `INSERT INTO sync_inbox (event_id, source, entity_type, entity_id, version, processed_at)
       VALUES (?, ?, ?, ?, ?, ?)
       ON CONFLICT (event_id) DO NOTHING`,
      [eventId, source, entityType, entityId, version, Date.now()],
    );
    // A conflict inserts nothing, so a count of 0 tells a known event from a new one.
    return inserted > 0;
  }
}
