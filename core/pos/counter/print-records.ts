/*
 * Stores how a receipt print ended, on the bill and in its audit trail, and reads it back for a
 * later answer. Each recording runs in one transaction through afterPrinting, which logs a failure
 * instead of throwing it, so callers are not told when nothing was stored.
 */
import { randomUUID } from 'node:crypto';
import type { BillRow, PrintStatus } from '#common/sales/bill';
import type { PrintResult } from '#common/sales/print-result';
import { execute, insertRow, queryOne, transaction } from '#core/database/connection';
import { log } from '#core/logging/log';
import { auditBill } from '../bills/bill-state.ts';
import { BILL_TIME_SQL } from '../history/history-window.ts';

const NOBODY = { userId: null, deviceId: null };

export function recordSalePrint(billId: string, { success, message }: PrintResult): void {
  afterPrinting(billId, () => {
    recordPrint(billId, 'PRINT', success, { message });
    auditBill(billId, 'PRINT', NOBODY, { success, message });
  });
}

export function recordEditPrint(billId: string, originalSaleId: string, { success, message }: PrintResult): void {
  afterPrinting(billId, () => {
    recordPrint(billId, 'EDIT_REPRINT', success, { originalSaleId, message });
    // An edit is audited as an update that names the replaced bill, so the trail links the two.
    auditBill(billId, 'UPDATE', NOBODY, { event: 'SALE_REPLACED', originalSaleId, success });
  });
}

/**
 * Unlike the others, a reprint adds no entry through auditBill; its trace is the print row and the
 * raised count.
 */
export function recordReprint(billId: string, { success, message }: PrintResult): void {
  afterPrinting(billId, () => {
    recordPrint(billId, 'REPRINT', success, { message });
  });
}

/** A print that is still under way, or that a crash cut short, has no record and counts as failed. */
export function recordedPrint(billId: string): PrintResult {
  // The left join keeps a bill that has no print row, which then gets the default message. An
  // unknown bill gives no row and reads as not printed.
  const print = queryOne<{ status: PrintStatus; message: string | null }>(
    `SELECT bill.print_status AS status, print.payload ->> '$.message' AS message
     FROM sales_invoices bill
     LEFT JOIN sales_audit print ON print.invoice_id = bill.id
     WHERE bill.id = ?
     ORDER BY print.created_at DESC
     LIMIT 1`,
    [billId],
  );
  return { success: print?.status === 'PRINTED', message: print?.message ?? 'Reprint available.' };
}

export function lastCompletedBill(): BillRow | undefined {
  // The row id decides between bills of the same time, so the later stored one wins.
  return queryOne<BillRow>(
    `SELECT * FROM sales_invoices bill
     WHERE +workflow_status = 'COMPLETED'
     ORDER BY ${BILL_TIME_SQL} DESC, rowid DESC
     LIMIT 1`,
  );
}

/** The bill is paid by now. Reported as a failure, it would be rung up and paid a second time. */
function afterPrinting(billId: string, record: () => void): void {
  try {
    // The transaction is inside the try, so a half-written record is rolled back before the
    // failure is logged.
    transaction(record);
  } catch (failure) {
    log.error('[POS] The outcome of a receipt print could not be stored.', billId, failure);
  }
}

function recordPrint(
  billId: string,
  kind: 'PRINT' | 'EDIT_REPRINT' | 'REPRINT',
  success: boolean,
  payload: object,
): void {
  // A failed reprint raises the count as well; a first print or the print after an edit does not.
  execute('UPDATE sales_invoices SET print_status = ?, reprint_count = reprint_count + ? WHERE id = ?', [
    success ? 'PRINTED' : 'FAILED',
    kind === 'REPRINT' ? 1 : 0,
    billId,
  ]);
  // The event joins kind and outcome, as in 'EDIT_REPRINT_FAILURE'.
  insertRow('sales_audit', {
    id: randomUUID(),
    invoice_id: billId,
    event: `${kind}_${success ? 'SUCCESS' : 'FAILURE'}`,
    payload: JSON.stringify(payload),
    created_at: Date.now(),
  });
}
