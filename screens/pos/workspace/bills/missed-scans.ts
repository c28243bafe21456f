// What was scanned for a bill, or wanted of one of its lines, and is not on it. It goes when it is billed, taken back or
// left off, and in no other way.
import { scannedBarcode } from '#common/barcodes/scanned-barcode';
import { containsText } from '#screens/shared/format/names';
import { formatNumber } from '#screens/shared/format/numbers';
import { type CartLine, type MissedScan, newId } from './bill-session';

export function missedScan(of: Pick<MissedScan, 'text'> & Partial<MissedScan>): MissedScan {
  return { id: newId(), quantity: 1, lineId: null, offered: [], duringPaymentOf: null, ...of };
}

export function passedOn(scan: MissedScan): MissedScan {
  return { ...scan, duringPaymentOf: 'BILL_BEFORE' };
}

export function missedText({ text, quantity }: MissedScan): string {
  return quantity === 1 ? text : `${text} × ${formatNumber(quantity)}`;
}

/** The scans, less so many of those that are meant. */
export function lessMissed(
  scans: readonly MissedScan[],
  count: number,
  isMeant: (scan: MissedScan) => boolean,
): MissedScan[] {
  return scans.flatMap((scan) => {
    const found = isMeant(scan) ? Math.min(scan.quantity, count) : 0;
    count -= found;
    return found < scan.quantity ? { ...scan, quantity: scan.quantity - found } : [];
  });
}

/** The label of one garment says nothing of another's. Only a product that is sold by its name may be what was meant. */
export function lessBilled(
  scans: readonly MissedScan[],
  { id, barcode, skuId, productName }: CartLine,
  count: number,
  isByName: boolean,
): MissedScan[] {
  return lessMissed(
    scans,
    count,
    ({ text, lineId, offered }) =>
      lineId === id ||
      scannedBarcode(text, [barcode]) !== undefined ||
      // The list may have been cut before the one that was meant.
      (isByName && skuId !== null && (offered.includes(skuId) || containsText(productName, text))),
  );
}
