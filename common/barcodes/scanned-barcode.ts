import { barcodeLookupCandidates } from './barcode-normalizer.ts';

/**
 * The one of these stored barcodes that the till would take the scan for. Beside its exact forms a scan may stand for
 * the only barcode that differs from them in leading zeros.
 */
export function scannedBarcode(scan: string, stored: readonly string[]): string | undefined {
  const forms = barcodeLookupCandidates(scan);
  const exact = forms.find((form) => stored.includes(form));
  if (exact !== undefined) {
    return exact;
  }
  const numbers = forms.filter((form) => /^\d+$/.test(form)).map(withoutLeadingZeros);
  const alike = new Set(stored.filter((barcode) => barcode !== '' && numbers.includes(withoutLeadingZeros(barcode))));
  return alike.size === 1 ? [...alike][0] : undefined;
}

function withoutLeadingZeros(code: string): string {
  return code.replace(/^0+/, '');
}
