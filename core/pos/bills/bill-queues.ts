/*
 * Reads one queue of bills, chosen by state and by part of the bill number, with item counts and
 * amounts for display.
 */
import type { BillState } from '#common/sales/bill';
import type { SalesQueueEntry } from '#common/sales/sale-details';
import { queryAll } from '#core/database/connection';

/** The bills in the given states whose number contains the search text, the longest waiting first. */
export function billQueue(
  states: BillState[],
  waitingSince: 'submitted_at' | 'paid_at',
  search: string,
): SalesQueueEntry[] {
  // The states travel as one JSON array, so a single parameter serves a list of any length. A
  // column name cannot be bound, so waitingSince is put into the text, and its type admits just
  // two names. Bills without that time sort by their creation, and a blank search matches every
  // number.
  return queryAll<SalesQueueEntry>(
    `SELECT id, invoice_number AS invoiceNumber, workflow_status AS status, NULL AS customerName,
            (SELECT COUNT(*) FROM sales_invoice_items WHERE invoice_id = bill.id) AS itemCount,
            MAX(0, COALESCE(amount_payable, grand_total)) AS grandTotal,
            created_at AS createdAt, submitted_at AS submittedAt, paid_at AS paidAt, device_id AS deviceId
     FROM sales_invoices bill
     WHERE workflow_status IN (SELECT value FROM json_each(?)) AND invoice_number LIKE ?
     ORDER BY COALESCE(${waitingSince}, created_at), invoice_number`,
    [JSON.stringify(states), `%${search.trim()}%`],
  );
}
