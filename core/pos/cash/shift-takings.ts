// Which shift a payment counts in. A bill is paid once, so its `cash_session_id` records that for its payment.
// Bills of earlier versions, stored here or pulled, have no such record and belong to a shift by their time.
import type { BillRow, PaymentRow } from '#common/sales/bill';
import type { CashSessionRow } from '#common/sales/cash-session';
import { openSession } from './open-sessions.ts';

export const IN_NO_SHIFT = 'NONE';

export function shiftOfNewPayment(): string {
  return openSession()?.id ?? IN_NO_SHIFT;
}

export function isTakenIn(session: CashSessionRow, bill: BillRow, payment: PaymentRow): boolean {
  return bill.cash_session_id === null ? payment.created_at >= session.opened_at : bill.cash_session_id === session.id;
}

/**
 * The sum of a column over the payments of the shift called `session`. A bill cancelled after the shift closed still
 * counts there: its money was in the drawer at the closing count. One cancelled before is in no shift any more.
 */
export function takingsSql(column: 'cash_amount' | 'amount'): string {
  return `(
    (
      SELECT TOTAL(payment.${column})
      FROM sales_invoices bill
      CROSS JOIN sales_payments payment ON payment.invoice_id = bill.id
      WHERE bill.cash_session_id = session.id AND +payment.status IN ('COMPLETED', 'CANCELLED')
    ) + (
      SELECT TOTAL(payment.${column})
      FROM sales_payments payment
      CROSS JOIN sales_invoices bill ON bill.id = payment.invoice_id
      WHERE +bill.cash_session_id IS NULL
        AND payment.created_at >= session.opened_at
        AND payment.created_at < COALESCE(session.closed_at, ${Number.MAX_SAFE_INTEGER})
        AND (payment.status = 'COMPLETED' OR (payment.status = 'CANCELLED' AND bill.cancelled_at >= session.closed_at))
    )
  )`;
}
