export class RepositoryError extends Error {
  override name = 'RepositoryError';

  constructor(message: string, cause?: unknown) {
    super(message, cause === undefined ? undefined : { cause });
  }
}

abstract class RecordError extends RepositoryError {
  readonly entityType: string;
  readonly recordId: string;

  constructor(entityType: string, recordId: string, problem: string) {
    super(`${entityType} record "${recordId}" ${problem}`);
    this.entityType = entityType;
    this.recordId = recordId;
  }
}

export class RecordNotFoundError extends RecordError {
  override name = 'RecordNotFoundError';

  constructor(entityType: string, recordId: string) {
    super(entityType, recordId, 'was not found.');
  }
}

export class RecordConflictError extends RecordError {
  override name = 'RecordConflictError';

  constructor(entityType: string, recordId: string) {
    super(entityType, recordId, 'was modified by another operation.');
  }
}
