import { trimmedText } from '#common/plain-values';
import type {
  BillCreationRequest,
  BillCreationResult,
  BillStatusResult,
  DeliveryRequest,
  DeliveryResult,
  PaymentRequest,
  PaymentResult,
} from '#common/sales/bill-requests';
import type { SaleDetails, SalesQueueEntry } from '#common/sales/sale-details';
import { singleInstance } from '#core/platform/single-instance';
import { saleRow } from '#core/sale-records/bill-records';
import { saleDetailsOf } from '#core/sale-records/sale-details';
import { cancelCompletedSale, type CancellationReason, cancelSale } from './bills/bill-cancellation.ts';
import { createBill } from './bills/bill-creation.ts';
import { completeDelivery } from './bills/bill-delivery.ts';
import { findBillByKey } from './bills/bill-key.ts';
import { recordPayment } from './bills/bill-payment.ts';
import { billQueue } from './bills/bill-queues.ts';
import { findScannedBill } from './bills/scanned-bill.ts';
import { salesHistory } from './history/sales-history.ts';

/**
 * The life of a bill: created awaiting payment, then completed by its payment, or cancelled. Every change is one
 * transaction, and wherever a bill's id is expected its number serves as well.
 */
export class SalesWorkflowService {
  static getInstance(): SalesWorkflowService {
    return singleInstance(SalesWorkflowService);
  }

  createBill(request: BillCreationRequest): BillCreationResult {
    return createBill(request);
  }

  recordPayment(request: PaymentRequest): PaymentResult {
    return recordPayment(request);
  }

  completeDelivery(request: DeliveryRequest): DeliveryResult {
    return completeDelivery(request);
  }

  cancelSale(saleId: string, userId: string | null = null): BillStatusResult {
    return cancelSale(saleId, userId);
  }

  cancelCompletedSale(
    saleId: string,
    userId: string | null = null,
    reason: CancellationReason = 'CANCELLED',
  ): BillStatusResult {
    return cancelCompletedSale(saleId, userId, reason);
  }

  getSale(saleId: string): SaleDetails {
    return saleDetailsOf(saleRow(saleId));
  }

  findBillByKey(billKey: string): SaleDetails | null {
    return findBillByKey(billKey);
  }

  lookupSaleByReceipt(value: string): SaleDetails {
    if (!trimmedText(value)) {
      throw new Error('Scan or enter the bill barcode.');
    }
    const bill = findScannedBill(value);
    if (!bill) {
      throw new Error('Bill not found. Scan the receipt barcode or enter the bill number.');
    }
    return saleDetailsOf(bill);
  }

  paymentQueue(search = ''): SalesQueueEntry[] {
    return billQueue(['AWAITING_PAYMENT'], 'submitted_at', search);
  }

  deliveryQueue(search = ''): SalesQueueEntry[] {
    return billQueue(['PAID', 'READY_FOR_DELIVERY'], 'paid_at', search);
  }

  readonly salesHistory = salesHistory;
}
