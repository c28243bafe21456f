import { isRecord, parseJson } from '#common/plain-values';
import { requireSyncTable } from '#common/sync/sync-tables';
import { withRemoteReferences } from './aliases.ts';
import type { OutboxEntry } from './sync-outbox-service.ts';
import { readRow } from './synced-rows.ts';

/** The entry with its row as it is now, so all entries of one row say the same whatever order they arrive in. */
export function hydrateEntry(entry: OutboxEntry): OutboxEntry {
  const parsed = parseJson(entry.payloadJson);
  const hint = isRecord(parsed) ? parsed : {};
  const table = requireSyncTable(hint['table']);
  const row = readRow(table, entry.entityId);
  const isDeletion = entry.operation === 'DELETE' || Boolean(hint['deleted']);
  if (!row) {
    const payloadJson = JSON.stringify({ table: table.name, data: null, deleted: true });
    return isDeletion ? entry : { ...entry, payloadJson };
  }
  // Saving a draft deletes its lines and writes them again under the same ids.
  const operation = isDeletion ? 'UPDATE' : entry.operation;
  return {
    ...entry,
    operation: table.pushedAsCreate ? 'CREATE' : operation,
    payloadJson: JSON.stringify({ table: table.name, data: withRemoteReferences(row), deleted: false }),
  };
}
