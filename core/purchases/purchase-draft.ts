import { randomUUID } from 'node:crypto';
import { OUTDATED_SAVES, PURCHASE_IS_GONE } from '#common/known-failures';
import { isCountableAmount } from '#common/money';
import { isRecord, optionalText } from '#common/plain-values';
import type { Purchase, PurchaseLineInput, PurchaseSaveInput, PurchaseStatus } from '#common/purchases/purchase';
import { calculatePurchaseTotals } from '#common/purchases/purchase-totals';
import { insertRow, queryOne, transaction, updateRow } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';
import { requireUnchanged } from '#core/repositories/unchanged-record';
import { findPurchase, requirePurchase } from './purchase-reads.ts';
import { deleteDetails, insertCharges, insertLines, recordHistory } from './purchase-details.ts';
import { resolveItemReferences, type ResolvedLine } from './purchase-skus.ts';

/** A save input whose supplier and status have one spelling each. */
interface SaveRequest extends PurchaseSaveInput {
  supplierId: string | null;
  status: PurchaseStatus;
}

export function savePurchase(input: PurchaseSaveInput): Purchase {
  const request = toSaveRequest(input);
  validate(request);
  const lines = resolveItemReferences(request.items.filter((line) => line.quantity > 0));
  const draft = request.id ? requireEditableDraft(request.id, request.expectedVersion) : findRepeated(request);
  const id = draft?.id ?? request.newId ?? randomUUID();
  assertKnownSupplier(request.supplierId);
  assertUniqueInvoice(request, id);

  const purchaseNumber = draft?.purchaseNumber ?? IdentityService.getInstance().generate('PURCHASE').formattedValue;
  const now = Date.now();
  const header = { ...headerColumns(request, lines), updated_at: now, version: (draft?.version ?? 0) + 1 };
  transaction(() => {
    if (draft) {
      updateRow('purchases', id, header);
      deleteDetails(draft);
    } else {
      const identity = { id, purchase_code: purchaseNumber, purchase_number: purchaseNumber };
      insertRow('purchases', { ...identity, ...header, created_at: now, is_deleted: 0 });
    }
    insertLines(id, lines, now);
    // A draft keeps the rows whose amount is not known yet.
    const smallestCharge = request.status === 'DRAFT' ? 0 : Number.MIN_VALUE;
    insertCharges(id, request.expenses?.filter(({ value }) => value >= smallestCharge) ?? [], now);
    recordHistory(id, draft?.status ?? null, request.status, now);
  });
  return requirePurchase(id);
}

/** The draft's lines and charges stay, so its products and expense types still count as used. */
export function deleteDraft(id: string, expectedVersion: number): void {
  const purchase = requirePurchase(id);
  if (purchase.status !== 'DRAFT') {
    throw new Error('Only draft purchases can be deleted.');
  }
  if (purchase.version !== expectedVersion) {
    throw new Error(OUTDATED_SAVES.purchase);
  }
  const now = Date.now();
  updateRow('purchases', id, { is_deleted: 1, deleted_at: now, updated_at: now, version: purchase.version + 1 });
}

function toSaveRequest(input: PurchaseSaveInput): SaveRequest {
  const supplierId = input?.supplierId && input.supplierId !== 'null' ? input.supplierId : null;
  return { ...input, supplierId, status: input?.status ?? 'DRAFT' };
}

function validate({ status, supplierId, purchaseDate, items }: SaveRequest): void {
  const mustBeComplete = status !== 'DRAFT';
  if (mustBeComplete && !supplierId) {
    throw new Error('Supplier is required.');
  }
  if (!purchaseDate || typeof purchaseDate !== 'string') {
    throw new Error('Purchase date is required.');
  }
  if (!Array.isArray(items) || !items.every(isRecord)) {
    throw new Error('Purchase items are required.');
  }
  if (mustBeComplete && !items.some((line) => line.quantity > 0)) {
    throw new Error('Add at least one item with quantity greater than zero.');
  }
  if (items.some((line) => line.quantity < 0 || line.purchasePrice < 0)) {
    throw new Error('Quantity and purchase price cannot be negative.');
  }
  if (items.some((line) => line.quantity > 0 && !hasSoundAmounts(line))) {
    throw new Error('Enter a valid quantity and valid prices for every item.');
  }
  // Only a verification receives the stock and posts the ledger, so a save must not claim to have done so.
  if (status === 'VERIFIED' || status === 'POSTED') {
    throw new Error('Invalid purchase status.');
  }
}

function hasSoundAmounts({ quantity, purchasePrice, sellingPrice, mrp }: PurchaseLineInput): boolean {
  const amounts = [quantity, purchasePrice, quantity * purchasePrice, sellingPrice ?? 0, mrp ?? 0];
  return amounts.every((amount) => isCountableAmount(amount) && amount >= 0);
}

function assertKnownSupplier(supplierId: string | null): void {
  if (supplierId && !queryOne('SELECT 1 FROM suppliers WHERE id = ?', [supplierId])) {
    throw new Error('Supplier was not found.');
  }
}

function requireEditableDraft(id: string, expectedVersion: number | undefined): Purchase {
  const purchase = findPurchase(id);
  if (!purchase) {
    throw new Error(PURCHASE_IS_GONE);
  }
  if (purchase.status !== 'DRAFT') {
    throw new Error('Only draft purchases can be edited.');
  }
  // Without a version it is refused as well.
  requireUnchanged('purchase', expectedVersion ?? 0, purchase.version);
  return purchase;
}

/** The purchase that an earlier save of the same new draft has stored. */
function findRepeated({ newId }: SaveRequest): Purchase | null {
  return newId && findPurchase(newId) ? requireEditableDraft(newId, 1) : null;
}

function assertUniqueInvoice({ supplierId, supplierInvoiceNumber }: SaveRequest, id: string): void {
  const other = queryOne(
    `SELECT 1
       FROM purchases
      WHERE supplier_id = ? AND supplier_invoice_number = ? COLLATE NOCASE AND id IS NOT ? AND is_deleted = 0`,
    [supplierId, optionalText(supplierInvoiceNumber), id],
  );
  if (other) {
    throw new Error('This supplier invoice number already exists.');
  }
}

function headerColumns(request: SaveRequest, lines: ResolvedLine[]) {
  const totals = calculatePurchaseTotals(lines, request);
  return {
    supplier_id: request.supplierId,
    supplier_name: String(request.supplierName ?? ''),
    supplier_invoice_number: optionalText(request.supplierInvoiceNumber),
    purchase_date: request.purchaseDate,
    due_date: request.dueDate || null,
    payment_status: request.paymentStatus ?? 'UNPAID',
    status: request.status,
    notes: optionalText(request.notes),
    transport_charge: request.transportCharge ?? 0,
    labour_charge: request.labourCharge ?? 0,
    other_charge: request.otherCharge ?? 0,
    discount: request.discount ?? 0,
    paid_amount: request.paidAmount ?? 0,
    purchase_total: totals.purchaseTotal,
    grand_total: totals.grandTotal,
    balance_amount: totals.balanceAmount,
    sync_status: 'PENDING',
  };
}
