/*
 * Turns a bill that awaits payment into a completed one inside a single database transaction. The
 * request's key is looked up first, and only an unknown key goes on to payBill. There the bill and
 * the amount are checked before anything is written; then the number, payment, stock, credit, cash
 * and state follow. The bill row read at the start is passed from step to step, with its number
 * replaced if it was a placeholder, and its version is what the final update and the events count
 * from.
 */
import { randomUUID } from 'node:crypto';
import { amountsEqual, roundMoney } from '#common/money';
import { trimmedText } from '#common/plain-values';
import { type BillRow, PAID_BILL_STATES } from '#common/sales/bill';
import type { PaymentRequest, PaymentResult } from '#common/sales/bill-requests';
import { amountDue } from '#common/sales/booked-bill';
import { type PaymentAllocation, resolvePaymentAllocation } from '#common/sales/payment-allocation';
import { insertRow, queryOne, transaction, updateRow } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';
import { saleRow } from '#core/sale-records/bill-records';
import { payCustomer } from '../cash/cash-movements.ts';
import { shiftOfNewPayment } from '../cash/shift-takings.ts';
import { consumeCreditForSale } from '../exchanges/credit-spending.ts';
import { callingComputer } from '../this-computer.ts';
import { insertDelivery } from './bill-delivery.ts';
import { allocatePermanentBillNumberForPayment } from './bill-number.ts';
import { actingHere, auditBill, recordSalesEvent, requireReturnableCash, updateState } from './bill-state.ts';
import { consumeReservations } from './sold-stock.ts';
import { validatePaymentMode } from './submission-rows.ts';

/**
 * The answer without its duplicate flag, which recordPayment alone adds, so a stored payment and a
 * new one have the same shape.
 */
type RecordedPayment = Omit<PaymentResult, 'duplicate'>;

/**
 * Takes the one payment of a bill and completes the sale. A repeated key answers the first payment.
 * Return Cash that an edit carries over was paid out with the bill that it replaces.
 */
export function recordPayment(request: PaymentRequest, carriedCashReturn = 0): PaymentResult {
  // A blank key is refused before the transaction opens, because a retry could not be matched to
  // its first payment.
  if (!trimmedText(request?.idempotencyKey)) {
    throw new Error('Payment idempotency key is required.');
  }
  return transaction(() => {
    // This comes before any check of the bill: on a repeat the bill is already completed, and
    // requireUnpaidBill would refuse it. Only the key is compared, not the amount or method sent
    // with it.
    const earlier = findPayment(request.idempotencyKey);
    return earlier ? { ...earlier, duplicate: true } : { ...payBill(request, carriedCashReturn), duplicate: false };
  });
}

function payBill(request: PaymentRequest, carriedCashReturn: number): RecordedPayment {
  const now = Date.now();
  const userId = request.userId ?? null;
  // This and the allocation only check and calculate, so a refused bill or amount uses up no bill
  // number or payment number.
  const unpaidBill = requireUnpaidBill(request.saleId);
  const allocation = allocatePayment(unpaidBill, request);
  // Later steps must use this row rather than unpaidBill, since the stock and cash notes quote the
  // invoice number.
  const bill = withPermanentNumber(unpaidBill, now);

  const payment = insertPayment(bill, request, allocation, now);
  consumeReservations(bill.id, bill.invoice_number, now);
  consumeCreditForSale(bill, userId);
  recordCustomerCashReturn(bill, carriedCashReturn, userId);
  // Comes last, as it marks the bill completed using the version that was read at the start.
  // Earlier steps must leave that version alone.
  completeBill(bill, request, payment);
  return payment;
}

/**
 * Finds the payment by its key, or undefined if the key is new. Amount, balance and time come from
 * the payment, but the status is the bill's present one, so a repeat after a later change of state
 * answers with that state.
 */
function findPayment(idempotencyKey: string): RecordedPayment | undefined {
  return queryOne<RecordedPayment>(
    `SELECT bill.id AS saleId, bill.invoice_number AS invoiceNumber, bill.workflow_status AS status,
            payment.id AS paymentId, payment.payment_number AS paymentNumber, payment.amount,
            payment.balance_amount AS balanceAmount, payment.completed_at AS completedAt
     FROM sales_payments payment
     JOIN sales_invoices bill ON bill.id = payment.invoice_id
     WHERE payment.idempotency_key = ?`,
    [idempotencyKey],
  );
}

function requireUnpaidBill(saleId: string): BillRow {
  const bill = saleRow(saleId);
  // Checked first so that a paid bill gets its own message; other states, such as cancelled, fall
  // through to the next check.
  if (PAID_BILL_STATES.includes(bill.workflow_status)) {
    throw new Error('This bill is already paid.');
  }
  if (bill.workflow_status !== 'AWAITING_PAYMENT') {
    throw new Error('Only an awaiting-payment bill can be paid.');
  }
  return bill;
}

