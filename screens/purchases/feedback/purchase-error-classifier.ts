import { Injectable } from '@angular/core';
import { DATE_MISSING, type PurchaseFeedback, SUPPLIER_MISSING } from './purchase-feedback';

const DETAILS_LIMIT = 4000;
const GENERAL_MESSAGE =
  'The operation could not be completed. Your current purchase details have been kept. Check the details below before retrying.';

interface FailureContext {
  title: string;
  /** The message for a failure that no rule knows. */
  fallback?: string;
  invoiceNumber?: string;
  supplierName?: string;
}

interface Rule extends Pick<PurchaseFeedback, 'code' | 'field'> {
  patterns: RegExp[];
  /** Without one, the rule is tried on the failure's first sentence, which then is the message. */
  message?: string | ((context: FailureContext) => string);
}

/** The first rule that applies wins. */
const RULES: Rule[] = [
  {
    code: 'DUPLICATE_INVOICE',
    field: 'supplierInvoiceNumber',
    patterns: [
      /supplier invoice.*(already exists|duplicate)|duplicate (supplier )?invoice|invoice number.*already exists/i,
      /unique constraint failed:.*purchases\.supplier_invoice_number/i,
    ],
    message: duplicateInvoiceMessage,
  },
  {
    code: 'VERSION_CONFLICT',
    patterns: [/version conflict|changed elsewhere|stale version|concurrent.*update/i],
    message:
      'This purchase was changed in another window or device. Your own entries have been kept. Check the purchase as it is now, then try again.',
  },
  {
    code: 'DATABASE_BUSY',
    patterns: [/database is (locked|busy)|SQLITE_(BUSY|LOCKED)/i],
    message: 'The local database is busy. Wait a moment, then try again. Your current purchase details have been kept.',
  },
  {
    code: 'DISK_FULL',
    patterns: [/SQLITE_FULL|disk is full|no space left/i],
    message:
      'The device has run out of storage. Free some disk space before trying again. Keep this purchase screen open to retain your entries.',
  },
  {
    code: 'DATABASE_READ_ONLY',
    patterns: [/read-?only database|SQLITE_READONLY|permission denied|EACCES/i],
    message:
      'The purchase database cannot be written to. Check the database folder permissions and device storage, then try again.',
  },
  {
    code: 'MISSING_REFERENCE',
    patterns: [/FOREIGN KEY constraint failed/i],
    message:
      'A supplier, product, variant, or charge reference could not be found in the local database. Check those selections before trying again. Your entries have been kept.',
  },
  {
    code: 'DATABASE_UNAVAILABLE',
    patterns: [
      /desktop API is unavailable|ormidaDesktop|No handler registered/i,
      /cannot open.*database|unable to open database|SQLITE_CANTOPEN/i,
    ],
    message:
      'The purchase data service is unavailable. Check that the desktop app and its database are available. Your current entries have not been cleared.',
  },
  // These sentences name a product, and a "Network Cable" must not pass for a connection failure.
  {
    code: 'VALIDATION',
    patterns: [
      /no longer available|select it again|cannot be negative|no quantity yet|quantity (greater|must)/i,
      /(purchase|selling) price is required|allocate all quantity|configure variants|no active SKU|add at least one/i,
    ],
  },
  {
    code: 'CONNECTION_ERROR',
    patterns: [/network|failed to fetch|ECONNREFUSED|ENOTFOUND|timed?\s*out/i],
    message:
      'The purchase service could not be reached. Check the connection and the saved purchase status before trying the operation again.',
  },
  {
    code: 'VALIDATION',
    field: 'supplierId',
    patterns: [SUPPLIER_MISSING],
    message: 'Select a supplier before continuing.',
  },
  {
    code: 'VALIDATION',
    field: 'purchaseDate',
    patterns: [DATE_MISSING],
    message: 'Enter the purchase date before continuing.',
  },
  { code: 'NOT_FOUND', patterns: [/purchase was deleted elsewhere/i] },
  {
    code: 'NOT_FOUND',
    patterns: [/purchase (was )?not found|purchase id is (missing|required)/i],
    message: 'This purchase could not be found. Go back to Purchases and select an existing purchase.',
  },
  {
    code: 'NOT_EDITABLE',
    patterns: [/only draft purchases can/i],
    message: 'This purchase is no longer an editable draft. Check its latest saved status before continuing.',
  },
  // A counter's sentences about its Main / Host say what to do.
  { code: 'CONNECTION_ERROR', patterns: [/Main \/ Host/] },
];

/** Turns any failure into a sentence that says what to do, and keeps the failure's own text as the details. */
@Injectable({ providedIn: 'root' })
export class PurchaseErrorClassifier {
  classify(failure: unknown, context: FailureContext): PurchaseFeedback {
    const text = failureText(failure);
    const short = shortMessage(text);
    const rule = RULES.find(({ patterns, message }) =>
      patterns.some((pattern) => pattern.test(message ? text : short)),
    );
    const message = rule ? (rule.message ?? short) : (context.fallback ?? GENERAL_MESSAGE);
    return {
      kind: 'error',
      code: rule?.code ?? 'PURCHASE_ERROR',
      field: rule?.field,
      title: context.title,
      message: typeof message === 'string' ? message : message(context),
      details: text.slice(0, DETAILS_LIMIT) || undefined,
    };
  }
}

function duplicateInvoiceMessage({ invoiceNumber = '', supplierName = '' }: FailureContext): string {
  const invoice = invoiceNumber.trim() ? `Invoice number "${invoiceNumber.trim()}"` : 'Invoice number';
  const advice = 'Check the invoice number or open the existing purchase. Your current entries have not been cleared.';
  return `${invoice} already exists for ${supplierName.trim() || 'this supplier'}. ${advice}`;
}

/** Every text that a failure and its causes carry, one to a line. */
function failureText(failure: unknown, seen = new Set<object>()): string {
  if (typeof failure === 'string') {
    return failure.trim();
  }
  if (typeof failure !== 'object' || failure === null || seen.has(failure)) {
    return '';
  }
  seen.add(failure);
  const texts = ['error', 'message', 'cause', 'code'].map((member) => failureText(Reflect.get(failure, member), seen));
  return [...new Set(texts)].filter(Boolean).join('\n');
}

function shortMessage(text: string): string {
  const [firstLine = ''] = text.split('\n');
  return firstLine
    .replace(/^Error invoking remote method\s+('[^']*'|"[^"]*"):\s*/i, '')
    .replace(/^((Sqlite|Type)?Error:\s*)+/i, '')
    .trim();
}
