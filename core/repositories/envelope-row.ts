import { randomUUID } from 'node:crypto';
import type { RecordEnvelope, SyncStatus } from '#common/record-envelope';

export interface EnvelopeRow {
  id: string;
  created_at: number;
  updated_at: number;
  created_by: string | null;
  updated_by: string | null;
  version: number;
  sync_status: SyncStatus;
  is_deleted: number;
  deleted_at: number | null;
  deleted_by: string | null;
}

export function newEnvelopeRow(userId: string | null = null): EnvelopeRow {
  const now = Date.now();
  return {
    id: randomUUID(),
    created_at: now,
    updated_at: now,
    created_by: userId,
    updated_by: userId,
    version: 1,
    sync_status: 'PENDING',
    is_deleted: 0,
    deleted_at: null,
    deleted_by: null,
  };
}

export function toEnvelope(row: EnvelopeRow): RecordEnvelope {
  return {
    id: row.id,
    createdAt: row.created_at,
    updatedAt: row.updated_at,
    createdBy: row.created_by,
    updatedBy: row.updated_by,
    version: row.version,
    syncStatus: row.sync_status,
    isDeleted: row.is_deleted === 1,
    deletedAt: row.deleted_at,
    deletedBy: row.deleted_by,
  };
}
