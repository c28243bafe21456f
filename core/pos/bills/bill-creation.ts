/*
 * Turns a till's request into a stored bill that waits for payment. createBill checks the form of
 * the request, then in one transaction looks for an earlier bill under the same key and stores a
 * new one if there is none. storeBill has draftBill price the rows and refuse bad amounts before
 * the bill row is inserted, then writes the bill, its credit, its lines and its history. The
 * answer is built from a stored row either way, so a repeat has the same form as a first result.
 */
import { randomUUID } from 'node:crypto';
import { amountsEqual, isCountableAmount, roundMoney } from '#common/money';
import { clamp, finiteNumber, optionalText } from '#common/plain-values';
import type { BillRow } from '#common/sales/bill';
import { type BillPricing, discountRefusal, priceBill } from '#common/sales/bill-pricing';
import type { BillCreationRequest, BillCreationResult, BillStatusResult } from '#common/sales/bill-requests';
import { amountDue } from '#common/sales/booked-bill';
import { type ExchangeSettlement, exchangeSettlement } from '#common/sales/exchange-settlement';
import { insertRow, transaction } from '#core/database/connection';
import { saleRow } from '#core/sale-records/bill-records';
import { attachReservedCreditToSale, bindReservedCredit } from '../exchanges/credit-spending.ts';
import { callingComputer } from '../this-computer.ts';
import { repeatedBill } from './bill-key.ts';
import { type DraftLine, draftLine, insertLines } from './bill-lines.ts';
import { generateDailyBillNumber } from './bill-number.ts';
import { actingHere, auditBill, recordSalesEvent, requireReturnableCash } from './bill-state.ts';
import { sellableRows } from './sellable-check.ts';
import { validateItems } from './submission-rows.ts';

const MOST_PENDING_COPIES = 3;

interface DraftBill extends BillPricing<DraftLine> {
  id: string;
  invoiceNumber: string;
  creditAmount: number;
  settlement: ExchangeSettlement;
  cashReturn: number;
  createdAt: number;
}

/** Stores a bill that awaits payment, with every unit on it reserved. A repeated key answers the first bill. */
export function createBill(request: BillCreationRequest): BillCreationResult {
  validateRequest(request);
  return transaction(() => {
    // The lookup comes before units and prices are checked: by the time of a repeat the first bill
    // holds those units and the GST may have changed, yet the repeat must get its answer.
    const earlier = repeatedBill(request)?.sale;
    return { ...creationResult(earlier ?? storeBill(request)), duplicate: earlier !== undefined };
  });
}

function storeBill(request: BillCreationRequest): BillRow {
  const bill = draftBill({ ...request, items: sellableRows(request.items) });
  // The bill row goes first, because the credit, lines, reservations and events that follow refer
  // to its id.
  insertBill(bill, request);
  attachReservedCreditToSale(request, bill.id);
  insertLines(bill.id, bill.lines, bill.createdAt);
  recordCreation(bill, request);
  return saleRow(bill.id);
}

function creationResult(bill: BillRow): BillStatusResult {
  return {
    saleId: bill.id,
    invoiceNumber: bill.invoice_number,
    status: bill.workflow_status,
    grandTotal: bill.grand_total,
    amountPayable: amountDue(bill),
    exchangeCreditAmount: bill.exchange_credit_amount,
    version: bill.version,
  };
}

function validateRequest(request: BillCreationRequest | undefined): void {
  // A missing request fails here as one without items, so the lines below can read its fields.
  if (!Array.isArray(request?.items) || request.items.length === 0) {
    throw new Error('Add at least one item before creating the bill.');
  }
  validateItems(request.items);
  if (typeof request.cashier !== 'string') {
    throw new Error('Cashier is required.');
  }
}

