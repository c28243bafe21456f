/*
 * Writes audit entries to the audit_logs table and reads them back for one entity. Old and new
 * values of any shape are stored as JSON text and parsed again on reading, so a reader gets what
 * JSON preserves: a Date, for example, comes back as text.
 */
import { randomUUID } from 'node:crypto';
import { parseJson } from '#common/plain-values';
import { insertRow, queryAll } from '#core/database/connection';
import { singleInstance } from '#core/platform/single-instance';

export interface AuditInput {
  entityType: string;
  action: string;
  entityId?: string | null;
  userId?: string | null;
  deviceId?: string | null;
  oldValue?: unknown;
  newValue?: unknown;
}

export interface AuditEntry extends Required<AuditInput> {
  id: string;
  createdAt: number;
}

/**
 * A row as the query gives it, with both values still unparsed.
 */
type StoredEntry = AuditEntry & { oldValue: string | null; newValue: string | null };

function readValue(stored: string | null): unknown {
  if (!stored) {
    return null;
  }
  // Text that is not valid JSON is answered as it stands, so one odd row does not spoil the whole
  // history.
  const value = parseJson(stored);
  return value === undefined ? stored : value;
}

/** An entry joins the open transaction, so it exists exactly when its change was committed. */
export class AuditLogService {
  static getInstance(): AuditLogService {
    return singleInstance(AuditLogService);
  }

  create(input: AuditInput): AuditEntry {
    // Missing members become null here. For the two values this matters, because
    // JSON.stringify(undefined) gives no text at all, while null is stored as "null" and read back
    // as null.
    const entry: AuditEntry = {
      id: randomUUID(),
      entityType: input.entityType,
      entityId: input.entityId ?? null,
      action: input.action,
      userId: input.userId ?? null,
      deviceId: input.deviceId ?? null,
      oldValue: input.oldValue ?? null,
      newValue: input.newValue ?? null,
      createdAt: Date.now(),
    };
    insertRow('audit_logs', {
      id: entry.id,
      entity_type: entry.entityType,
      entity_id: entry.entityId,
      action: entry.action,
      user_id: entry.userId,
      device_id: entry.deviceId,
      old_value: JSON.stringify(entry.oldValue),
      new_value: JSON.stringify(entry.newValue),
      created_at: entry.createdAt,
    });
    return entry;
  }

  getByEntity(entityType: string, entityId: string): AuditEntry[] {
    // Newest first. Entries written within the same millisecond share created_at, so rowid decides
    // between them.
    const entries = queryAll<StoredEntry>(
      `SELECT id, entity_type AS entityType, entity_id AS entityId, action, user_id AS userId, device_id AS deviceId,
              old_value AS oldValue, new_value AS newValue, created_at AS createdAt
       FROM audit_logs
       WHERE entity_type = ? AND entity_id = ?
       ORDER BY created_at DESC, rowid DESC`,
      [entityType, entityId],
    );
    return entries.map((entry) => ({
      ...entry,
      oldValue: readValue(entry.oldValue),
      newValue: readValue(entry.newValue),
    }));
  }
}
