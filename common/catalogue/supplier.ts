import type { NewRecord, RecordEnvelope } from '#common/record-envelope';

interface SupplierDetails {
  supplierName: string;
  contactPerson: string | null;
  phone: string | null;
  whatsappNumber: string | null;
  email: string | null;
  gstin: string | null;
  pan: string | null;
  addressLine1: string | null;
  addressLine2: string | null;
  city: string | null;
  district: string | null;
  state: string | null;
  postalCode: string | null;
  country: string;
  creditDays: number;
  paymentTerms: string | null;
  notes: string | null;
  isActive: boolean;
}

export interface Supplier extends RecordEnvelope, SupplierDetails {
  supplierCode: string;
  openingBalance: number;
  /** What the shop owes the supplier; negative when the supplier owes the shop. */
  currentBalance: number;
}

/** Only the fields that are present are changed. */
export type SupplierChanges = Partial<SupplierDetails>;

export interface SupplierInput extends SupplierChanges, NewRecord {
  supplierName: string;
  /** Fixed at creation; an update ignores it. */
  openingBalance?: number;
}

export interface SupplierSearchInput {
  query?: string;
  includeInactive?: boolean;
  limit?: number;
}

export interface SupplierUsage {
  supplierId: string;
  usageCount: number;
  canDelete: boolean;
}

export const SUPPLIER_PAYMENT_MODES = ['CASH', 'UPI', 'BANK_TRANSFER', 'CHEQUE', 'OTHER'] as const;

export type SupplierPaymentMode = (typeof SUPPLIER_PAYMENT_MODES)[number];

export interface SupplierPaymentInput extends NewRecord {
  supplierId: string;
  /** The balance that the payer was shown. Once it has changed, the payment is refused. */
  shownBalance?: number;
  amount: number;
  /** One of `SUPPLIER_PAYMENT_MODES`, in any letter case. */
  paymentMode: string;
  /** Epoch milliseconds. */
  paymentDate: number;
  referenceNumber?: string | null;
  attachmentName?: string | null;
  attachmentPath?: string | null;
  notes?: string | null;
}

export interface SupplierPayment {
  id: string;
  paymentNumber: string;
  supplierId: string;
  amount: number;
  paymentMode: SupplierPaymentMode;
  paymentDate: number;
  referenceNumber: string | null;
  attachmentName: string | null;
  attachmentPath: string | null;
  notes: string | null;
  balanceAfter: number;
  createdAt: number;
  createdBy: string | null;
  syncStatus: RecordEnvelope['syncStatus'];
}

export interface SupplierPaymentResult {
  payment: SupplierPayment;
  currentBalance: number;
}

/** A receipt or statement copied into this computer's attachments folder. */
export interface PaymentReferenceFile {
  fileName: string;
  filePath: string;
}