function draftBill(request: BillCreationRequest): DraftBill {
  const createdAt = Date.now();
  const invoiceNumber = generateDailyBillNumber(createdAt);
  const pricing = priceBill(request.items.map(draftLine), request.discount);
  if (!isCountableAmount(pricing.subtotal)) {
    throw new Error('The bill amount is too large.');
  }
  const refusal = discountRefusal(pricing.subtotal, request.discount);
  if (refusal) {
    throw new Error(refusal);
  }
  // Without a shown total the new total is compared with itself and passes.
  requireShownTotal(request.shownTotal ?? pricing.grandTotal, pricing.grandTotal);
  // The order matters: the credit is bound against the total after discount, the settlement needs
  // that credit, and the cash return is checked against what the settlement leaves payable.
  const creditAmount = bindReservedCredit(request, pricing.grandTotal);
  const settlement = exchangeSettlement(pricing.grandTotal, creditAmount);
  const cashReturn = roundMoney(request.returnCashAmount ?? 0);
  requireReturnableCash(cashReturn, settlement.payable);
  return { ...pricing, id: randomUUID(), invoiceNumber, creditAmount, settlement, cashReturn, createdAt };
}

/** A product's GST may have changed while the bill was open. */
function requireShownTotal(shownTotal: number, grandTotal: number): void {
  // NaN and infinite totals get a message of their own, as the one below could not print them as
  // amounts.
  if (!Number.isFinite(shownTotal)) {
    throw new Error('The displayed bill total is invalid. Refresh the bill.');
  }
  if (!amountsEqual(shownTotal, grandTotal)) {
    const [shown, present] = [shownTotal.toFixed(2), grandTotal.toFixed(2)];
    throw new Error(`The bill total has changed from ₹${shown} to ₹${present}. Nothing was booked.`);
  }
}

function insertBill(bill: DraftBill, request: BillCreationRequest): void {
  const { shopId, deviceId } = callingComputer();
  // Fractions are cut off and the count is kept from 1 to 3: 2.9 gives 2, 7 gives 3 and 0 gives 1.
  const copies = Math.trunc(finiteNumber(request.pendingPrintCopies, 1));
  // An unpaid bill already has status COMPLETED and a completed_at, so these do not tell whether
  // it was paid. Cancellation and delivery go by workflow_status, which starts as
  // AWAITING_PAYMENT.
  insertRow('sales_invoices', {
    id: bill.id,
    invoice_number: bill.invoiceNumber,
    bill_key: optionalText(request.billKey),
    status: 'COMPLETED',
    workflow_status: 'AWAITING_PAYMENT',
    subtotal: bill.subtotal,
    discount_type: request.discount?.discountType ?? null,
    discount_value: request.discount?.discountValue ?? 0,
    discount_total: bill.discountAmount,
    taxable_amount: bill.taxableAmount,
    tax_amount: bill.taxAmount,
    round_off: 0,
    grand_total: bill.grandTotal,
    exchange_credit_id: optionalText(request.exchangeCreditId),
    exchange_credit_amount: bill.creditAmount,
    amount_payable: bill.settlement.balance,
    cash_return_amount: bill.cashReturn,
    cashier: request.cashier,
    customer_id: request.customerId ?? null,
    shop_id: shopId,
    device_id: deviceId,
    user_id: request.userId ?? null,
    print_status: 'PENDING',
    reprint_count: 0,
    pending_print_copies: clamp(copies, 1, MOST_PENDING_COPIES),
    created_at: bill.createdAt,
    submitted_at: bill.createdAt,
    completed_at: bill.createdAt,
    updated_at: bill.createdAt,
    version: 1,
  });
}

function recordCreation(bill: DraftBill, { userId = null, discount }: BillCreationRequest): void {
  const { id, invoiceNumber, grandTotal, discountAmount } = bill;
  const amounts = { grandTotal, exchangeCreditAmount: bill.creditAmount, amountPayable: bill.settlement.balance };
  // Both events carry version 1, since creating the bill and awaiting payment are a single insert.
  recordSalesEvent(id, 'SALE_CREATED', 1, userId, { invoiceNumber });
  recordSalesEvent(id, 'SALE_AWAITING_PAYMENT', 1, userId, amounts);
  auditBill(id, 'CREATE', actingHere(userId), { invoiceNumber, status: 'AWAITING_PAYMENT', ...amounts });
  // A discount that took nothing off, such as 0 percent, gets no audit entry of its own.
  if (discount && discountAmount !== 0) {
    const { discountType, discountValue } = discount;
    auditBill(id, 'DISCOUNT_APPLIED', actingHere(userId), { discountType, discountValue, discountAmount });
  }
}
