export type FeedbackCode =
  | 'DUPLICATE_INVOICE'
  | 'VERSION_CONFLICT'
  | 'DATABASE_BUSY'
  | 'DISK_FULL'
  | 'DATABASE_READ_ONLY'
  | 'MISSING_REFERENCE'
  | 'DATABASE_UNAVAILABLE'
  | 'CONNECTION_ERROR'
  | 'VALIDATION'
  | 'NOT_FOUND'
  | 'NOT_EDITABLE'
  | 'PURCHASE_ERROR'
  | 'NAVIGATION';

export type FeedbackField = 'supplierId' | 'supplierInvoiceNumber' | 'purchaseDate';

export interface PurchaseFeedback {
  kind: 'error' | 'success';
  code?: FeedbackCode;
  title: string;
  message: string;
  /** The failure's own text. */
  details?: string;
  field?: FeedbackField;
  items?: string[];
}

export const SUPPLIER_MISSING = /supplier is required/i;
export const DATE_MISSING = /purchase date is required/i;

export function validationFeedback(errors: readonly string[], title: string): PurchaseFeedback {
  return {
    kind: 'error',
    code: 'VALIDATION',
    title,
    field: firstMissingField(errors.join('\n')),
    message: 'Correct the following purchase details, then try again. Your entries have been kept.',
    items: [...new Set(errors)],
  };
}

function firstMissingField(errors: string): FeedbackField | undefined {
  if (SUPPLIER_MISSING.test(errors)) {
    return 'supplierId';
  }
  return DATE_MISSING.test(errors) ? 'purchaseDate' : undefined;
}
