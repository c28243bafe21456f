import type { BillRow } from './bill.ts';

export type ExchangeStatus = 'DRAFT' | 'CONFIRMED' | 'CREDIT_ISSUED' | 'CONSUMED' | 'CANCELLED';
export type ExchangeCreditStatus = 'ISSUED' | 'RESERVED' | 'CONSUMED' | 'CANCELLED';
export type SettlementType = 'STORE_CREDIT' | 'CASH_REFUND';

export interface ExchangeRow {
  id: string;
  exchange_number: string;
  shop_id: string | null;
  original_sale_id: string;
  original_invoice_number: string;
  status: ExchangeStatus;
  settlement_type: SettlementType;
  total_credit_amount: number;
  created_by_user_id: string | null;
  created_by_device_id: string | null;
  created_at: number;
  /** The confirmation time, until a bill spends the credit. */
  completed_at: number | null;
  version: number;
}

export interface ExchangeCreditRow {
  id: string;
  credit_number: string;
  exchange_id: string;
  shop_id: string | null;
  original_sale_id: string;
  amount: number;
  available_amount: number;
  status: ExchangeCreditStatus;
  reservation_token: string | null;
  reserved_by_sale_id: string | null;
  consumed_by_sale_id: string | null;
  issued_at: number;
  reserved_at: number | null;
  consumed_at: number | null;
  cancelled_at: number | null;
  version: number;
}

export interface ExchangeReceiptLine {
  product_name: string;
  quantity: number;
  unit_price: number;
  line_total: number;
}

/** Everything that an exchange receipt prints, so that it can be printed on a computer that does not hold it. */
export interface ExchangeReceiptData {
  exchange: ExchangeRow;
  lines: ExchangeReceiptLine[];
}

export interface ExchangeableLine {
  saleItemId: string;
  productId: string;
  skuId: string;
  productName: string;
  variantLabel: string;
  barcode: string | null;
  soldQuantity: number;
  previouslyExchangedQuantity: number;
  remainingQuantity: number;
  eligible: boolean;
  reason: string | null;
  unitValue: number;
  /** The value of what has not been returned yet. */
  exchangeValue: number;
  /** The units that have not been returned yet. */
  productItemIds: string[];
}

/** What on a bill the barcode of a sold item stands for. */
export interface ScannedGoods {
  saleItemId: string;
  /** Null when several units carry the barcode. */
  productItemId: string | null;
}

export interface ExchangeEligibility {
  sale: BillRow;
  exchangePeriodDays: number;
  items: ExchangeableLine[];
  /** Null when the bill was found by its number. */
  scanned: ScannedGoods | null;
}

/** One of several bills that hold a scanned barcode. */
export interface ExchangeSaleCandidate {
  saleId: string;
  invoiceNumber: string;
  completedAt: number;
  lineValue: number;
  scanned: ScannedGoods;
  eligible: boolean;
  reason: string | null;
}

/** A barcode that many units share may be on thousands of bills. Only its latest ones are offered. */
export const MOST_EXCHANGE_CANDIDATES = 30;

export type ExchangeSaleLookup = ExchangeEligibility | ExchangeSaleCandidate[];

export interface ExchangeSelection {
  originalSaleItemId: string;
  quantity: number;
  productItemIds?: string[];
}

export interface ExchangeConfirmationRequest {
  /** A bill id or a bill number. */
  originalSaleId: string;
  idempotencyKey: string;
  items: ExchangeSelection[];
  settlementType?: SettlementType;
  userId?: string | null;
}

export interface ExchangeResult {
  exchangeId: string;
  exchangeNumber: string;
  creditId: string;
  creditNumber: string;
  originalSaleId: string;
  amount: number;
  settlementType: SettlementType;
  status: 'REFUNDED' | 'CREDIT_ISSUED';
  duplicate: boolean;
}

/** For so long an open bill keeps its credit from other bills. After that it may have been lost with its screen. */
export const CREDIT_HOLD_MINUTES = 30;

export const CREDIT_NOT_RESERVED = 'Exchange credit is not reserved for this bill.';

export interface CreditReservationRequest {
  /** A credit number, a scan of its barcode, or the credit's id. */
  creditNumber: string;
  /** The id of the open bill on the screen. */
  reservationToken: string;
  userId?: string | null;
}

export interface ExchangeCreditDetails {
  id: string;
  creditNumber: string;
  exchangeId: string;
  originalSaleId: string;
  amount: number;
  availableAmount: number;
  status: ExchangeCreditStatus;
  reservedBySaleId: string | null;
  consumedBySaleId: string | null;
  consumedInvoiceNumber: string | null;
}
