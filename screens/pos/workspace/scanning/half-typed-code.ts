const FULL_CODE_LENGTH = 12;

/** Lookups ignore leading zeros, so the first digits of one code can be all of another. */
export function mayBeHalfTyped(text: string): boolean {
  return text.length < FULL_CODE_LENGTH && /^\d+$/.test(text);
}
