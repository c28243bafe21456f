import { beforeEach, describe, expect, it } from 'vitest';
import type { RecordEnvelope } from '#common/record-envelope';
import { AuditLogService } from '#core/audit/audit-service';
import { getDatabase, transaction } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';
import { useShop } from '#tests/support/shop';
import { BaseRepository } from './base-repository.ts';
import { type EnvelopeRow, toEnvelope } from './envelope-row.ts';
import { RecordConflictError, RecordNotFoundError } from './repository-errors.ts';
import { SyncQueueService } from './sync-queue-service.ts';

interface Note {
  text: string;
}

class NoteRepository extends BaseRepository<Note & RecordEnvelope, Note, Note, Note> {
  constructor() {
    super('notes', 'NOTE');
  }

  protected mapRowToEntity(row: Note & EnvelopeRow) {
    return { ...toEnvelope(row), text: row.text };
  }

  protected mapCreateInputToRow(input: Note) {
    return input;
  }

  protected mapUpdateInputToRow(input: Note) {
    return input;
  }
}

useShop();
const notes = new NoteRepository();
const nextProductCode = () => IdentityService.getInstance().generate('PRODUCT').formattedValue;
const auditOf = (id: string) => AuditLogService.getInstance().getByEntity('NOTE', id);

beforeEach(() => {
  getDatabase().exec(`
    CREATE TABLE notes (
      id PRIMARY KEY, text UNIQUE, created_at, updated_at, created_by, updated_by,
      version, sync_status, is_deleted, deleted_at, deleted_by
    )`);
});

describe('the repository base', () => {
  it('leaves no record, trail or spent code when the caller’s transaction fails', () => {
    let id = '';
    const failingWork = () => {
      id = notes.create({ text: nextProductCode() }).id;
      throw new Error('Changed my mind.');
    };
    expect(() => transaction(failingWork)).toThrow('Changed my mind.');

    expect([notes.list(), auditOf(id)]).toEqual([[], []]);
    expect(SyncQueueService.getInstance().countPending()).toBe(0);
    expect([nextProductCode(), nextProductCode()]).toEqual(['PRD000001', 'PRD000002']);
  });

  it('counts versions, refuses a stale one and keeps a trail', () => {
    const { id } = notes.create({ text: 'first' });
    expect(notes.update(id, { text: 'second' }, 1).version).toBe(2);
    expect(() => notes.update(id, { text: 'stale' }, 1)).toThrow(RecordConflictError);
    expect(() => notes.softDelete('missing', 1)).toThrow(RecordNotFoundError);
    notes.softDelete(id, 2);

    expect(notes.findById(id)).toBeNull();
    expect(notes.findById(id, true)).toMatchObject({ text: 'second', version: 3, isDeleted: true });
    expect(auditOf(id)).toMatchObject([
      { action: 'DELETE' },
      { action: 'UPDATE', oldValue: { text: 'first' }, newValue: { text: 'second' } },
      { action: 'CREATE', oldValue: null },
    ]);
    expect(SyncQueueService.getInstance().countPending()).toBe(3);
  });

  it('wraps a refused write and lets no name into its SQL', () => {
    notes.create({ text: 'twice' });
    expect(() => notes.create({ text: 'twice' })).toThrow('Failed to create NOTE.');
    expect(() => notes.list({ orderBy: 'text; DROP TABLE notes' })).toThrow('Unsafe SQL identifier');
  });
});
