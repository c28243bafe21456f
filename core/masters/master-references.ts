import { execute, queryValue } from '#core/database/connection';
import { newHexId } from '#core/repositories/row-id';

/** Records that a field of another record names the master, which keeps the master from being deleted. */
export function insertMasterReference(masterId: string, entityType: string, entityId: string, fieldName: string): void {
  execute(
    `INSERT OR IGNORE INTO master_references (id, master_id, entity_type, entity_id, field_name, created_at)
     VALUES (?, ?, ?, ?, ?, ?)`,
    [newHexId(), masterId, entityType, entityId, fieldName, Date.now()],
  );
}

export function deleteMasterReferences(entityType: string, entityId: string): void {
  execute('DELETE FROM master_references WHERE entity_type = ? AND entity_id = ?', [entityType, entityId]);
}

export function countMasterReferences(masterId: string): number {
  return queryValue<number>('SELECT COUNT(*) FROM master_references WHERE master_id = ?', [masterId]) ?? 0;
}
