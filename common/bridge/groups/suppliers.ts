/*
 * Maintains suppliers, their balances and the payments made to them. Updating and deleting need
 * the expected version. A payment's reference file is chosen in a call of its own, before the
 * payment is created with its name and path.
 */
import type {
  PaymentReferenceFile,
  Supplier,
  SupplierChanges,
  SupplierInput,
  SupplierPayment,
  SupplierPaymentInput,
  SupplierPaymentResult,
  SupplierSearchInput,
  SupplierUsage,
} from '#common/catalogue/supplier';

export interface SuppliersApi {
  search(input?: SupplierSearchInput): Supplier[];
  getById(id: string): Supplier | null;
  create(input: SupplierInput): Supplier;
  update(id: string, input: SupplierChanges, expectedVersion: number): Supplier;
  getUsage(id: string): SupplierUsage;
  delete(id: string, expectedVersion: number): Supplier;
  getCurrentBalance(id: string): number;
  listPayments(id: string): SupplierPayment[];
  /**
   * Answers the new balance beside the payment, so `getCurrentBalance` need not be called
   * afterwards.
   */
  createPayment(input: SupplierPaymentInput): SupplierPaymentResult;
  /** Null when the user cancels the dialog. */
  choosePaymentReference(): PaymentReferenceFile | null;
  openPaymentReference(filePath: string): void;
}
