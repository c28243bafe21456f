import { hasValidCheckDigit, isValidUpcA } from './check-digit.ts';

/**
 * The stored forms that a scanner's report may stand for, in the order in which to try them.
 * Scanners append check digits, wrap a code in a leading 0, or report an EAN-13 that begins with 0 as UPC-A.
 */
export function barcodeLookupCandidates(value: string): string[] {
  const scanned = value.trim().replace(/[\r\n\t]/g, '');
  if (scanned === '') {
    return [];
  }
  return /^\d+$/.test(scanned) ? [...new Set(numericCandidates(scanned))] : [scanned];
}

function numericCandidates(digits: string): string[] {
  if (isValidUpcA(digits)) {
    const payload = digits.slice(0, 11);
    return [`0${payload}`, digits, payload];
  }
  const beginning = digits.slice(0, 12);
  if (digits.length !== 14 || !digits.startsWith('0')) {
    return [digits, beginning];
  }
  const unwrapped = [digits.slice(1), digits.slice(1, 13)];
  // A garment's number begins with zeros, and its first digits alone would be another garment's.
  const isWrappedGarment = digits.startsWith('00') && hasValidCheckDigit(digits);
  return isWrappedGarment ? [digits, ...unwrapped, beginning] : [digits, beginning, ...unwrapped];
}

/** The all-digit values without their leading zeros, as `ltrim(code, '0')` gives them in SQL. */
export function numericKeys(values: readonly string[]): string[] {
  const keys = values.filter((value) => /^\d+$/.test(value)).map((value) => value.replace(/^0+/, ''));
  return [...new Set(keys)];
}
