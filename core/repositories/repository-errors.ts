import { GONE_RECORDS, OUTDATED_SAVES } from '#common/known-failures';

export class RepositoryError extends Error {
  override name = 'RepositoryError';

  constructor(message: string, cause?: unknown) {
    super(message, cause === undefined ? undefined : { cause });
  }
}

abstract class RecordError extends RepositoryError {
  readonly entityType: string;
  readonly recordId: string;

  constructor(entityType: string, recordId: string, ending: string) {
    super(`${entityType} record "${recordId}${ending}`);
    this.entityType = entityType;
    this.recordId = recordId;
  }
}

export class RecordNotFoundError extends RecordError {
  override name = 'RecordNotFoundError';

  constructor(entityType: string, recordId: string) {
    super(entityType, recordId, GONE_RECORDS.record);
  }
}

export class RecordConflictError extends RecordError {
  override name = 'RecordConflictError';

  constructor(entityType: string, recordId: string) {
    super(entityType, recordId, OUTDATED_SAVES.record);
  }
}
