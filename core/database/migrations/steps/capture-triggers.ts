/*
 * Generates one trigger for each pair of table and event, filling a common SQL text with the parts
 * that `EVENTS` gives for the event. The triggers obey the `suppress_outbox` switch in row 1 of
 * `sync_runtime_context`.
 */
import type { Database } from 'better-sqlite3';
import { SQL_NOW, SQL_RANDOM_ID, tableExists } from './columns.ts';

const EVENTS = {
  insert: { operation: 'CREATE', row: 'NEW', marker: '' },
  update: { operation: 'UPDATE', row: 'NEW', marker: '' },
  delete: { operation: 'DELETE', row: 'OLD', marker: `, 'deleted', 1` },
};

type CapturedEvent = keyof typeof EVENTS;

/**
 * Makes the named changes of each table write an outbox entry for the cloud sync, in the same statement.
 * `versionSources` gives, per table, the column whose value becomes the entry's version.
 */
export function createCaptureTriggers(
  database: Database,
  events: CapturedEvent[],
  versionSources: Record<string, string>,
): void {
  // SQLite accepts a trigger whose body names a missing table, but every write that fires it then
  // fails, so without an outbox no trigger is made.
  if (!tableExists(database, 'sync_outbox')) {
    return;
  }
  for (const [table, versionSource] of Object.entries(versionSources)) {
    if (tableExists(database, table)) {
      database.exec(events.map((event) => captureTrigger(table, event, versionSource)).join('\n'));
    }
  }
}

/**
 * If the context row is missing, the WHEN condition is null and nothing is captured. An existing
 * trigger of the same name keeps its old body, so a changed text needs a DROP first.
 */
function captureTrigger(table: string, event: CapturedEvent, versionSource: string): string {
  const { operation, row, marker } = EVENTS[event];
  return `
    CREATE TRIGGER IF NOT EXISTS sync_${table}_${event}
    AFTER ${event.toUpperCase()} ON ${table}
    WHEN (SELECT suppress_outbox FROM sync_runtime_context WHERE id = 1) = 0
    BEGIN
      INSERT INTO sync_outbox (
        id, entity_type, entity_id, operation, payload_json, version,
        origin_device_id, status, attempt_count, created_at, updated_at
      ) VALUES (
        ${SQL_RANDOM_ID}, '${table.toUpperCase()}', ${row}.id, '${operation}',
        json_object('table', '${table}', 'id', ${row}.id${marker}), COALESCE(${row}.${versionSource}, 1),
        (SELECT device_id FROM sync_runtime_context WHERE id = 1), 'PENDING', 0, ${SQL_NOW}, ${SQL_NOW}
      );
    END;`;
}
