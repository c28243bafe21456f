import { gs1CheckDigit, isValidUpcA } from '#common/barcodes/check-digit';

// These rules find and highlight rows that are already on screen. They are looser than the core's lookup on purpose.

const STORED_LENGTH = 12;
const STORED_FORM = /^\d{12}$/;

function clean(value: string): string {
  return value.replace(/[\s-]/g, '');
}

/** The forms under which a scanned or typed value may be stored, the value itself first. */
export function scannedCodeCandidates(value: string): string[] {
  const code = clean(value);
  const candidates = [code];
  if (/^\d{13,}$/.test(code)) {
    candidates.push(code.slice(0, STORED_LENGTH));
  }
  if (/^0\d{13,}$/.test(code)) {
    candidates.push(code.slice(1), code.slice(1, 1 + STORED_LENGTH));
  }
  if (isValidUpcA(code)) {
    const payload = code.slice(0, -1);
    candidates.push(payload, `0${payload}`);
  }
  return [...new Set(candidates)].filter(Boolean);
}

/** A stored barcode in the form that `scannedCodeTest` compares. */
export function comparableCode(storedCode: string): string {
  return clean(storedCode).toLowerCase();
}

/** Tests many comparable codes against one scanned value, whose candidates are worked out only once. */
export function scannedCodeTest(value: string): (comparable: string) => boolean {
  const candidates = scannedCodeCandidates(value.toLowerCase());
  return (stored) =>
    stored !== '' && candidates.some((candidate) => stored.includes(candidate) || candidate.startsWith(stored));
}

export function matchesScannedCode(storedCode: string, value: string): boolean {
  return scannedCodeTest(value)(comparableCode(storedCode));
}

/** The stored form that a scanned value most likely stands for. */
export function preferredScanCode(value: string): string {
  const [scanned = '', ...derived] = scannedCodeCandidates(value);
  return derived.find((candidate) => STORED_FORM.test(candidate)) ?? derived[0] ?? scanned;
}

/** A stored barcode as it is kept and as a label prints it. */
export function barcodeSearchForms(storedCode: string): string[] {
  const code = clean(storedCode);
  if (STORED_FORM.test(code)) {
    return [code, `${code}${gs1CheckDigit(code)}`];
  }
  return code ? [code] : [];
}

/**
 * The entries that a scanned value points at, for picking or marking one. A barcode equal to the value itself beats
 * one equal to another candidate, and either beats the loose matches, of which a scan has many among running numbers.
 */
export function bestScannedMatches<Entry>(
  entries: readonly Entry[],
  barcodeOf: (entry: Entry) => string,
  value: string,
): Entry[] {
  const loose = entries.filter((entry) => matchesScannedCode(barcodeOf(entry), value));
  const exact = scannedCodeCandidates(value.toLowerCase())
    .map((candidate) => loose.filter((entry) => comparableCode(barcodeOf(entry)) === candidate))
    .find((equal) => equal.length > 0);
  return exact ?? loose;
}
