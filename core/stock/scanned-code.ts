import { barcodeLookupCandidates } from '#common/barcodes/barcode-normalizer';
import { uniqueNumericAlias } from './numeric-alias.ts';

/** Tries the stored forms that a scan may stand for, until one is found. */
export function findByScan<Match>(
  scan: string,
  findByCode: (code: string) => Match | null | undefined,
): Match | null | undefined {
  const codes = barcodeLookupCandidates(scan);
  for (const code of codes) {
    const match = findByCode(code);
    if (match) {
      return match;
    }
  }
  const alias = uniqueNumericAlias(codes);
  return alias === null ? null : findByCode(alias);
}
