// The business part of a sale at a single counter: the bill and its payment commit together or not at all.
import type { SaleCompletionRequest, SaleCompletionResult } from '#common/sales/bill-requests';
import { queryAll, transaction } from '#core/database/connection';
import { cancelCompletedSale, cancelSale } from '../bills/bill-cancellation.ts';
import { createBill } from '../bills/bill-creation.ts';
import { recordPayment } from '../bills/bill-payment.ts';
import { itemIdsOf, validatePaymentMode, validateItems } from '../bills/submission-rows.ts';
import { thisComputer } from '../this-computer.ts';

export type PaidSale = Omit<SaleCompletionResult, 'printSucceeded' | 'printMessage'>;

export function sellAtCounter(request: SaleCompletionRequest): PaidSale {
  validateInput(request);
  return transaction(() => {
    releaseMatchingAbandonedAttempt(request);
    return createAndPay(request, 'single');
  });
}

/** The old bill is cancelled first, so the new one may hold the same units. */
export function replaceSale(originalSaleId: string, request: SaleCompletionRequest): PaidSale {
  validateInput(request);
  return transaction(() => {
    const original = cancelCompletedSale(originalSaleId, request.cashier, 'EDITED');
    return createAndPay(request, `edit:${original.saleId}`);
  });
}

function validateInput(request: SaleCompletionRequest | undefined): void {
  if (!Array.isArray(request?.items) || request.items.length === 0) {
    throw new Error('Add at least one item before payment.');
  }
  validatePaymentMode(request.paymentMode);
  validateItems(request.items);
}

/** An unpaid bill of this cashier and computer for exactly these units is an earlier try at the same sale. */
function releaseMatchingAbandonedAttempt(request: SaleCompletionRequest): void {
  const itemIds = [...new Set(itemIdsOf(request.items))];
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
      deviceId: thisComputer().deviceId,
    },
  );
  for (const attempt of attempts) {
    cancelSale(attempt.id, request.cashier);
  }
}

function createAndPay(request: SaleCompletionRequest, keyPrefix: string): PaidSale {
  const bill = createBill({
    items: request.items,
    cashier: request.cashier,
    userId: request.cashier,
    discount: request.discount,
    returnCashAmount: request.returnCashAmount,
    exchangeCreditId: request.exchangeCreditId,
    exchangeReservationToken: request.exchangeReservationToken,
  });
  const payment = recordPayment({
    saleId: bill.saleId,
    idempotencyKey: `${keyPrefix}:${bill.saleId}`,
    method: request.paymentMode,
    amount: bill.amountPayable,
    receivedAmount: request.receivedAmount,
    cashAmount: request.cashAmount,
    upiAmount: request.upiAmount,
    providerReference: request.referenceNumber,
    userId: request.cashier,
  });
  return {
    invoiceId: bill.saleId,
    invoiceNumber: payment.invoiceNumber,
    paymentNumber: payment.paymentNumber,
    grandTotal: bill.grandTotal,
    balanceAmount: payment.balanceAmount,
    completedAt: payment.completedAt,
  };
}
