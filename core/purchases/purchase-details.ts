import { randomUUID } from 'node:crypto';
import { isRecord, optionalText } from '#common/plain-values';
import type { Purchase, PurchaseChargeInput, PurchaseStatus } from '#common/purchases/purchase';
import { purchaseLineTotal } from '#common/purchases/purchase-totals';
import { execute, insertRow } from '#core/database/connection';
import { log } from '#core/logging/log';
import { deleteMasterReferences, insertMasterReference } from '#core/masters/master-references';
import type { ResolvedLine } from './purchase-skus.ts';

const CHARGE_ENTITY = 'PURCHASE_EXPENSE';

export function deleteDetails(purchase: Purchase): void {
  execute('DELETE FROM purchase_items WHERE purchase_id = ?', [purchase.id]);
  for (const charge of purchase.expenses) {
    deleteMasterReferences(CHARGE_ENTITY, charge.id);
  }
  execute('DELETE FROM purchase_expenses WHERE purchase_id = ?', [purchase.id]);
}

export function insertLines(purchaseId: string, lines: ResolvedLine[], now: number): void {
  for (const [position, line] of lines.entries()) {
    insertRow('purchase_items', {
      id: line.id || randomUUID(),
      purchase_id: purchaseId,
      product_id: line.productId,
      product_code: line.productCode,
      product_name: line.productName,
      product_sku_id: line.productSkuId,
      sku_code: line.skuCode,
      sku_label: line.skuLabel,
      color_name: line.colorName ?? null,
      size_name: line.sizeName ?? null,
      quantity: line.quantity,
      purchase_price: line.purchasePrice,
      margin_percent: line.marginPercent ?? 0,
      selling_price: line.sellingPrice ?? 0,
      mrp: line.mrp ?? 0,
      line_total: purchaseLineTotal(line),
      display_order: position,
      supplier_line_number: line.supplierLineNumber ?? null,
      supplier_description: optionalText(line.supplierDescription),
      ai_confidence: line.aiConfidence ?? null,
      created_at: now,
      updated_at: now,
    });
  }
}

export function insertCharges(purchaseId: string, charges: PurchaseChargeInput[], now: number): void {
  for (const charge of charges) {
    const id = charge.id || randomUUID();
    insertRow('purchase_expenses', {
      id,
      purchase_id: purchaseId,
      expense_type: charge.discountMode ? 'DISCOUNT' : 'CHARGE',
      expense_type_master_id: charge.expenseTypeMasterId || null,
      expense_type_name: charge.expenseTypeName,
      payment_mode: charge.paymentMode ?? null,
      discount_mode: charge.discountMode ?? null,
      amount: charge.value,
      attachment_name: optionalText(charge.attachmentName),
      created_at: now,
      updated_at: now,
    });
    if (charge.expenseTypeMasterId) {
      insertMasterReference(charge.expenseTypeMasterId, CHARGE_ENTITY, id, 'expenseTypeMasterId');
    }
  }
}

export function recordHistory(
  purchaseId: string,
  oldStatus: PurchaseStatus | null,
  newStatus: PurchaseStatus,
  now: number,
): void {
  try {
    insertRow('purchase_audit', {
      id: randomUUID(),
      purchase_id: purchaseId,
      action: oldStatus ? 'UPDATED' : 'CREATED',
      old_status: oldStatus,
      new_status: newStatus,
      created_at: now,
    });
  } catch (failure) {
    // In some upgraded databases this table still points at a purchases table that has been replaced.
    if (!isRecord(failure) || failure['code'] !== 'SQLITE_CONSTRAINT_FOREIGNKEY') {
      throw failure;
    }
    log.warn('[Purchases] Audit row skipped because an old foreign key is being repaired.', purchaseId);
  }
}
