import type { ExchangeCreditDetails, ExchangeCreditRow } from '#common/sales/exchange';
import { queryOne } from '#core/database/connection';
import { findBill } from '#core/sale-records/bill-records';
import { isBarcodeInUse } from '#core/stock/barcode-allocator';

const SEQUENCE_DIGITS = 6;

/** The keys that a typed or scanned credit number may stand for. Some scanners put markers of their own in front. */
function exchangeCreditLookupCandidates(value: string): string[] {
  const cleaned = value.replace(/\p{Cc}/gu, '').trim();
  const withoutSymbology = cleaned.replace(/^\][a-z]\d/i, '').trim();
  const bare = withoutSymbology.replace(/^\{[abc]/i, '').trim();
  const candidates = [cleaned, withoutSymbology, bare].flatMap((text) => [text, text.toUpperCase()]);

  const sequence = /EXC[\s-]*(\d+)/i.exec(bare)?.[1] ?? sequenceOf(bare);
  if (sequence) {
    candidates.push(`EXC${sequence.padStart(SEQUENCE_DIGITS, '0')}`);
  }
  return [...new Set(candidates.filter(Boolean))];
}

/** Undefined for the number of a bill and the label of a garment, which may end like the number of anyone's credit. */
function sequenceOf(digits: string): string | undefined {
  const code = /^\d{13}$/.test(digits) ? digits.slice(0, -1) : digits;
  const sequence = /^0*(\d{1,6})$/.exec(code)?.[1];
  return sequence && code.length > SEQUENCE_DIGITS && isBarcodeInUse(code) ? undefined : sequence;
}

/** Finds a credit by its number, a scan of its barcode or its id. */
export function findCredit(key: string): ExchangeCreditRow | undefined {
  return queryOne<ExchangeCreditRow>(
    `SELECT * FROM exchange_credits
     WHERE id IN (SELECT value FROM json_each(@keys)) OR credit_number IN (SELECT value FROM json_each(@keys))
     ORDER BY issued_at DESC
     LIMIT 1`,
    { keys: JSON.stringify(exchangeCreditLookupCandidates(key)) },
  );
}

export function requireCredit(key: string): ExchangeCreditRow {
  const credit = findCredit(key);
  if (!credit) {
    const likeliest = exchangeCreditLookupCandidates(key).at(-1);
    throw new Error(
      likeliest ? `Exchange credit ${likeliest} was not found.` : 'Scan or enter an exchange credit number.',
    );
  }
  return credit;
}

export function creditDetails(credit: ExchangeCreditRow): ExchangeCreditDetails {
  const spender = credit.consumed_by_sale_id ? findBill(credit.consumed_by_sale_id) : undefined;
  return {
    id: credit.id,
    creditNumber: credit.credit_number,
    exchangeId: credit.exchange_id,
    originalSaleId: credit.original_sale_id,
    amount: credit.amount,
    availableAmount: credit.available_amount,
    status: credit.status,
    reservedBySaleId: credit.reserved_by_sale_id,
    consumedBySaleId: credit.consumed_by_sale_id,
    consumedInvoiceNumber: spender?.invoice_number ?? null,
  };
}
