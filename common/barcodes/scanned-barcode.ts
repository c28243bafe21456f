import { barcodeLookupCandidates, numericKeys } from './barcode-normalizer.ts';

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
  const keys = numericKeys(forms);
  const alike = new Set(stored.filter((barcode) => numericKeys([barcode]).some((key) => keys.includes(key))));
  return alike.size === 1 ? [...alike][0] : undefined;
}
