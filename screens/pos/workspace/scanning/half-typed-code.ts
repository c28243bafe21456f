const FULL_CODE_LENGTH = 12;

/** Lookups ignore leading zeros, so the first digits of one code can be all of another. */
export function mayBeHalfTyped(text: string): boolean {
  return text.length < FULL_CODE_LENGTH && /^\d+$/.test(text);
}

/** Cash, notes and quantities are typed into the scan field by mistake, and each is a barcode without its zeros. */
export function isShortNumber(text: string): boolean {
  return /^\d{1,5}$/.test(text);
}

export function isWholeNumber(text: string): boolean {
  return /^\d+$/.test(text) && !isShortNumber(text);
}
