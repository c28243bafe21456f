import { createHmac } from 'node:crypto';
import type { CloudDatabase } from '../database.ts';
import { readShop } from '../shop.ts';

const CURSOR = /^(\d{1,15})-(\d{1,15})-(\d{1,3})-(\d{1,15})\.\w+$/;
const SEAL_LENGTH = 24;

/** A place in a round, which serves the stretch of the log after `since` up to `through`, step by step. */
export interface Position {
  since: number;
  through: number;
  step: number;
  /** The last sequence served in this step. */
  served: number;
}

/**
 * The seal binds a cursor to this service and to the event that it counts up to, so it is void at another service and
 * at an older copy of this one, whose sequences mean other changes.
 */
export function formatCursor(database: CloudDatabase, { since, through, step, served }: Position): string {
  const place = [since, through, step, served].join('-');
  const lastEventId = database.prepare<[number], string>('SELECT id FROM sync_events WHERE sequence = ?').pluck();
  const seal = createHmac('sha256', readShop(database).privateKey)
    .update(`${place}:${lastEventId.get(through) ?? ''}`)
    .digest('hex');
  return `${place}.${seal.slice(0, SEAL_LENGTH)}`;
}

/** Undefined for a cursor that this service did not issue. */
export function parseCursor(database: CloudDatabase, cursor: string): Position | undefined {
  const [since = 0, through = 0, step = 0, served = 0] = CURSOR.exec(cursor)?.slice(1).map(Number) ?? [];
  const position = { since, through, step, served };
  return formatCursor(database, position) === cursor ? position : undefined;
}
