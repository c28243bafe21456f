import type { BillState, PaymentMode, PrintStatus } from './bill.ts';
import type { ExchangeCreditStatus, ExchangeStatus } from './exchange.ts';

/** "EXCHANGE" is a bill that spent a credit, "RETURN" an exchange that was refunded in cash. */
export type HistoryBillType = 'SALE' | 'EXCHANGE' | 'RETURN';

/** The id of a "RETURN" row is this and the id of its exchange. */
export const RETURN_ROW_PREFIX = 'return:';

export interface SalesHistoryFilter {
  search?: string;
  /** Today's local midnight when absent. */
  start?: number | null;
  /** Exclusive. One day after the start when absent. */
  end?: number | null;
  /** "EXCHANGE" lists the exchanges themselves instead of bills. */
  status?: 'ALL' | 'EXCHANGE' | BillState;
  paymentMode?: 'ALL' | PaymentMode;
  billType?: 'ALL' | HistoryBillType;
  cashier?: string;
  deviceId?: string;
  minAmount?: number | null;
  maxAmount?: number | null;
  discountedOnly?: boolean;
  gstRate?: number | null;
}

interface HistoryRowBase {
  id: string;
  /** The bill whose details the row opens. */
  detail_sale_id: string;
  invoice_number: string;
  subtotal: number;
  discount_total: number;
  tax_amount: number;
  grand_total: number;
  amount_payable: number | null;
  exchange_credit_amount: number;
  cashier: string | null;
  created_at: number;
  completed_at: number | null;
  sale_time: number;
  device_id: string | null;
  payment_number: string | null;
  line_count: number;
  item_quantity: number;
}

export interface BillHistoryRow extends HistoryRowBase {
  bill_type: HistoryBillType;
  workflow_status: BillState;
  delivered_at: number | null;
  cancelled_at: number | null;
  print_status: PrintStatus | null;
  payment_mode: PaymentMode | null;
  reference_number: string | null;
}

export interface ExchangeHistoryRow extends HistoryRowBase {
  bill_type: 'EXCHANGE RECEIPT';
  workflow_status: ExchangeStatus;
  /** The credit's status stands in the place of a payment mode. */
  payment_mode: ExchangeCreditStatus | null;
  credit_amount: number | null;
  available_amount: number | null;
  consumed_by_sale_id: string | null;
  consumed_by_invoice_number: string | null;
}

export type SalesHistoryRow = BillHistoryRow | ExchangeHistoryRow;

export interface SalesHistorySummary {
  invoice_count: number;
  total_sales: number;
  total_discount: number;
  total_tax: number;
  average_bill: number;
  cash_total: number;
  upi_total: number;
  card_total: number;
  /** Always 0: a split payment counts under cash and UPI by its parts. */
  split_total: number;
  exchange_total: number;
}

export interface SalesHistory {
  rows: SalesHistoryRow[];
  summary: SalesHistorySummary;
}

export const EMPTY_HISTORY_SUMMARY: Readonly<SalesHistorySummary> = {
  invoice_count: 0,
  total_sales: 0,
  total_discount: 0,
  total_tax: 0,
  average_bill: 0,
  cash_total: 0,
  upi_total: 0,
  card_total: 0,
  split_total: 0,
  exchange_total: 0,
};
