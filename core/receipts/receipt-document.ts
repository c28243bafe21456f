/*
 * Gathers what goes onto a receipt into one shape, ReceiptDocument, whatever the paper is for.
 * Three builders produce it: one from a booked sale, one from an exchange, and one from fixed
 * sample figures. Shop details travel separately as ShopFields, which shopFieldsOf derives from
 * the profile and which the builders merge into the invoice part. The builders only assemble new
 * objects; they neither query nor store anything, and amounts pass through unformatted.
 */
import type { BillDesign } from '#common/receipts/bill-design';
import { amountDue } from '#common/sales/booked-bill';
import type { ExchangeReceiptData, ExchangeRow } from '#common/sales/exchange';
import type { SaleDetails } from '#common/sales/sale-details';
import type { ShopProfile } from '#common/shop-profile';

/**
 * Each field may be absent, undefined or null, so code that reads one has to normalise it first.
 */
type Loose<Field extends string, Value> = Partial<Record<Field, Value | null>>;

/** Amounts can arrive as numeric texts. */
export type Amount = number | string | null | undefined;

export type ShopFields = Loose<
  'shop_name' | 'shop_logo_path' | 'shop_address' | 'shop_phone' | 'shop_email' | 'shop_website' | 'shop_gst',
  string
>;

type InvoiceFields = ShopFields &
  Loose<'copy_label' | 'invoice_number' | 'barcode_value' | 'exchange_credit_number', string> &
  Loose<'completed_at', number> &
  Loose<'subtotal' | 'discount_total' | 'tax_amount' | 'round_off' | 'grand_total', Amount> &
  Loose<'exchange_credit_amount' | 'cash_return_amount', Amount>;

/**
 * Sale items and exchange lines are both handed over unmapped, so both source types have to keep
 * fitting this shape.
 */
export type ReceiptItem = Loose<'product_name' | 'tax_mode', string> &
  Loose<'unit_price' | 'quantity' | 'line_total' | 'line_tax' | 'tax_rate', Amount>;

/**
 * The cash and UPI amounts are the two parts of a SPLIT payment; the received amount is what a
 * plain CASH payment prints.
 */
export type ReceiptPayment = Loose<'payment_mode' | 'reference_number', string> &
  Loose<'received_amount' | 'cash_amount' | 'upi_amount' | 'balance_amount', Amount>;

/** One bill, exchange or sample, together with the design that it prints with. */
export interface ReceiptDocument {
  invoice: InvoiceFields;
  items: ReceiptItem[];
  payment?: ReceiptPayment | null;
  template: BillDesign;
  /** Says what the paper is, where it could pass for a valid bill or a credit note. */
  notice?: string;
  /** Only on a bill that awaits its payment. */
  amountDue?: number;
  /**
   * Set by the sample alone; bills and exchanges leave it undefined.
   */
  test?: boolean;
}

/**
 * Without a profile the result is an empty object, so spreading it into an invoice adds no shop
 * fields.
 */
export function shopFieldsOf(shop: ShopProfile | null): ShopFields {
  if (!shop) return {};
  // Empty parts are dropped before joining, so 'A', null and 'B' become 'A, B' without a doubled
  // comma.
  const address = [shop.addressLine1, shop.addressLine2, shop.city, shop.state, shop.postalCode];
  return {
    shop_name: shop.shopName,
    shop_logo_path: shop.logoPath,
    shop_address: address.filter(Boolean).join(', '),
    shop_phone: shop.phone,
    shop_email: shop.email,
    shop_website: shop.website,
    shop_gst: shop.gstin,
  };
}

/**
 * Later spreads win: addedFields override fields of the same name on the sale, and the number of
 * the applied credit overrides both, even with undefined when no credit was applied. The notice
 * and the amount due exclude each other, because both depend on the one workflow status.
 */
export function billDocument(details: SaleDetails, template: BillDesign, addedFields: InvoiceFields): ReceiptDocument {
  const { sale, items, payment, appliedExchangeCredit } = details;
  return {
    invoice: { ...sale, ...addedFields, exchange_credit_number: appliedExchangeCredit?.credit_number },
    items,
    payment,
    template,
    notice: sale.workflow_status === 'CANCELLED' ? 'CANCELLED' : undefined,
    amountDue: sale.workflow_status === 'AWAITING_PAYMENT' ? amountDue(sale) : undefined,
  };
}

/**
 * The credit total serves as both subtotal and grand total, as no discount or tax is passed on
 * between them. There is no payment part, and the exchange number doubles as the barcode value.
 */
export function exchangeDocument(data: ExchangeReceiptData, template: BillDesign, shop: ShopFields): ReceiptDocument {
  const { exchange_number, total_credit_amount, created_at } = data.exchange;
  return {
    invoice: {
      ...shop,
      invoice_number: exchange_number,
      barcode_value: exchange_number,
      completed_at: created_at,
      subtotal: total_credit_amount,
      grand_total: total_credit_amount,
    },
    items: data.lines,
    template,
    notice: exchangeNotice(data.exchange),
  };
}

/**
 * The settlement type is tested first, so a cash refund keeps its notice even when its status is
 * CONSUMED.
 */
function exchangeNotice({ settlement_type, status }: ExchangeRow): string {
  if (settlement_type === 'CASH_REFUND') return 'CASH REFUND';
  return status === 'CONSUMED' ? 'CREDIT USED' : 'STORE CREDIT';
}

/** The receipt of the preview and of test prints. Its figures show every row; they do not add up. */
export function sampleDocument(template: BillDesign, shop: ShopFields = {}): ReceiptDocument {
  // The line and the payment do agree: 2 × 269 = 538, and 600 received leaves a balance of 62. The
  // time carries its own offset, so it parses to the same instant on every machine.
  return {
    invoice: {
      ...shop,
      invoice_number: '000000000123',
      completed_at: Date.parse('2026-08-08T10:30:00+05:30'),
      subtotal: 538,
      discount_total: 25,
      tax_amount: 25.62,
      round_off: 0,
      grand_total: 538,
    },
    items: [
      { product_name: 'Premium Round Neck Cotton T-Shirt', unit_price: 269, quantity: 2, line_total: 538, tax_rate: 5 },
    ],
    payment: { payment_mode: 'CASH', received_amount: 600, balance_amount: 62 },
    template,
    test: true,
  };
}
