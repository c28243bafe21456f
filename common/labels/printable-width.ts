import { clamp } from '../plain-values.ts';

/** Lengths are rounded one by one, so a label that lies on the media can seem to reach past its edge by this much. */
const ROUNDING_DOTS = 2;

/** How much of a label's width can be printed, in dots. Only a barcode depends on the last ones. */
export interface PrintableWidth {
  width: number;
  barcodeWidth: number;
}

/** For a label with this much of the media to the right of its left edge. */
export function printableWidth(labelWidth: number, mediaLeft: number): PrintableWidth {
  const width = clamp(mediaLeft, 0, labelWidth);
  return { width, barcodeWidth: labelWidth - width <= ROUNDING_DOTS ? labelWidth : width };
}