function allocatePayment(bill: BillRow, request: PaymentRequest): PaymentAllocation {
  const due = amountDue(bill);
  // The bounds include both ends: with 500 due, a return of 500 passes and 501 is refused.
  requireReturnableCash(roundMoney(bill.cash_return_amount), due);
  // The caller's amount serves as a confirmation of what the bill says. NaN and infinite amounts
  // are refused before the comparison.
  if (!Number.isFinite(request.amount) || !amountsEqual(request.amount, due)) {
    throw new Error('Payment amount must equal the authoritative bill total.');
  }
  validatePaymentMode(request.method);
  // Split from the bill's own due amount, not from the amount in the request.
  return resolvePaymentAllocation(request.method, due, request);
}

/**
 * Swaps a placeholder for a real number and returns a copy of the row that carries it. A bill that
 * already has a real number causes no write.
 */
function withPermanentNumber(bill: BillRow, now: number): BillRow {
  const invoiceNumber = allocatePermanentBillNumberForPayment(bill.invoice_number, now);
  if (invoiceNumber !== bill.invoice_number) {
    // The version is not raised here, because completeBill still counts from the one that was
    // read.
    updateRow('sales_invoices', bill.id, { invoice_number: invoiceNumber });
  }
  return { ...bill, invoice_number: invoiceNumber };
}

/**
 * Stores the payment and returns the values that findPayment would read back for the same key.
 * Without a user in the request, the cashier is taken from the bill while user_id stays null. Shop
 * and device likewise fall back to the bill's when the calling computer has none.
 */
function insertPayment(
  bill: BillRow,
  request: PaymentRequest,
  allocation: PaymentAllocation,
  now: number,
): RecordedPayment {
  const paymentId = randomUUID();
  const paymentNumber = IdentityService.getInstance().generate('PAYMENT').formattedValue;
  const { shopId, deviceId } = callingComputer();
  insertRow('sales_payments', {
    id: paymentId,
    payment_number: paymentNumber,
    invoice_id: bill.id,
    idempotency_key: request.idempotencyKey,
    payment_mode: request.method,
    amount: request.amount,
    status: 'COMPLETED',
    provider: 'MANUAL',
    provider_reference: request.providerReference ?? null,
    reference_number: request.providerReference ?? null,
    cash_amount: allocation.cashAmount,
    upi_amount: allocation.upiAmount,
    received_amount: allocation.receivedAmount,
    balance_amount: allocation.balanceAmount,
    cashier: request.userId ?? bill.cashier,
    shop_id: shopId ?? bill.shop_id,
    device_id: deviceId ?? bill.device_id,
    user_id: request.userId ?? null,
    created_at: now,
    completed_at: now,
    version: 1,
  });
  // The status is answered ahead of completeBill, which writes it to the bill later in the same
  // transaction.
  return {
    saleId: bill.id,
    invoiceNumber: bill.invoice_number,
    status: 'COMPLETED',
    paymentId,
    paymentNumber,
    amount: request.amount,
    balanceAmount: allocation.balanceAmount,
    completedAt: now,
  };
}

function recordCustomerCashReturn(bill: BillRow, carried: number, userId: string | null): void {
  // Only the part not yet paid out leaves the drawer. A return of 150 with 100 carried over pays
  // 50; with 150 or more carried over, nothing is paid.
  const amount = roundMoney(bill.cash_return_amount - carried);
  if (amount > 0) {
    const notes = `Cash return for bill ${bill.invoice_number}`;
    payCustomer({ reasonName: 'Customer bill cash return', amount, notes, userId });
  }
}

/** The goods are handed over with the payment. The two events carry versions of their own; the bill gains only one. */
function completeBill(bill: BillRow, request: PaymentRequest, { paymentId, completedAt }: RecordedPayment): void {
  const { userId = null, method, amount } = request;
  const paid = { paymentId, method, amount };
  // The shift is stored in the same update as the state, so the version rises once.
  updateState(bill, 'COMPLETED', completedAt, { cash_session_id: shiftOfNewPayment() });
  recordSalesEvent(bill.id, 'PAYMENT_COMPLETED', bill.version + 1, userId, paid);
  // The delivery key is derived from the payment key: abc becomes immediate:abc.
  insertDelivery(bill.id, `immediate:${request.idempotencyKey}`, userId, completedAt);
  recordSalesEvent(bill.id, 'DELIVERY_COMPLETED', bill.version + 2, userId, { immediate: true });
  auditBill(bill.id, 'UPDATE', actingHere(userId), { event: 'PAYMENT_COMPLETED', ...paid, status: 'COMPLETED' });
}
