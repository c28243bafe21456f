import type { BillLineRow, BillRow, BillState, PaymentRow } from './bill.ts';
import type { ExchangeCreditRow, ExchangeCreditStatus, ExchangeStatus } from './exchange.ts';

export interface SaleDetailsLine extends BillLineRow {
  /** The units' barcodes, joined with " · ". */
  barcodes: string;
  /** The units' ids in the same order, joined with "|". */
  product_item_ids: string;
  /** The state that the units were sold from. */
  original_stock_status: string;
  /** As the catalogue names the SKU today; `variant_label` keeps what the bill said. */
  model_name: string | null;
  color_name: string | null;
  size_name: string | null;
  exchanged_quantity: number;
  exchanged_value: number;
}

/** An exchange that took goods back from the bill. */
export interface SaleExchange {
  id: string;
  exchange_number: string;
  status: ExchangeStatus;
  total_credit_amount: number;
  created_at: number;
  completed_at: number | null;
  credit_number: string | null;
  credit_status: ExchangeCreditStatus | null;
  credit_amount: number | null;
  available_amount: number | null;
  consumed_by_sale_id: string | null;
  consumed_by_invoice_number: string | null;
  returned_item_count: number;
  returned_quantity: number;
}

export interface AppliedExchangeCredit extends ExchangeCreditRow {
  exchange_number: string;
  original_invoice_number: string;
}

export interface SaleDetails {
  sale: BillRow;
  items: SaleDetailsLine[];
  payment: PaymentRow | null;
  exchanges: SaleExchange[];
  appliedExchangeCredit: AppliedExchangeCredit | null;
}

export interface SalesQueueEntry {
  id: string;
  invoiceNumber: string;
  status: BillState;
  customerName: string | null;
  /** Lines, not units. */
  itemCount: number;
  /** The amount payable. */
  grandTotal: number;
  createdAt: number;
  submittedAt: number | null;
  paidAt: number | null;
  deviceId: string | null;
}
