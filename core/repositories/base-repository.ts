import type { NewRecord, RecordEnvelope } from '#common/record-envelope';
import { AuditLogService } from '#core/audit/audit-service';
import {
  assertSafeIdentifier,
  getDatabase,
  insertRow,
  joinTransaction,
  queryAll,
  queryOne,
  updateRow,
} from '#core/database/connection';
import { type EnvelopeRow, newEnvelopeRow } from './envelope-row.ts';
import { RecordConflictError, RecordNotFoundError, RepositoryError } from './repository-errors.ts';
import { SyncQueueService, type WriteOperation } from './sync-queue-service.ts';

const DEFAULT_PAGE = 100;
const LARGEST_PAGE = 1000;

export interface WriteContext {
  /** The id that a new record gets instead of a random one. */
  newId?: string;
  userId?: string | null;
  deviceId?: string | null;
  createAuditLog?: boolean;
  enqueueSync?: boolean;
}

export interface ListOptions {
  limit?: number;
  offset?: number;
  orderBy?: string;
  orderDirection?: 'ASC' | 'DESC';
  includeDeleted?: boolean;
}

function isWholeNumberFrom(lowest: number, value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= lowest;
}

/**
 * Reads and writes records that carry the envelope. Each write stamps it, applies the version rule, and leaves an
 * audit entry and a queue row, all in the caller's transaction or one of its own.
 * `Columns` are the table's own columns, without the envelope.
 */
export abstract class BaseRepository<Entity extends RecordEnvelope, Columns extends object, CreateInput, UpdateInput> {
  protected readonly tableName: string;
  protected readonly entityType: string;

  protected constructor(tableName: string, entityType: string) {
    this.tableName = assertSafeIdentifier(tableName);
    this.entityType = entityType;
  }

  protected abstract mapRowToEntity(row: Columns & EnvelopeRow): Entity;
  protected abstract mapCreateInputToRow(input: CreateInput): Columns;
  protected abstract mapUpdateInputToRow(input: UpdateInput): Partial<Columns>;

  findById(id: string, includeDeleted = false): Entity | null {
    const row = this.findRowById(id);
    return row && (includeDeleted || row.is_deleted === 0) ? this.mapRowToEntity(row) : null;
  }

  requireById(id: string, includeDeleted = false): Entity {
    const entity = this.findById(id, includeDeleted);
    if (!entity) {
      throw new RecordNotFoundError(this.entityType, id);
    }
    return entity;
  }

  list(options: ListOptions = {}): Entity[] {
    const orderBy = assertSafeIdentifier(options.orderBy ?? 'created_at');
    const direction = assertSafeIdentifier(options.orderDirection ?? 'DESC');
    const rows = queryAll<Columns & EnvelopeRow>(
      `SELECT * FROM ${this.tableName}
       ${options.includeDeleted === true ? '' : 'WHERE is_deleted = 0'}
       ORDER BY ${orderBy} ${direction}
       LIMIT ? OFFSET ?`,
      [this.normalizeLimit(options.limit), this.normalizeOffset(options.offset)],
    );
    return rows.map((row) => this.mapRowToEntity(row));
  }

  create(input: CreateInput, context: WriteContext = {}): Entity {
    return this.write(`Failed to create ${this.entityType}.`, () => {
      const envelope = newEnvelopeRow(context.userId);
      const row = { ...this.mapCreateInputToRow(input), ...envelope, id: context.newId || envelope.id };
      insertRow(this.tableName, row);
      return this.recordWrite('CREATE', null, this.mapRowToEntity(row), context);
    });
  }

  update(id: string, input: UpdateInput, expectedVersion: number, context: WriteContext = {}): Entity {
    return this.write(`Failed to update ${this.entityType} "${id}".`, () =>
      this.rewrite('UPDATE', id, expectedVersion, context, () => this.mapUpdateInputToRow(input)),
    );
  }

  softDelete(id: string, expectedVersion: number, context: WriteContext = {}): Entity {
    return this.write(`Failed to delete ${this.entityType} "${id}".`, () =>
      this.rewrite('DELETE', id, expectedVersion, context, (now) => ({
        is_deleted: 1,
        deleted_at: now,
        deleted_by: context.userId ?? null,
      })),
    );
  }

  /** The record that an earlier save of the same form has made. */
  protected findRepeated({ newId }: NewRecord): Entity | null {
    return newId ? this.findById(newId) : null;
  }

  /** Finds soft-deleted rows too. */
  protected requireRowById(id: string): Columns & EnvelopeRow {
    const row = this.findRowById(id);
    if (!row) {
      throw new RecordNotFoundError(this.entityType, id);
    }
    return row;
  }

  protected normalizeLimit(value: unknown): number {
    return isWholeNumberFrom(1, value) ? Math.min(value, LARGEST_PAGE) : DEFAULT_PAGE;
  }

  protected normalizeOffset(value: unknown): number {
    return isWholeNumberFrom(0, value) ? value : 0;
  }

  private findRowById(id: string): (Columns & EnvelopeRow) | undefined {
    return queryOne(`SELECT * FROM ${this.tableName} WHERE id = ?`, [id]);
  }

  private write(failureMessage: string, operation: () => Entity): Entity {
    // A closed database is reported as such, not as a failed write.
    getDatabase();
    try {
      return joinTransaction(operation);
    } catch (failure) {
      throw failure instanceof RepositoryError ? failure : new RepositoryError(failureMessage, failure);
    }
  }

  private rewrite(
    operation: WriteOperation,
    id: string,
    expectedVersion: number,
    context: WriteContext,
    patchAt: (now: number) => Partial<Columns> | Partial<EnvelopeRow>,
  ): Entity {
    const stored = this.requireRowById(id);
    const before = this.mapRowToEntity(stored);
    if (stored.version !== expectedVersion) {
      throw new RecordConflictError(this.entityType, id);
    }
    const now = Date.now();
    const changes = {
      ...patchAt(now),
      updated_at: now,
      updated_by: context.userId ?? null,
      version: expectedVersion + 1,
      sync_status: 'PENDING' as const,
    };
    if (updateRow(this.tableName, id, changes, expectedVersion) !== 1) {
      throw new RecordConflictError(this.entityType, id);
    }
    return this.recordWrite(operation, before, this.mapRowToEntity({ ...stored, ...changes }), context);
  }

  private recordWrite(operation: WriteOperation, before: Entity | null, after: Entity, context: WriteContext): Entity {
    if (context.createAuditLog !== false) {
      AuditLogService.getInstance().create({
        entityType: this.entityType,
        entityId: after.id,
        action: operation,
        userId: context.userId,
        deviceId: context.deviceId,
        oldValue: before,
        newValue: after,
      });
    }
    if (context.enqueueSync !== false) {
      SyncQueueService.getInstance().enqueue(this.entityType, after.id, operation, after);
    }
    return after;
  }
}
