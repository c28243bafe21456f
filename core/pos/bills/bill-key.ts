import { amountsEqual } from '#common/money';
import { optionalText, sum } from '#common/plain-values';
import type { BillRow } from '#common/sales/bill';
import type { BillContents, SaleSubmissionRow } from '#common/sales/bill-requests';
import { alreadyBookedText, linesNotBooked } from '#common/sales/booked-bill';
import type { SaleDetails, SaleDetailsLine } from '#common/sales/sale-details';
import { queryOne } from '#core/database/connection';
import { saleDetailsOf } from '#core/sale-records/sale-details';
import { resolvedPosSalePrice } from '../lookup/sale-policy.ts';

/** A bill's id serves as well: a cashier knows a submitted bill by nothing else, and older bills have no key. */
export function findBillByKey(billKey: string): SaleDetails | null {
  const bill = queryOne<BillRow>('SELECT * FROM sales_invoices WHERE bill_key = @billKey OR id = @billKey', {
    billKey,
  });
  return bill ? saleDetailsOf(bill) : null;
}

/** The stored bill that the request repeats, or null when its key is new. Other contents under that key are refused. */
export function repeatedBill(request: BillContents): SaleDetails | null {
  const billKey = optionalText(request.billKey);
  const stored = billKey ? findBillByKey(billKey) : null;
  if (stored && !(hasSameLines(stored.items, request.items) && hasSameTerms(stored.sale, request))) {
    throw changedRepeat(stored.sale);
  }
  return stored;
}

export function changedRepeat(stored: BillRow): Error {
  return new Error(`${alreadyBookedText(stored)} Nothing new was booked.`);
}

function hasSameLines(stored: SaleDetailsLine[], rows: SaleSubmissionRow[]): boolean {
  const lines = rows.map((row) =>
    row.lineType === 'MANUAL'
      ? { ...row, productName: row.manualName, rate: row.unitPrice }
      : { ...row, productName: '', rate: resolvedPosSalePrice(row.unitPrice), quantity: row.productItemIds.length },
  );
  return (
    linesNotBooked(lines, stored).length === 0 &&
    amountsEqual(
      sum(lines, (line) => line.quantity),
      sum(stored, (line) => line.quantity),
    ) &&
    amountsEqual(
      sum(lines, (line) => line.quantity * line.rate),
      sum(stored, (line) => line.line_gross),
    )
  );
}

/** A cancelled bill matches nothing: its first result would report a sale that no longer stands. */
function hasSameTerms(stored: BillRow, request: BillContents): boolean {
  return (
    stored.workflow_status !== 'CANCELLED' &&
    stored.discount_type === (request.discount?.discountType ?? null) &&
    stored.discount_value === (request.discount?.discountValue ?? 0) &&
    stored.exchange_credit_id === optionalText(request.exchangeCreditId) &&
    amountsEqual(stored.cash_return_amount, request.returnCashAmount ?? 0) &&
    amountsEqual(stored.grand_total, request.shownTotal ?? stored.grand_total)
  );
}
