/*
 * Cancels bills inside a transaction, so that units, credit, payment and state change together or
 * not at all. An unpaid bill gives up its reservations and its exchange credit; a paid one has its
 * goods restored and its payment undone. Both ways end in markCancelled, which sets the state and
 * writes the event and the audit entry. cancelCompletedSale takes either kind and hands an unpaid
 * bill on to cancelSale.
 */
import { type BillRow, PAID_BILL_STATES } from '#common/sales/bill';
import type { BillStatusResult } from '#common/sales/bill-requests';
import { requireReversible } from '#common/sales/bill-reversal';
import { amountDue } from '#common/sales/booked-bill';
import { execute, transaction } from '#core/database/connection';
import { saleRow } from '#core/sale-records/bill-records';
import { saleDetailsOf } from '#core/sale-records/sale-details';
import { releaseCreditForSale } from '../exchanges/credit-reservation.ts';
import { auditBill, recordSalesEvent, updateState } from './bill-state.ts';
import { undoPayment } from './payment-undoing.ts';
import { restoreSoldUnits } from './sold-stock.ts';

export type CancellationReason = 'CANCELLED' | 'EDITED';

/** Cancels a bill that has not been paid, which frees its units and its exchange credit. */
export function cancelSale(saleId: string, userId: string | null): BillStatusResult {
  return transaction(() => {
    const bill = saleRow(saleId);
    if (!['DRAFT', 'HELD', 'AWAITING_PAYMENT'].includes(bill.workflow_status)) {
      throw new Error('Paid or completed sales require a future void/refund workflow.');
    }
    const now = Date.now();
    releaseUnits(bill.id, now);
    releaseCreditForSale(bill.id, userId);
    return markCancelled(bill, userId, now, {});
  });
}

/**
 * Cancels a bill whether paid or not. The goods of a paid one return to stock and its payment is undone.
 * Its Return Cash comes off the refund, apart from what an edit carries onto the new bill.
 */
export function cancelCompletedSale(
  saleId: string,
  userId: string | null,
  reason: CancellationReason,
  carriedCashReturn = 0,
): BillStatusResult {
  return transaction(() => {
    const bill = saleRow(saleId);
    if (bill.workflow_status === 'CANCELLED') {
      throw new Error('This bill is already cancelled.');
    }
    // An unpaid bill has no sold goods and no payment to undo, so reason and carriedCashReturn go
    // unused on this way.
    if (!PAID_BILL_STATES.includes(bill.workflow_status)) {
      return cancelSale(bill.id, userId);
    }
    requireReversible(saleDetailsOf(bill));
    const now = Date.now();
    restoreSoldUnits(bill, reason, now);
    // With a cash return of 50, of which an edit carries 20, this passes on 30. A plain
    // cancellation carries 0 and passes the whole 50.
    undoPayment(bill, bill.cash_return_amount - carriedCashReturn, userId);
    return markCancelled(bill, userId, now, { reason, inventoryRestored: true });
  });
}

/**
 * Reservations stay as RELEASED rows, while the links from the bill's lines to their units are
 * deleted. The ACTIVE condition leaves rows that were released earlier with their own reason and
 * time.
 */
function releaseUnits(billId: string, now: number): void {
  execute(
    `UPDATE sales_stock_reservations
     SET status = 'RELEASED', release_reason = 'SALE_CANCELLED', released_at = @now, updated_at = @now,
         version = version + 1
     WHERE invoice_id = @billId AND status = 'ACTIVE'`,
    { billId, now },
  );
  execute(
    `DELETE FROM sales_invoice_product_items
     WHERE invoice_item_id IN (SELECT id FROM sales_invoice_items WHERE invoice_id = ?)`,
    [billId],
  );
}

function markCancelled(bill: BillRow, userId: string | null, now: number, details: object): BillStatusResult {
  // The row was read before the update, so the event and the result name the version one above it:
  // 1 becomes 2.
  const version = bill.version + 1;
  updateState(bill, 'CANCELLED', now);
  recordSalesEvent(bill.id, 'SALE_CANCELLED', version, userId, details);
  auditBill(bill.id, 'UPDATE', { userId, deviceId: null }, { event: 'SALE_CANCELLED', ...details });
  return {
    saleId: bill.id,
    invoiceNumber: bill.invoice_number,
    status: 'CANCELLED',
    grandTotal: amountDue(bill),
    amountPayable: amountDue(bill),
    exchangeCreditAmount: bill.exchange_credit_amount,
    version,
  };
}
