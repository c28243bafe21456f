// The cloud can know a master or a SKU under another id than this database does, as it does the supplied expense types
// after a restore. An alias ties the two ids together.
import type { IncomingChange, SyncRow } from '#common/sync/sync-exchange';
import type { SyncTable } from '#common/sync/sync-tables';
import { execute, queryValue } from '#core/database/connection';
import { log } from '#core/logging/log';

const MASTER_REFERENCE_FIELDS = [
  'category_id',
  'brand_id',
  'unit_id',
  'color_id',
  'size_id',
  'expense_type_master_id',
  'reason_master_id',
  'source_master_id',
  'master_id',
];

const LOCAL_MASTER = 'SELECT local_master_id FROM sync_master_aliases WHERE remote_master_id = ?';
const LOCAL_SKU = 'SELECT local_sku_id FROM sync_product_sku_aliases WHERE remote_sku_id = ?';
const REMOTE_MASTER = `
  SELECT remote_master_id FROM sync_master_aliases WHERE local_master_id = ? ORDER BY created_at, rowid LIMIT 1`;

/** One try at applying a pulled change on this computer. */
export interface Attempt {
  deviceId: string;
  /** Nothing more is to come that could free a name. */
  isLastResort: boolean;
}

export function withLocalReferences(row: SyncRow): SyncRow {
  return translate(translate(row, MASTER_REFERENCE_FIELDS, LOCAL_MASTER), ['product_sku_id'], LOCAL_SKU);
}

/** An aliased master may never have been pushed, so the cloud is told the id that it knows. */
export function withRemoteReferences(row: SyncRow): SyncRow {
  return translate(row, MASTER_REFERENCE_FIELDS, REMOTE_MASTER);
}

function translate(row: SyncRow, fields: string[], lookup: string): SyncRow {
  const translated = { ...row };
  for (const field of fields) {
    const id = row[field];
    if (typeof id === 'string') {
      translated[field] = queryValue<string>(lookup, [id]) ?? id;
    }
  }
  return translated;
}

/** For a pulled row whose id is unknown here. True when a live local row stands for it from now on. */
export function aliasToLocalTwin(table: SyncTable, change: IncomingChange, row: SyncRow, attempt: Attempt): boolean {
  switch (table.name) {
    case 'masters':
      return aliasMaster(change, row, attempt);
    case 'product_skus':
      return aliasSku(change, row);
    default:
      return false;
  }
}

function aliasMaster({ entityId: remoteMasterId, source }: IncomingChange, row: SyncRow, attempt: Attempt): boolean {
  const { master_type: masterType = null, name = null, code = null } = row;
  // A deleted master has given up its name: the live one that bears it now is another master.
  const localMasterId = queryValue<string>(
    `SELECT id, TRIM(name) = TRIM(@name) COLLATE NOCASE AS sameName
     FROM masters
     WHERE master_type = @masterType AND is_deleted = 0 AND (sameName OR TRIM(code) = TRIM(@code) COLLATE NOCASE)
     ORDER BY sameName DESC
     LIMIT 1`,
    { masterType, code, name: row['is_deleted'] ? null : name },
  );
  if (!localMasterId || (!attempt.isLastResort && mayBeRenamedLater(localMasterId, source === attempt.deviceId))) {
    return false;
  }
  execute(
    `INSERT INTO sync_master_aliases (remote_master_id, local_master_id, source, created_at) VALUES (?, ?, ?, ?)
     ON CONFLICT (remote_master_id) DO UPDATE SET local_master_id = excluded.local_master_id, source = excluded.source`,
    [remoteMasterId, localMasterId, source, Date.now()],
  );
  const details = { remoteMasterId, localMasterId, masterType, name };
  log.info('[CloudSync] Reconciled duplicate cloud master with local value', details);
  return true;
}

/** A master that the cloud knows under its own id is no twin if a change that is still to come gives it another name. */
function mayBeRenamedLater(masterId: string, isOwnHistory: boolean): boolean {
  const isIn = (box: string) =>
    queryValue(`SELECT 1 FROM ${box} WHERE entity_type = 'MASTERS' AND entity_id = ?`, [masterId]) !== undefined;
  return isIn('sync_inbox') || (isOwnHistory && isIn('sync_outbox'));
}

function aliasSku({ entityId: remoteSkuId, source }: IncomingChange, row: SyncRow): boolean {
  if (row['is_deleted']) {
    return false;
  }
  const productId = row['product_id'] ?? null;
  const localSkuId = queryValue<string>(
    `SELECT id FROM product_skus
     WHERE product_id = ? AND is_deleted = 0
       AND TRIM(IFNULL(model_name, '')) = TRIM(?) COLLATE NOCASE
       AND IFNULL(color_id, '') = ? AND IFNULL(size_id, '') = ?`,
    [productId, row['model_name'] ?? '', row['color_id'] ?? '', row['size_id'] ?? ''],
  );
  if (!localSkuId) {
    return false;
  }
  execute(
    `INSERT INTO sync_product_sku_aliases (remote_sku_id, local_sku_id, source, created_at) VALUES (?, ?, ?, ?)
     ON CONFLICT (remote_sku_id) DO UPDATE SET local_sku_id = excluded.local_sku_id, source = excluded.source`,
    [remoteSkuId, localSkuId, source, Date.now()],
  );
  log.info('[CloudSync] Reconciled duplicate cloud SKU with local variant', { remoteSkuId, localSkuId, productId });
  return true;
}

export function forgetAliases(): void {
  execute('DELETE FROM sync_master_aliases');
  execute('DELETE FROM sync_product_sku_aliases');
}
