import type { DiscountType, LineType, PaymentMode, SaleOrigin, TaxMode } from '#common/sales/bill';

export const MAX_OPEN_BILLS = 10;
export const WALK_IN_CUSTOMER = 'Walk-in Customer';
export const MANUAL_VARIANT = 'Non-inventory';

export interface CartLine {
  id: string;
  lineType: LineType;
  productId: string | null;
  skuId: string | null;
  /** In the order in which they were taken. Empty for a manual line. */
  productItemIds: string[];
  /** Those that the till chose itself, where no barcode named the unit. They give way to free ones. */
  chosenItemIds?: string[];
  barcode: string;
  sku: string | null;
  productName: string;
  variant: string;
  quantity: number;
  rate: number;
  taxRate: number;
  taxMode: TaxMode;
  /** With its GST, before the bill's discount. */
  lineTotal: number;
  isReturnable: boolean;
  originalStockStatus: SaleOrigin;
  /** The customer accepted a damaged item. */
  sellOverride: boolean;
  addedAt: string;
}

/** A manual item as it stands in its row, before it joins the bill. */
export interface ManualDraft {
  name: string;
  quantity: string;
  price: string;
}

export const NO_MANUAL_ITEM: ManualDraft = { name: '', quantity: '1', price: '' };

/** What was scanned for a bill, or wanted of one of its lines, and is not on it. */
export interface MissedScan {
  id: string;
  /** The code as it was scanned, or the name of the line. */
  text: string;
  /** So many are missing. */
  quantity: number;
  /** The line that could not have them. */
  lineId: string | null;
  /** The SKUs that the code is known to mean. */
  offered: string[];
  /** It was scanned while this bill, or the one before, was on its way out, and may well be the next customer's. */
  duringPaymentOf: 'THIS_BILL' | 'BILL_BEFORE' | null;
}

/** One open bill: a tab of the workspace. The desktop core knows nothing of it until it is submitted or paid. */
export interface BillSession {
  /** Also the token under which an exchange credit is reserved for the bill. */
  id: string;
  /** Under it the desktop core books the bill once. An unused tab has none, however old its saved copy is. */
  billKey: string | null;
  temporaryBillNumber: string;
  customerName: string;
  scanInput: string;
  scanQuantity: number;
  manualDraft: ManualDraft;
  missedScans: MissedScan[];
  /** A line or a missed scan. */
  selectedRowId: string | null;
  items: CartLine[];
  held: boolean;
  discountType: DiscountType | null;
  discountValue: number;
  returnCashAmount: number;
  exchangeCreditId: string | null;
  exchangeCreditNumber: string | null;
  exchangeCreditAmount: number;
  /** The completed sale that this bill replaces when it is paid. */
  editSourceSaleId: string | null;
  editSourceInvoiceNumber: string | null;
  /** That sale's lines as they were sold. */
  editSourceItems: CartLine[];
  /** Null also for an edit that an earlier version began. */
  editSourcePayment: EditedPayment | null;
  createdAt: string;
  updatedAt: string;
}

/** What the customer has paid for the bill that is edited. */
export interface EditedPayment {
  /** As it is shown: "Cash ₹300.00". */
  breakdown: string;
  amount: number;
  mode: PaymentMode;
}

export interface EditSource {
  saleId: string;
  invoiceNumber: string;
  items: CartLine[];
  payment: EditedPayment | null;
  discountType: DiscountType | null;
  discountValue: number;
  returnCashAmount: number;
}

export function newId(): string {
  // Random UUIDs exist only in a secure context.
  return crypto.randomUUID?.() ?? `${Date.now()}-${Math.random().toString(16).slice(2)}`;
}

export function timestamp(): string {
  return new Date().toISOString();
}

export function emptyBill(billNumber: number): BillSession {
  return {
    id: newId(),
    billKey: null,
    temporaryBillNumber: `New Bill ${billNumber}`,
    customerName: WALK_IN_CUSTOMER,
    scanInput: '',
    scanQuantity: 1,
    manualDraft: NO_MANUAL_ITEM,
    missedScans: [],
    selectedRowId: null,
    items: [],
    held: false,
    discountType: null,
    discountValue: 0,
    returnCashAmount: 0,
    exchangeCreditId: null,
    exchangeCreditNumber: null,
    exchangeCreditAmount: 0,
    editSourceSaleId: null,
    editSourceInvoiceNumber: null,
    editSourceItems: [],
    editSourcePayment: null,
    createdAt: timestamp(),
    updatedAt: timestamp(),
  };
}

export function editBillOf(bill: BillSession, source: EditSource): BillSession {
  const { id, customerName, manualDraft, missedScans, createdAt } = bill;
  return {
    ...emptyBill(0),
    id,
    billKey: newId(),
    customerName,
    manualDraft,
    missedScans,
    createdAt,
    temporaryBillNumber: `Edit ${source.invoiceNumber}`,
    items: source.items,
    selectedRowId: source.items[0]?.id ?? null,
    discountType: source.discountType,
    discountValue: source.discountValue,
    returnCashAmount: source.returnCashAmount,
    editSourceSaleId: source.saleId,
    editSourceInvoiceNumber: source.invoiceNumber,
    editSourceItems: source.items,
    editSourcePayment: source.payment,
  };
}

/** An emptied tab is free for the next customer, whatever became of its bill. An edit stays the edit of that sale. */
export function freedWhenEmpty(bill: BillSession): BillSession {
  return bill.items.length > 0 || bill.editSourceSaleId !== null
    ? bill
    : { ...bill, billKey: null, discountType: null, discountValue: 0, returnCashAmount: 0 };
}

export function itemIdsOf(bill: BillSession): string[] {
  return bill.items.flatMap((line) => line.productItemIds);
}

/** Even without lines, an edit would replace a sale and a credit stays reserved. */
export function isUnfinished(bill: BillSession): boolean {
  return bill.items.length > 0 || bill.editSourceSaleId !== null || bill.exchangeCreditId !== null;
}

/** Free for the next customer, whose goods may have been scanned too early. */
export function isUnused(bill: BillSession): boolean {
  const isMissingAny = bill.missedScans.some(({ duringPaymentOf }) => duringPaymentOf !== 'BILL_BEFORE');
  return !isUnfinished(bill) && !isMissingAny && bill.scanInput === '' && bill.manualDraft.name === '';
}
