import { barcodeLookupCandidates } from '#common/barcodes/barcode-normalizer';
import type { BillRow } from '#common/sales/bill';
import { findBill } from '#core/sale-records/bill-records';

/** The bill that a scanned receipt barcode, a typed bill number or a bill id stands for. */
export function findScannedBill(value: string): BillRow | undefined {
  return barcodeLookupCandidates(value)
    .map((candidate) => findBill(candidate))
    .find((bill) => bill !== undefined);
}
