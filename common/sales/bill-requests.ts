import type { BillState, PaymentMode, SaleOrigin, TaxMode } from './bill.ts';
import type { BillDiscount } from './bill-pricing.ts';
import type { TenderedAmounts } from './payment-allocation.ts';
import type { PrintResult } from './print-result.ts';

interface SubmissionRowBase {
  /** The screen's own line id. The core does not read it. */
  rowId?: string;
  productItemIds: string[];
  unitPrice: number;
  originalStockStatus: SaleOrigin;
  sellOverride: boolean;
}

/** Units of one SKU at one price. The quantity is the number of items, and the tax is the SKU's. */
export interface InventorySubmissionRow extends SubmissionRowBase {
  lineType: 'INVENTORY';
  productId: string;
  skuId: string;
  /** Those of the units that the till chose, where no barcode named one. A free one of this price will do as well. */
  chosenItemIds?: string[];
}

export interface ManualSubmissionRow extends SubmissionRowBase {
  lineType: 'MANUAL';
  productId: null;
  skuId: null;
  manualName: string;
  quantity: number;
  taxRate?: number;
  taxMode?: TaxMode;
}

export type SaleSubmissionRow = InventorySubmissionRow | ManualSubmissionRow;

export interface BillContents {
  items: SaleSubmissionRow[];
  cashier: string;
  discount?: BillDiscount | null;
  /** Cash to hand back to the customer once the bill is paid. */
  returnCashAmount?: number | null;
  exchangeCreditId?: string | null;
  exchangeReservationToken?: string | null;
  /** Books the bill once: a repeat is answered with the first result, and one that differs is refused. */
  billKey?: string | null;
  /** The grand total that the till shows, before any credit. A bill that comes to another is refused. */
  shownTotal?: number | null;
}

export interface BillCreationRequest extends BillContents {
  userId?: string | null;
  customerId?: string | null;
  /** Not stored. */
  customerName?: string | null;
  pendingPrintCopies?: number | null;
}

export interface BillStatusResult {
  saleId: string;
  invoiceNumber: string;
  status: BillState;
  /** The bill's own total after a creation, the amount payable after a cancellation. */
  grandTotal: number;
  amountPayable: number;
  exchangeCreditAmount: number;
  version: number;
}

export interface BillCreationResult extends BillStatusResult {
  duplicate: boolean;
}

export interface PaymentRequest extends TenderedAmounts {
  saleId: string;
  idempotencyKey: string;
  method: PaymentMode;
  amount: number;
  providerReference?: string | null;
  userId?: string | null;
}

export interface PaymentResult {
  saleId: string;
  invoiceNumber: string;
  status: BillState;
  paymentId: string;
  paymentNumber: string;
  amount: number;
  balanceAmount: number;
  completedAt: number;
  duplicate: boolean;
}

export interface DeliveryRequest {
  saleId: string;
  idempotencyKey: string;
  userId?: string | null;
}

export interface DeliveryResult {
  saleId: string;
  invoiceNumber: string;
  status: 'COMPLETED';
  completedAt: number;
  duplicate: boolean;
}

/** A bill that is created and paid in one go. */
export interface SaleCompletionRequest extends BillContents, TenderedAmounts {
  paymentMode: PaymentMode;
  referenceNumber?: string | null;
}

export interface SaleCompletionResult {
  invoiceId: string;
  invoiceNumber: string;
  paymentNumber: string;
  grandTotal: number;
  balanceAmount: number;
  completedAt: number;
  duplicate: boolean;
  printSucceeded: boolean;
  printMessage: string;
}

export interface LastBillReprintResult extends PrintResult {
  invoiceNumber: string | null;
}
