import type { NewRecord } from '../record-envelope.ts';
import type { PurchaseAmounts, PurchaseTotals } from './purchase-totals.ts';

/** "POSTED" is allowed by the database, but no operation leads to it. */
export type PurchaseStatus = 'DRAFT' | 'VERIFIED' | 'POSTED' | 'CANCELLED';

/** The two ways in which a draft can end. */
export type FinalPurchaseStatus = 'VERIFIED' | 'CANCELLED';

export type PurchasePaymentStatus = 'UNPAID' | 'PARTIALLY_PAID' | 'PAID';

export type ChargePaymentMode = 'CASH' | 'UPI' | 'CARD' | 'BANK_TRANSFER' | 'CREDIT' | 'OTHER';

export type ChargeDiscountMode = 'AMOUNT' | 'PERCENT';

export interface PurchaseLine {
  id: string;
  productId: string;
  productCode: string;
  productName: string;
  productSkuId: string;
  skuCode: string;
  skuLabel: string;
  modelName: string | null;
  colorId: string | null;
  sizeId: string | null;
  colorName: string | null;
  sizeName: string | null;
  quantity: number;
  purchasePrice: number;
  marginPercent: number;
  sellingPrice: number;
  mrp: number;
  lineTotal: number;
  displayOrder: number;
  supplierLineNumber: number | null;
  supplierDescription: string | null;
  aiConfidence: number | null;
  /** Whether the units of this line share their SKU's barcode. */
  sharedBarcode: boolean;
}

/** A charge or discount as it was entered. The totals use the purchase's header amounts, not these rows. */
export interface PurchaseCharge {
  id: string;
  expenseTypeMasterId: string | null;
  expenseTypeName: string;
  paymentMode: ChargePaymentMode | null;
  discountMode: ChargeDiscountMode | null;
  /** An amount, or a percentage for a "PERCENT" discount. */
  value: number;
  attachmentName: string;
}

/** Units in stock of something that a purchase buys at another selling price. */
export interface OtherStockPrice {
  productId: string;
  /** The product's name and the variant's. */
  name: string;
  quantity: number;
  sellingPrice: number;
  newSellingPrice: number;
}

export interface Purchase extends PurchaseAmounts, PurchaseTotals {
  id: string;
  purchaseNumber: string;
  /** Empty while a draft has no supplier. */
  supplierId: string;
  supplierName: string;
  supplierInvoiceNumber: string;
  purchaseDate: string;
  dueDate: string;
  paymentStatus: PurchasePaymentStatus;
  status: PurchaseStatus;
  notes: string;
  items: PurchaseLine[];
  expenses: PurchaseCharge[];
  /** Only of a draft that is read by its id. */
  otherStockPrices?: OtherStockPrice[];
  createdAt: number;
  updatedAt: number;
  version: number;
}

/** The SKU is found by `productSkuId`, else by `skuCode`; its current codes and names are stored. */
export interface PurchaseLineInput extends Partial<PurchaseLine> {
  productName: string;
  quantity: number;
  purchasePrice: number;
}

export interface PurchaseChargeInput extends Partial<PurchaseCharge> {
  expenseTypeName: string;
  value: number;
}

export interface PurchaseSaveInput extends Partial<PurchaseAmounts>, NewRecord {
  /** Present, with `expectedVersion`, to rewrite a draft. */
  id?: string;
  expectedVersion?: number;
  supplierId?: string | null;
  supplierName?: string;
  supplierInvoiceNumber?: string | null;
  purchaseDate: string;
  dueDate?: string | null;
  paymentStatus?: PurchasePaymentStatus;
  status?: PurchaseStatus;
  notes?: string | null;
  items: PurchaseLineInput[];
  expenses?: PurchaseChargeInput[];
}

export interface PurchaseSearchInput {
  query?: string;
  supplierId?: string;
  status?: PurchaseStatus;
  limit?: number;
  /** How many of the newest to leave out. */
  offset?: number;
}
