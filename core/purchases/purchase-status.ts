/*
 * Takes a draft purchase to VERIFIED or cancelled. Version and status are checked before the
 * transaction opens. Verification then checks supplier and SKUs, records the stock receipt and
 * posts the supplier's ledger entry in the same transaction as the row update, while cancelling
 * only updates the row.
 */
import { localMidnight } from '#common/local-date';
import type { FinalPurchaseStatus, Purchase } from '#common/purchases/purchase';
import { OUTDATED_SAVES } from '#common/known-failures';
import { transaction, updateRow } from '#core/database/connection';
import { recordPurchaseReceipt } from '#core/stock/stock-receipt';
import { hasLedgerEntry, postLedgerEntry } from '#core/suppliers/supplier-ledger';
import { SupplierRepository } from '#core/suppliers/supplier-repository';
import { requirePurchase } from './purchase-reads.ts';
import { assertSkusAreLive } from './purchase-skus.ts';

export function changeStatus(id: string, status: FinalPurchaseStatus, expectedVersion: number): Purchase {
  const purchase = requirePurchase(id);
  // A caller that loaded version 3 while the row stands at 4 is refused, so it cannot overwrite a
  // change it has not seen. The update below raises the version for the same reason.
  if (purchase.version !== expectedVersion) {
    throw new Error(OUTDATED_SAVES.purchase);
  }
  if (purchase.status !== 'DRAFT') {
    throw new Error('Only draft purchases can be verified or cancelled in Step 1.');
  }

  const now = Date.now();
  transaction(() => {
    if (status === 'VERIFIED') {
      // Comes before the two postings, so a missing supplier or SKU stops the work before anything
      // is written.
      assertVerifiable(purchase);
      recordPurchaseReceipt(purchase);
      postSupplierLedgerForVerifiedPurchase(purchase, now);
    }
    updateRow('purchases', id, { status, updated_at: now, version: purchase.version + 1, sync_status: 'PENDING' });
  });
  return requirePurchase(id);
}

/** The supplier or a SKU may have been deleted since the draft was saved. Inactive ones are still accepted. */
function assertVerifiable(purchase: Purchase): void {
  if (!SupplierRepository.getInstance().findById(purchase.supplierId)) {
    throw new Error('Supplier is required.');
  }
  assertSkusAreLive(purchase.items);
}

function postSupplierLedgerForVerifiedPurchase(purchase: Purchase, verifiedAt: number): void {
  // An entry that already exists is kept and not doubled, and the status change still goes on.
  if (hasLedgerEntry('PURCHASE', purchase.id)) {
    return;
  }
  const purchasedAt = localMidnight(purchase.purchaseDate);
  // The credit stops at the total: 700 paid on a purchase of 500 posts a debit of 500 and a credit
  // of 500. A purchase date that gives NaN is replaced by the moment of verification.
  postLedgerEntry({
    supplierId: purchase.supplierId,
    type: 'PURCHASE',
    referenceId: purchase.id,
    referenceCode: purchase.purchaseNumber,
    date: Number.isNaN(purchasedAt) ? verifiedAt : purchasedAt,
    debit: purchase.grandTotal,
    credit: Math.min(purchase.paidAmount, purchase.grandTotal),
    description: `Purchase ${purchase.purchaseNumber}`,
    createdAt: verifiedAt,
    createdBy: null,
  });
}
