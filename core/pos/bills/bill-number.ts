// A bill number is the local date as YYMMDD and a six-digit sequence of that day. It is never issued twice.
import { twoDigits } from '#common/local-date';
import { execute, queryValue } from '#core/database/connection';

const LAST_SEQUENCE = 999_999;

/** Older databases hold bills that were to get their number at payment. */
const PLACEHOLDER_PREFIX = 'PENDING-';

/** Runs in the caller's transaction, so a bill that fails gives its number back. */
export function generateDailyBillNumber(now: number): string {
  const date = new Date(now);
  const dateKey = billDateKey(date);
  const sequence = lastIssuedSequence(dateKey) + 1;
  if (sequence > LAST_SEQUENCE) {
    throw new Error(`The POS bill-number sequence for ${dateKey} is exhausted.`);
  }
  raiseSequence(dateKey, sequence, now);
  return formatDailyBillNumber(date, sequence);
}

/** Keeps the number of a bill that came from the cloud taken, also when an erase or a restore removes that bill. */
export function continueBillNumbersAfter(billNumber: string): void {
  const sequence = /^\d{12}$/.test(billNumber) ? Number(billNumber.slice(6)) : 0;
  if (sequence > 0) {
    raiseSequence(billNumber.slice(0, 6), sequence, Date.now());
  }
}

export function allocatePermanentBillNumberForPayment(reference: string, now: number): string {
  return reference.startsWith(PLACEHOLDER_PREFIX) ? generateDailyBillNumber(now) : reference;
}

function raiseSequence(dateKey: string, sequence: number, now: number): void {
  execute(
    `INSERT INTO pos_daily_bill_sequences (date_key, current_number, updated_at) VALUES (?, ?, ?)
     ON CONFLICT (date_key) DO UPDATE SET current_number = excluded.current_number, updated_at = excluded.updated_at
     WHERE excluded.current_number > current_number`,
    [dateKey, sequence, now],
  );
}

function formatDailyBillNumber(date: Date, sequence: number): string {
  if (!Number.isInteger(sequence) || sequence < 1 || sequence > LAST_SEQUENCE) {
    throw new Error('The daily bill sequence must be between 1 and 999999.');
  }
  return billDateKey(date) + String(sequence).padStart(6, '0');
}

function billDateKey(date: Date): string {
  const parts = [date.getFullYear() % 100, date.getMonth() + 1, date.getDate()];
  return parts.map(twoDigits).join('');
}

/** The counter is not synchronised but the bills are, so after a restore the bills may be ahead of it. */
function lastIssuedSequence(dateKey: string): number {
  const counted = queryValue<number>('SELECT current_number FROM pos_daily_bill_sequences WHERE date_key = ?', [
    dateKey,
  ]);
  const highestNumber = queryValue<string>(
    `SELECT invoice_number FROM sales_invoices
     WHERE invoice_number BETWEEN ? AND ?
       AND length(invoice_number) = 12
       AND invoice_number NOT GLOB '*[^0-9]*'
     ORDER BY invoice_number DESC
     LIMIT 1`,
    [`${dateKey}000000`, `${dateKey}${LAST_SEQUENCE}`],
  );
  return Math.max(counted ?? 0, Number(highestNumber?.slice(dateKey.length) ?? 0));
}
