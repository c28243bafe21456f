/*
 * Records payments to suppliers and lists them with the balance after each. A payment is first
 * compared with those already recorded, then checked against the account, and only then written,
 * together with its ledger credit, in one transaction. Balances come from the ledger alone, so a
 * payment row without its credit would be listed but would lower nothing.
 */
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import {
  SUPPLIER_PAYMENT_MODES,
  type Supplier,
  type SupplierPayment,
  type SupplierPaymentInput,
  type SupplierPaymentResult,
} from '#common/catalogue/supplier';
import { amountsEqual } from '#common/money';
import { trimmedText } from '#common/plain-values';
import { execute, queryAll, transaction } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';
import { limitedText, roundedAmount } from '#core/repositories/field-rules';
import { postLedgerEntry, readBalance } from './supplier-ledger.ts';

/** Less than one paisa, so that a payment can settle the balance exactly but never pay in advance. */
const OVERPAYMENT_TOLERANCE = 0.009;

const ACCOUNT_HAS_CHANGED =
  'This account has changed since it was shown, and nothing was paid. Check its balance and payments, then confirm again.';

type PaymentTerms = Pick<SupplierPayment, 'amount' | 'paymentMode' | 'paymentDate'>;
type PaymentReference = Pick<SupplierPayment, 'referenceNumber' | 'attachmentName' | 'attachmentPath' | 'notes'>;
/**
 * The balance after a payment is known only once its credit is posted, and it is not stored with
 * the row.
 */
type NewPayment = Omit<SupplierPayment, 'balanceAfter'>;

export function recordPayment(
  supplier: Supplier,
  input: SupplierPaymentInput,
  userId: string | null,
): SupplierPaymentResult {
  // A request sent twice under one newId is answered with the first payment. This has to precede
  // the checks below: once 500 of 500 is paid the balance is 0, and the repeat would be refused as
  // a changed account. Without a newId every call counts as a new payment.
  const repeated = input.newId && readPayments(supplier.id).find(({ id }) => id === input.newId);
  if (repeated) {
    assertSamePayment(repeated, input);
    return { payment: repeated, currentBalance: readBalance(supplier.id) };
  }
  if (!supplier.isActive) {
    throw new Error('This supplier is inactive. Reactivate it before recording a payment.');
  }
  // A caller that sends no shown balance skips this check, as the current balance is then compared
  // with itself.
  if (!amountsEqual(input.shownBalance ?? supplier.currentBalance, supplier.currentBalance)) {
    throw new Error(ACCOUNT_HAS_CHANGED);
  }
  const terms = checkedTerms(input);
  // With 100.00 owed, 100.00 passes and 100.01 is refused, being above 100.009.
  if (terms.amount > supplier.currentBalance + OVERPAYMENT_TOLERANCE) {
    throw new Error(`Payment cannot exceed the outstanding balance of ₹${supplier.currentBalance.toFixed(2)}.`);
  }
  return transaction(() => {
    const payment: NewPayment = {
      id: input.newId || randomUUID(),
      paymentNumber: IdentityService.getInstance().generate('PAYMENT').formattedValue,
      supplierId: supplier.id,
      ...terms,
      ...checkedReference(input),
      createdAt: Date.now(),
      createdBy: userId,
      syncStatus: 'PENDING',
    };
    insertPayment(payment);
    creditLedger(payment);
    // Read after the credit, so it includes this payment. It covers the whole account, whereas
    // readPayments gives the balance as of the payment's date.
    const currentBalance = readBalance(supplier.id);
    return { payment: { ...payment, balanceAfter: currentBalance }, currentBalance };
  });
}

/**
 * Newest first, each with the balance as of its own date. The payments are slotted into the ledger as rows of no
 * amount, so one running sum serves them all. The entries of a day count in the order they were made, whatever time
 * their date bears: a purchase's is midnight.
 */
