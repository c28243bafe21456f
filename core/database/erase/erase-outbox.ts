import { randomUUID } from 'node:crypto';
import type { EraseCategory } from '#common/database/erase';
import { execute, getDatabase, insertRow, queryAll, queryValue } from '../connection.ts';
import { columnsOf } from '../migrations/steps/columns.ts';
import { fromClause, type TableRows } from './table-rows.ts';

/** The synchronized tables that each category empties whole, in the order in which the cloud is told. */
const SYNCHRONIZED_TABLES: [EraseCategory, string[]][] = [
  ['MASTERS', ['masters']],
  ['PRODUCTS', ['products', 'product_skus']],
  ['SUPPLIERS', ['suppliers']],
  ['PURCHASES', ['purchases', 'purchase_items', 'purchase_expenses']],
  ['INVENTORY', ['inventory_stock_movements']],
  [
    'SALES',
    [
      'sales_invoices',
      'sales_invoice_items',
      'sales_payments',
      'sales_stock_reservations',
      'sales_deliveries',
      'sales_events',
    ],
  ],
  ['EXCHANGES', ['exchanges', 'exchange_items', 'exchange_credits']],
];

const VERSION_COLUMNS = ['version', 'updated_at', 'created_at', 'occurred_at'];

/** Tells the cloud that a record was erased. */
interface Tombstone {
  table: string;
  id: string;
  version: number;
}

/** True when the categories hold rows that the cloud has too, or the sync's record of them. */
export function touchesCloudCopy(resolved: EraseCategory[]): boolean {
  return resolved.includes('SYNC_QUEUES') || SYNCHRONIZED_TABLES.some(([category]) => resolved.includes(category));
}

/** Reads the rows that are about to go, so it must run before the first deletion. */
export function captureTombstones(resolved: EraseCategory[]): Tombstone[] {
  return SYNCHRONIZED_TABLES.flatMap(([category, tables]) =>
    resolved.includes(category) ? tables.flatMap(tombstonesOf) : [],
  );
}

function tombstonesOf(table: string): Tombstone[] {
  const columns = columnsOf(getDatabase(), table);
  const versionColumn = VERSION_COLUMNS.find((column) => columns.has(column));
  if (!versionColumn) {
    return [];
  }
  return queryAll<Tombstone>(`SELECT ? AS "table", id, COALESCE(${versionColumn}, 1) AS version FROM ${table}`, [
    table,
  ]);
}

/** The ids of the other entries, which the triggers write, have no dashes. */
export function isOfErase(entryId: string): boolean {
  return entryId.includes('-');
}

export function enqueueTombstones(tombstones: Tombstone[]): void {
  const deviceId = queryValue<string>('SELECT device_id FROM sync_runtime_context WHERE id = 1') ?? 'UNASSIGNED';
  const now = Date.now();
  for (const { table, id, version } of tombstones) {
    insertRow('sync_outbox', {
      id: randomUUID(),
      entity_type: table.toUpperCase(),
      entity_id: id,
      operation: 'DELETE',
      payload_json: JSON.stringify({ table, id, deleted: true }),
      version,
      origin_device_id: deviceId,
      created_at: now,
      updated_at: now,
    });
  }
}

/**
 * Drops the unsent changes of rows that are about to go. The sync pushes a change whose row is gone as a deletion,
 * which would carry a local erase to the cloud.
 */
export function withdrawUnsentChanges(rows: TableRows): void {
  if (SYNCHRONIZED_TABLES.some(([, tables]) => tables.includes(rows.table))) {
    execute(
      `DELETE FROM sync_outbox
       WHERE entity_type = ? AND operation IN ('CREATE', 'UPDATE') AND status <> 'SYNCED'
         AND entity_id IN (SELECT id ${fromClause(rows)})`,
      [rows.table.toUpperCase()],
    );
  }
}

/** For use inside a transaction, whose rollback switches the capture on again when the work fails. */
export function withoutOutboxCapture<Result>(work: () => Result): Result {
  execute('UPDATE sync_runtime_context SET suppress_outbox = 1 WHERE id = 1');
  const result = work();
  execute('UPDATE sync_runtime_context SET suppress_outbox = 0 WHERE id = 1');
  return result;
}
