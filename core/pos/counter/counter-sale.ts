// The business part of a sale at a single counter: the bill and its payment commit together or not at all.
import { amountsEqual, roundMoney } from '#common/money';
import { clamp, finiteNumber } from '#common/plain-values';
import { PAID_BILL_STATES, type PaymentRow } from '#common/sales/bill';
import type { SaleCompletionRequest, SaleCompletionResult } from '#common/sales/bill-requests';
import { chosenUnitsOf } from '#common/sales/chosen-units';
import { queryAll, transaction } from '#core/database/connection';
import { saleRow } from '#core/sale-records/bill-records';
import { cancelCompletedSale, cancelSale } from '../bills/bill-cancellation.ts';
import { createBill } from '../bills/bill-creation.ts';
import { changedRepeat, repeatedBill } from '../bills/bill-key.ts';
import { recordPayment } from '../bills/bill-payment.ts';
import { itemIdsOf, validatePaymentMode, validateItems } from '../bills/submission-rows.ts';
import { callingComputer } from '../this-computer.ts';

/**
 * The print outcome is left out because nothing here prints.
 */
export type PaidSale = Omit<SaleCompletionResult, 'printSucceeded' | 'printMessage'>;

export function sellAtCounter(request: SaleCompletionRequest): PaidSale {
  validateInput(request);
  return sellOnce(request, 'single', () => {
    // The earlier try still reserves these units, so it has to go before the new bill claims them.
    // Inside the transaction, a sale that fails afterwards brings it back.
    releaseMatchingAbandonedAttempt(request);
    return createAndPay(request, 'single');
  });
}

/** The old bill is cancelled first, so the new one may hold the same units. It keeps the Return Cash unless told. */
export function replaceSale(originalSaleId: string, edit: SaleCompletionRequest): PaidSale {
  validateInput(edit);
  const original = saleRow(originalSaleId);
  // An amount of 0 counts as told and stays 0; only a missing one takes over the old bill's.
  const request = { ...edit, returnCashAmount: edit.returnCashAmount ?? original.cash_return_amount };
  // The replaced bill's id is part of the key, so a repeat matches only as an edit of that same
  // bill.
  const keyPrefix = `edit:${original.id}`;
  return sellOnce(request, keyPrefix, () => {
    // Return Cash of a bill that was not paid never left the drawer, so there is nothing to carry
    // over. With 200 paid out, a request for 300 carries 200, one for 150 carries 150 and a
    // negative one carries 0. The cancellation and the new payment are given the same figure.
    const paidOut = PAID_BILL_STATES.includes(original.workflow_status) ? original.cash_return_amount : 0;
    const carried = clamp(roundMoney(finiteNumber(request.returnCashAmount)), 0, paidOut);
    cancelCompletedSale(original.id, request.cashier, 'EDITED', carried);
    return createAndPay(request, keyPrefix, carried);
  });
}

/** The key comes first: a repeat would find its units sold and the bill that it replaces cancelled. */
function sellOnce(request: SaleCompletionRequest, keyPrefix: string, sell: () => PaidSale): PaidSale {
  return transaction(() => repeatedSale(request, keyPrefix) ?? sell());
}

/**
 * Null means that the request is new. A stored bill with the same payment gives back its first
 * result, and one that differs throws.
 */
function repeatedSale(request: SaleCompletionRequest, keyPrefix: string): PaidSale | null {
  const stored = repeatedBill(request);
  if (!stored) {
    return null;
  }
  const { sale, payment } = stored;
  // A stored bill without a payment fails here too, since its key is undefined.
  if (payment?.idempotency_key !== `${keyPrefix}:${sale.id}` || !isSamePayment(payment, request)) {
    throw changedRepeat(sale);
  }
  // Read from the stored rows, with `duplicate` telling the caller that nothing was sold this
  // time.
  return {
    invoiceId: sale.id,
    invoiceNumber: sale.invoice_number,
    paymentNumber: payment.payment_number,
    grandTotal: sale.grand_total,
    balanceAmount: payment.balance_amount,
    completedAt: payment.completed_at ?? payment.created_at,
    duplicate: true,
  };
}

/**
 * A missing received amount stands for exact payment and is compared with the stored amount. The
 * cash share matters only for a split payment, where a missing one counts as 0.
 */