export function readPayments(supplierId: string): SupplierPayment[] {
  // Rows equal in day and created_at are summed together by the window's default frame. A
  // payment's row of 0 therefore includes its own credit, which bears the same two times: after a
  // purchase of 1000, a payment of 400 shows 600. The join then drops the ledger's rows, whose
  // payment_id is null. The NULLIF calls turn empty text into null, the form that the types
  // declare for an absent value.
  return queryAll<SupplierPayment>(
    `WITH timeline AS (
       SELECT NULL AS payment_id, transaction_date, created_at, debit_amount - credit_amount AS amount
         FROM supplier_ledger
        WHERE supplier_id = @supplierId
       UNION ALL
       SELECT id, payment_date, created_at, 0
         FROM supplier_payments
        WHERE supplier_id = @supplierId
     ),
     running AS (
       SELECT payment_id,
              SUM(amount) OVER (
                ORDER BY date(transaction_date / 1000, 'unixepoch', 'localtime'), created_at
              ) AS balance
         FROM timeline
     )
     SELECT payment.id,
            payment.payment_number AS paymentNumber,
            payment.supplier_id AS supplierId,
            payment.amount,
            payment.payment_mode AS paymentMode,
            payment.payment_date AS paymentDate,
            NULLIF(payment.reference_number, '') AS referenceNumber,
            NULLIF(payment.attachment_name, '') AS attachmentName,
            NULLIF(payment.attachment_path, '') AS attachmentPath,
            NULLIF(payment.notes, '') AS notes,
            running.balance AS balanceAfter,
            payment.created_at AS createdAt,
            NULLIF(payment.created_by, '') AS createdBy,
            payment.sync_status AS syncStatus
       FROM running
       JOIN supplier_payments payment ON payment.id = running.payment_id
      ORDER BY payment.payment_date DESC, payment.created_at DESC, payment.payment_number DESC`,
    { supplierId },
  );
}

/** A recorded payment never changes, so a repeat that was corrected must not pass for saved. */
function assertSamePayment(recorded: SupplierPayment, input: SupplierPaymentInput): void {
  // The checked input is laid over the recorded payment, so any field it changes makes the two
  // differ. It goes through the same checks as a first request, so a mode typed in small letters
  // is still the same payment. Fields that the input does not carry, such as number and balance,
  // cannot differ.
  const repeated = { ...recorded, ...checkedTerms(input), ...checkedReference(input) };
  if (!isDeepStrictEqual(repeated, recorded)) {
    const { amount, paymentMode } = recorded;
    throw new Error(
      `This payment was recorded already, as ₹${amount.toFixed(2)} by ${paymentMode}, and cannot be changed.`,
    );
  }
}

function checkedTerms(input: SupplierPaymentInput): PaymentTerms {
  const amount = roundedAmount(input.amount, 'Payment amount');
  // Tested after rounding, so an amount that rounds to zero is refused as well.
  if (amount <= 0) {
    throw new Error('Payment amount must be greater than zero.');
  }
  // The result is the list's own entry, whatever capitals or outer blanks the input had.
  const paymentMode = SUPPLIER_PAYMENT_MODES.find((mode) => mode === trimmedText(input.paymentMode).toUpperCase());
  if (!paymentMode) {
    throw new Error('Select a valid payment mode.');
  }
  // NaN and infinity fail the first test; a plain comparison with 0 would let both through.
  if (!Number.isFinite(input.paymentDate) || input.paymentDate <= 0) {
    throw new Error('Select a valid payment date.');
  }
  return { amount, paymentMode, paymentDate: Math.trunc(input.paymentDate) };
}

/**
 * Used for the insert and for comparing a repeat, so both see the texts under the same limits.
 */
function checkedReference(input: SupplierPaymentInput): PaymentReference {
  return {
    referenceNumber: limitedText(input.referenceNumber, 120),
    attachmentName: limitedText(input.attachmentName, 255),
    attachmentPath: limitedText(input.attachmentPath, 2048),
    notes: limitedText(input.notes, 1000),
  };
}

/**
 * The named parameters are the field names of NewPayment, so renaming a field means renaming it
 * here too.
 */
function insertPayment(payment: NewPayment): void {
  execute(
    `INSERT INTO supplier_payments (
       id, payment_number, supplier_id, amount, payment_mode, payment_date, reference_number,
       attachment_name, attachment_path, notes, created_at, created_by, sync_status
     ) VALUES (
       @id, @paymentNumber, @supplierId, @amount, @paymentMode, @paymentDate, @referenceNumber,
       @attachmentName, @attachmentPath, @notes, @createdAt, @createdBy, @syncStatus
     )`,
    payment,
  );
}

/**
 * Date and createdAt must be the payment's own. With a later time the credit would fall behind the
 * payment's row in readPayments, and the balance shown would be too high by the amount just paid.
 */
function creditLedger(payment: NewPayment): void {
  postLedgerEntry({
    supplierId: payment.supplierId,
    type: 'PAYMENT',
    referenceId: payment.id,
    referenceCode: payment.paymentNumber,
    date: payment.paymentDate,
    debit: 0,
    credit: payment.amount,
    description: `Supplier payment ${payment.paymentNumber}`,
    createdAt: payment.createdAt,
    createdBy: payment.createdBy,
  });
}
