/*
 * Issues numbered codes from one stored counter for each entity type. Issuing reads the counter,
 * formats the next number and writes it back in one transaction. Codes that came from elsewhere
 * can only push a counter forward, and the status methods read without changing anything. A type
 * with no stored counter starts from its default format at number zero.
 */
import { randomUUID } from 'node:crypto';
import {
  type CodeFormat,
  IDENTITY_CODE_FORMATS,
  IDENTITY_ENTITY_TYPES,
  type IdentityCode,
  type IdentityEntityType,
  type IdentityStatus,
} from '#common/identity-codes';
import { execute, joinTransaction, queryOne } from '#core/database/connection';
import { singleInstance } from '#core/platform/single-instance';

interface Counter extends CodeFormat {
  currentNumber: number;
}

export function isIdentityEntityType(value: unknown): value is IdentityEntityType {
  // Own keys only, so that inherited names such as "toString" are not taken for entity types.
  return typeof value === 'string' && Object.hasOwn(IDENTITY_CODE_FORMATS, value);
}

function formatCode({ prefix, padding }: CodeFormat, sequenceNumber: number): string {
  if (!Number.isSafeInteger(sequenceNumber) || sequenceNumber < 1) {
    throw new Error(`Invalid identity sequence number: ${sequenceNumber}`);
  }
  if (!Number.isSafeInteger(padding) || padding < 1 || padding > 20) {
    throw new Error(`Invalid identity padding: ${padding}`);
  }
  // Padding sets a least width and never cuts: with a padding of 4, 7 becomes 0007 and 12345 stays
  // as it is.
  return prefix + String(sequenceNumber).padStart(padding, '0');
}

function readCounter(entityType: IdentityEntityType): Counter {
  if (!isIdentityEntityType(entityType)) {
    throw new Error(`Unsupported identity entity type: ${entityType}`);
  }
  const stored = queryOne<Counter>(
    'SELECT prefix, current_number AS currentNumber, padding FROM identity_counters WHERE entity_type = ?',
    [entityType],
  );
  // A stored prefix and padding win over the defaults, so changing a default does not affect a
  // counter that already exists.
  return stored ?? { ...IDENTITY_CODE_FORMATS[entityType], currentNumber: 0 };
}

/**
 * On a conflict only the number and the time of update change. The prefix, padding and first id
 * stay, and the new random id is dropped.
 */
function writeCounter(entityType: IdentityEntityType, counter: Counter): void {
  execute(
    `INSERT INTO identity_counters (id, entity_type, prefix, current_number, padding, created_at, updated_at)
     VALUES (@id, @entityType, @prefix, @currentNumber, @padding, @now, @now)
     ON CONFLICT (entity_type) DO UPDATE SET current_number = @currentNumber, updated_at = @now`,
    { ...counter, id: randomUUID(), entityType, now: Date.now() },
  );
}

/** Issues the readable codes of business records. A code drawn in a transaction that rolls back is issued again. */
export class IdentityService {
  static getInstance(): IdentityService {
    return singleInstance(IdentityService);
  }

  generate(entityType: IdentityEntityType): IdentityCode {
    return joinTransaction(() => {
      const counter = readCounter(entityType);
      const sequenceNumber = counter.currentNumber + 1;
      // Formatting comes before the write, so a number that cannot be formatted does not advance
      // the counter.
      const formattedValue = formatCode(counter, sequenceNumber);
      writeCounter(entityType, { ...counter, currentNumber: sequenceNumber });
      return { entityType, prefix: counter.prefix, sequenceNumber, padding: counter.padding, formattedValue };
    });
  }

  /** Keeps a code that was issued elsewhere from being issued again. A counter is never lowered. */
  continueAfter(entityType: IdentityEntityType, code: string): void {
    const counter = readCounter(entityType);
    const digits = code.startsWith(counter.prefix) ? code.slice(counter.prefix.length) : '';
    // With the prefix "AB" and a counter at 7, "AB0012" raises it to 12, while "AB5" and "AB12X"
    // change nothing. Fifteen digits at most keep the number exact as a safe integer.
    if (/^\d{1,15}$/.test(digits) && Number(digits) > counter.currentNumber) {
      writeCounter(entityType, { ...counter, currentNumber: Number(digits) });
    }
  }

  getStatus(entityType: IdentityEntityType): IdentityStatus {
    const counter = readCounter(entityType);
    // Shows the next code without reserving it; another call may draw it first.
    return { entityType, ...counter, nextValue: formatCode(counter, counter.currentNumber + 1) };
  }

  listStatuses(): IdentityStatus[] {
    return Object.values(IDENTITY_ENTITY_TYPES).map((entityType) => this.getStatus(entityType));
  }
}
