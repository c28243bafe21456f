import { roundMoney } from '#common/money';
import type { BillRow, PaymentRow } from '#common/sales/bill';
import { billRefund } from '#common/sales/bill-refund';
import { queryAll, updateRow } from '#core/database/connection';
import { insertCashMovement } from '../cash/cash-movements.ts';
import { openSession } from '../cash/open-sessions.ts';
import { IN_NO_SHIFT, isTakenIn } from '../cash/shift-takings.ts';

const REFUNDED = { direction: 'OUT', reasonName: 'Cancelled bill cash refund', notes: 'Cash refund' } as const;
const WITHHELD = {
  direction: 'IN',
  reasonName: 'Cancelled bill cash return',
  notes: 'Cash return kept from the refund',
} as const;

/**
 * Cancels the bill's payment, and lowers the open drawer by the cash that the customer gets back. A payment of the
 * open shift drops out of its takings whole, so what is withheld of it comes back in. Any other was never among them.
 */
export function undoPayment(bill: BillRow, withheld: number, userId: string | null): void {
  const payments = queryAll<PaymentRow>(
    `UPDATE sales_payments SET status = 'CANCELLED', version = version + 1
     WHERE invoice_id = ? AND status = 'COMPLETED'
     RETURNING *`,
    [bill.id],
  );
  const session = openSession();
  if (!session) {
    return;
  }
  const origin = { sessionId: session.id, reasonMasterId: null, userId, at: Date.now() };
  const move = (kind: typeof REFUNDED | typeof WITHHELD, amount: number): void => {
    if (amount > 0) {
      insertCashMovement({ ...origin, ...kind, amount, notes: `${kind.notes} for bill ${bill.invoice_number}` });
    }
  };
  for (const payment of payments) {
    const { cash } = billRefund(payment, withheld);
    if (isTakenIn(session, bill, payment)) {
      updateRow('sales_invoices', bill.id, { cash_session_id: IN_NO_SHIFT });
      move(WITHHELD, roundMoney(payment.cash_amount - cash));
    } else {
      move(REFUNDED, cash);
    }
  }
}
