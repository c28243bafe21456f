// A pushed change carries its row as it was at the push, so it can name a parent that was pushed after it, and the log
// cannot be replayed in its own order. It is served in rounds instead. A round covers a fixed stretch of the log and
// gives the last change of each row in it: first the deletions, children before parents, then the live rows, parents
// before children. The round of a null cursor covers the whole log and leaves out the deletions.
import { isRecord, parseJson } from '#common/plain-values';
import type { IncomingChange } from '#common/sync/sync-exchange';
import { BUSINESS_SYNC_TABLES } from '#common/sync/sync-tables';
import type { CloudDatabase } from '../database.ts';
import { formatCursor, parseCursor, type Position } from './cursor.ts';

const STEPS = [
  ...BUSINESS_SYNC_TABLES.map(({ name }) => ({ table: name, deleted: 1 })).reverse(),
  ...BUSINESS_SYNC_TABLES.map(({ name }) => ({ table: name, deleted: 0 })),
];
const FIRST_LIVE_STEP = BUSINESS_SYNC_TABLES.length;
const ROUND_OVER = STEPS.length;

interface EventRow {
  step: number;
  sequence: number;
  id: string;
  source: string;
  table_name: string;
  entity_id: string;
  operation: string;
  version: number;
  data_json: string | null;
}

interface PullAnswer {
  changes: IncomingChange[];
  nextCursor: string;
  hasMore: boolean;
}

/** Only reads: what a computer has seen is known from its cursor alone. */
export function pullChanges(database: CloudDatabase, cursor: string | null, limit: number): PullAnswer {
  const newest = database.prepare<[], number>('SELECT IFNULL(MAX(sequence), 0) FROM sync_events').pluck().get() ?? 0;
  const position = startingPosition(database, cursor, newest);
  const found = readRound(database, position, limit + 1);
  const page = found.slice(0, limit);
  const stoppedAt = found.length > limit ? page.at(-1) : undefined;
  const { through } = position;
  const next = stoppedAt
    ? { ...position, step: stoppedAt.step, served: stoppedAt.sequence }
    : { since: through, through, step: ROUND_OVER, served: through };
  return {
    changes: page.map(toChange),
    nextCursor: formatCursor(database, next),
    hasMore: stoppedAt !== undefined || newest > through,
  };
}

function startingPosition(database: CloudDatabase, cursor: string | null, newest: number): Position {
  if (!cursor) {
    return { since: 0, through: newest, step: FIRST_LIVE_STEP, served: 0 };
  }
  const position = parseCursor(database, cursor);
  if (position && position.step < ROUND_OVER) {
    return position;
  }
  // Nothing is known of what the bearer of a foreign cursor has seen, so it gets everything.
  const since = position?.through ?? 0;
  return { since, through: newest, step: 0, served: since };
}

function readRound(database: CloudDatabase, { since, through, step, served }: Position, most: number): EventRow[] {
  if (since === through) {
    return [];
  }
  const readStep = database.prepare<[object], EventRow>(
    `SELECT @step AS step, sequence, id, source, table_name, entity_id, operation, version, data_json
     FROM sync_events
     WHERE table_name = @table AND deleted = @deleted AND sequence > @after AND sequence <= @through
       AND (superseded_at IS NULL OR superseded_at > @through)
     ORDER BY sequence
     LIMIT @limit`,
  );
  const rows: EventRow[] = [];
  for (let current = step; current < ROUND_OVER && rows.length < most; current += 1) {
    const after = current === step ? served : since;
    rows.push(...readStep.all({ ...STEPS[current], step: current, after, through, limit: most - rows.length }));
  }
  return rows;
}

function toChange(event: EventRow): IncomingChange {
  const parsed = parseJson(event.data_json);
  const data = isRecord(parsed) ? parsed : null;
  return {
    eventId: event.id,
    source: event.source,
    entityType: event.table_name.toUpperCase(),
    entityId: event.entity_id,
    operation: event.operation,
    version: event.version,
    payload: { table: event.table_name, data, deleted: data === null },
  };
}