function isSamePayment(payment: PaymentRow, request: SaleCompletionRequest): boolean {
  return (
    payment.payment_mode === request.paymentMode &&
    amountsEqual(payment.received_amount, Number(request.receivedAmount ?? payment.amount)) &&
    (request.paymentMode !== 'SPLIT' || amountsEqual(payment.cash_amount, Number(request.cashAmount ?? 0)))
  );
}

function validateInput(request: SaleCompletionRequest | undefined): void {
  // validateItems lets an empty list pass, so it is caught here. This also copes with a missing
  // request.
  if (!Array.isArray(request?.items) || request.items.length === 0) {
    throw new Error('Add at least one item before payment.');
  }
  validatePaymentMode(request.paymentMode);
  validateItems(request.items);
}

/**
 * An unpaid bill of this cashier and computer for exactly these units is an earlier try at the same sale. Units that a
 * till chose prove nothing: another customer's bill gets the same ones.
 */
function releaseMatchingAbandonedAttempt(request: SaleCompletionRequest): void {
  // One such row is enough to leave earlier bills alone, whatever the other rows hold.
  if (request.items.some((row) => row.lineType === 'INVENTORY' && chosenUnitsOf(row).length > 0)) {
    return;
  }
  // Repeated ids are dropped, as the query compares their number with counts of reservations.
  const itemIds = [...new Set(itemIdsOf(request.items))];
  // The first count takes the bill's reservations among the wanted units, the second takes all its
  // active ones. Both must equal the number of wanted units, which makes the two sets the same.
  // For 2 wanted units, a bill that holds these and a third gives 2 and 3 and stays. With manual
  // rows alone the id list is empty and no bill is found. A null computer id matches bills of
  // every computer.
  const attempts = queryAll<{ id: string }>(
    `SELECT bill.id
     FROM sales_stock_reservations reservation
     CROSS JOIN sales_invoices bill ON bill.id = reservation.invoice_id
     WHERE reservation.product_item_id IN (SELECT value FROM json_each(@itemIds)) AND reservation.status = 'ACTIVE'
       AND bill.workflow_status = 'AWAITING_PAYMENT'
       AND bill.cashier = @cashier
       AND (@deviceId IS NULL OR bill.device_id = @deviceId)
       AND NOT EXISTS (SELECT 1 FROM sales_payments WHERE invoice_id = bill.id)
     GROUP BY bill.id
     HAVING COUNT(*) = @count
        AND (SELECT COUNT(*) FROM sales_stock_reservations WHERE invoice_id = bill.id AND status = 'ACTIVE') = @count`,
    {
      itemIds: JSON.stringify(itemIds),
      count: itemIds.length,
      cashier: request.cashier,
      deviceId: callingComputer().deviceId,
    },
  );
  for (const attempt of attempts) {
    cancelSale(attempt.id, request.cashier);
  }
}

/**
 * Runs inside the transaction of sellOnce, so a refused payment also takes back the bill made just
 * before it.
 */
function createAndPay(request: SaleCompletionRequest, keyPrefix: string, carriedCashReturn = 0): PaidSale {
  const bill = createBill({
    items: request.items,
    cashier: request.cashier,
    userId: request.cashier,
    discount: request.discount,
    returnCashAmount: request.returnCashAmount,
    exchangeCreditId: request.exchangeCreditId,
    exchangeReservationToken: request.exchangeReservationToken,
    billKey: request.billKey,
    shownTotal: request.shownTotal,
  });
  // The key has the form that repeatedSale looks for, such as 'single:' and the new bill's id. The
  // amount is what remains payable, not the grand total: an exchange credit of 500 brings a bill
  // of 320 down to 0.
  const tender = {
    saleId: bill.saleId,
    idempotencyKey: `${keyPrefix}:${bill.saleId}`,
    method: request.paymentMode,
    amount: bill.amountPayable,
    receivedAmount: request.receivedAmount,
    cashAmount: request.cashAmount,
    upiAmount: request.upiAmount,
    providerReference: request.referenceNumber,
    userId: request.cashier,
  };
  const payment = recordPayment(tender, carriedCashReturn);
  return {
    invoiceId: bill.saleId,
    invoiceNumber: payment.invoiceNumber,
    paymentNumber: payment.paymentNumber,
    grandTotal: bill.grandTotal,
    balanceAmount: payment.balanceAmount,
    completedAt: payment.completedAt,
    duplicate: false,
  };
}
