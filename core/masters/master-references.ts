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

/**
 * A SKU names its colour and size in columns of its own, and has no reference rows. Nor have the products and charges
 * that came back from the cloud.
 */
export function countMasterReferences(masterId: string): number {
  const count = queryValue<number>(
    `SELECT COUNT(*)
     FROM (
       SELECT entity_type, entity_id, field_name FROM master_references WHERE master_id = @masterId
       UNION SELECT 'PRODUCT', id, 'categoryId' FROM products WHERE category_id = @masterId
       UNION SELECT 'PRODUCT', id, 'brandId' FROM products WHERE brand_id = @masterId
       UNION SELECT 'PRODUCT', id, 'unitId' FROM products WHERE unit_id = @masterId
       UNION SELECT 'PURCHASE_EXPENSE', id, 'expenseTypeMasterId'
             FROM purchase_expenses WHERE expense_type_master_id = @masterId
       UNION SELECT 'PRODUCT_SKU', sku.id, 'colorId or sizeId'
             FROM product_skus sku
             JOIN products product ON product.id = sku.product_id
             WHERE (sku.color_id = @masterId OR sku.size_id = @masterId)
               AND sku.is_deleted = 0 AND product.is_deleted = 0
     )`,
    { masterId },
  );
  return count ?? 0;
}
