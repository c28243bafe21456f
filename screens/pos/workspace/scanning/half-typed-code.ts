const FULL_CODE_LENGTH = 12;

/** Lookups ignore leading zeros, so the first digits of one code can be all of another. */
export function mayBeHalfTyped(text: string): boolean {
  return text.length < FULL_CODE_LENGTH && /^\d+$/.test(text);
}

/** Long enough for a barcode, and nothing but digits. */
export function isScannedNumber(text: string): boolean {
  return /^\d{6,}$/.test(text);
}
