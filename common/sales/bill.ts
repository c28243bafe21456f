/** The stored records of a bill. They cross the bridge under their column names. */

export type BillState =
  'DRAFT' | 'HELD' | 'AWAITING_PAYMENT' | 'PAID' | 'READY_FOR_DELIVERY' | 'COMPLETED' | 'CANCELLED';

/** "PAID" and "READY_FOR_DELIVERY" occur only in older databases: today a payment completes its bill at once. */
export const PAID_BILL_STATES: readonly BillState[] = ['PAID', 'READY_FOR_DELIVERY', 'COMPLETED'];

export const PAYMENT_MODES = ['CASH', 'UPI', 'CARD', 'SPLIT'] as const;
export type PaymentMode = (typeof PAYMENT_MODES)[number];

/** `cashless` names the part that is no cash. A refund of it goes back the same way, and not out of the drawer. */
export const PAYMENT_MODE_TEXTS: Record<PaymentMode, { label: string; cashless: string }> = {
  CASH: { label: 'Cash', cashless: '' },
  UPI: { label: 'UPI', cashless: 'UPI' },
  CARD: { label: 'Card', cashless: 'card' },
  SPLIT: { label: 'Split', cashless: 'UPI' },
};

export type TaxMode = 'INCLUSIVE' | 'EXCLUSIVE';
export type DiscountType = 'PERCENTAGE' | 'FIXED_AMOUNT';
export type LineType = 'INVENTORY' | 'MANUAL';
export type PrintStatus = 'PENDING' | 'PRINTED' | 'FAILED';

/** The states from which a unit can be sold. A damaged one needs the cashier's override. */
export type SaleOrigin = 'AVAILABLE' | 'DAMAGED';

/** Stands for the product and the SKU of a line that is not in the catalogue. */
export const MANUAL_PRODUCT_ID = '__MANUAL__';

export interface BillRow {
  id: string;
  invoice_number: string;
  /** Always "COMPLETED". The state of the bill is `workflow_status`. */
  status: 'COMPLETED' | 'VOID';
  workflow_status: BillState;
  subtotal: number;
  discount_type: DiscountType | null;
  discount_value: number;
  discount_total: number;
  taxable_amount: number;
  tax_amount: number;
  round_off: number;
  grand_total: number;
  exchange_credit_id: string | null;
  exchange_credit_amount: number;
  /** Negative when the exchange credit exceeds the bill. */
  amount_payable: number | null;
  cash_return_amount: number;
  cashier: string;
  customer_id: string | null;
  shop_id: string | null;
  device_id: string | null;
  user_id: string | null;
  print_status: PrintStatus;
  reprint_count: number;
  pending_print_copies: number;
  created_at: number;
  submitted_at: number | null;
  /** The creation time. The exchange period counts from it. */
  completed_at: number;
  updated_at: number | null;
  paid_at: number | null;
  /** When the bill was paid and handed over. */
  delivered_at: number | null;
  cancelled_at: number | null;
  version: number;
  delivery_status: string;
  paid_bill_printed_at: number | null;
  delivery_slip_printed_at: number | null;
  /** The shift whose takings hold the payment, or "NONE". Null until paid, and on bills of earlier versions. */
  cash_session_id: string | null;
  revision_number: number;
  edited_at: number | null;
  edited_by: string | null;
  /** The key that the till gave the bill while it was open. */
  bill_key: string | null;
}

export interface BillLineRow {
  id: string;
  invoice_id: string;
  line_number: number;
  line_type: LineType;
  product_id: string;
  product_sku_id: string;
  manual_item_id: string | null;
  product_name: string;
  variant_label: string;
  barcode: string | null;
  quantity: number;
  unit_price: number;
  tax_rate: number;
  tax_mode: TaxMode;
  line_gross: number;
  line_discount: number;
  line_tax: number;
  line_total: number;
  is_returnable_at_sale: number;
  created_at: number | null;
}

export interface PaymentRow {
  id: string;
  payment_number: string;
  invoice_id: string;
  idempotency_key: string;
  payment_mode: PaymentMode;
  amount: number;
  status: 'PENDING' | 'PROCESSING' | 'COMPLETED' | 'FAILED' | 'CANCELLED';
  provider: string | null;
  provider_reference: string | null;
  reference_number: string | null;
  cash_amount: number;
  upi_amount: number;
  received_amount: number;
  /** The change given back. */
  balance_amount: number;
  cashier: string;
  shop_id: string | null;
  device_id: string | null;
  user_id: string | null;
  created_at: number;
  completed_at: number | null;
  version: number;
}
