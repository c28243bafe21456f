import type { SupplierPaymentMode } from '#common/catalogue/supplier';

export const PAYMENT_MODE_LABELS: Record<SupplierPaymentMode, string> = {
  CASH: 'Cash',
  UPI: 'UPI',
  BANK_TRANSFER: 'Bank Transfer',
  CHEQUE: 'Cheque',
  OTHER: 'Other',
};
