/*
 * Writes one audit entry for a physical item, with its values before and after.
 */
import { AuditLogService } from '#core/audit/audit-service';

export function auditItem(itemId: string, action: 'UPDATE' | 'DELETE', oldValue: object, newValue: object): void {
  AuditLogService.getInstance().create({ entityType: 'PRODUCT_ITEM', entityId: itemId, action, oldValue, newValue });
}
