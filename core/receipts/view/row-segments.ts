import { sum } from '#common/plain-values';
import type { ReceiptElementId } from '#common/receipts/bill-design';
import { boundedNumber, SMALLEST_FONT_SIZE, type ResolvedStyle } from '#common/receipts/element-style';
import { characterPitch, printerFont } from '#common/receipts/printer-font';
import type { PrintedText, ReceiptSegment } from '#common/receipts/receipt-view';
import { fitsItsRegion, rasterTextRequest } from '../raster/receipt-raster-text-renderer.ts';

export const BILL_NUMBER_PREFIX = 'Bill No: ';

const ROUNDING_PERCENT = 0.001;

const DROPPABLE_PREFIX = new RegExp(`^${BILL_NUMBER_PREFIX}|Rs\\.|₹`);

export interface Column {
  role: ReceiptElementId;
  text: string;
  widthPercent: number;
  /** An amount, a quantity, the bill number or a payment's reference: cut short, it would print a wrong one. */
  isFigure?: boolean;
  /** The dots that a figure leaves free in its column, so that it does not run into its neighbour. */
  clearance?: number;
  /** Whatever the design hides. */
  isAlwaysShown?: boolean;
}

interface FittedColumn {
  segment: ReceiptSegment;
  /** A figure that found no room in its column needs a line of its own. */
  isDisplaced?: boolean;
}

type ElementText = PrintedText & { role: string };

/** The columns' parts of the paper in percent. Beyond 100 they shrink in proportion, or the last would miss the paper. */
export function sharesOf(widthPercents: unknown[]): number[] {
  const shares = widthPercents.map((width) => boundedNumber(width, 0, 0, 100));
  const total = sum(shares, (share) => share);
  return total > 100 + ROUNDING_PERCENT ? shares.map((share) => (100 * share) / total) : shares;
}

/** Names and labels are cut or drawn smaller. A figure drops its prefix, and failing that leaves the column. */
export function fitColumn(column: Column, style: ResolvedStyle, printableWidth: number): FittedColumn {
  const { role, text, clearance = 0 } = column;
  const widthPercent = boundedNumber(column.widthPercent, 0, 0, 100);
  const regionWidth = (printableWidth * widthPercent) / 100;
  const resolvedPrinterSize = style.resolvedPrinterSize ?? 'Raster text';
  const whole: ReceiptSegment = { ...style, role, text, widthPercent, resolvedPrinterSize };

  if (!column.isFigure || !style.visible) {
    const cut = Array.from(text).slice(0, capacity(whole, regionWidth)).join('');
    return { segment: style.rasterText ? sizedToFit(whole, regionWidth) : { ...whole, text: cut } };
  }
  // At the left edge of its column a figure would run into the one before it.
  const gap = clearance > 0 && style.align === 'LEFT' ? ' ' : '';
  const segment = [text, withoutPrefix(text)]
    .map((figure) => ({ ...whole, text: gap + figure }))
    .find((candidate) => fits(candidate, regionWidth - (gap ? 0 : clearance)));
  return segment ? { segment } : { segment: { ...whole, text: '' }, isDisplaced: true };
}

export function withoutPrefix(figure: string): string {
  return figure.replace(DROPPABLE_PREFIX, '');
}

/** Text that is too wide at its size gets the largest size at which it is whole. */
export function sizedToFit<Text extends ElementText>(text: Text, regionWidth: number): Text {
  for (let { size } = text; size >= SMALLEST_FONT_SIZE; size -= 1) {
    if (fits({ ...text, size }, regionWidth)) {
      return { ...text, size: text.rasterText ? size : printerFont(size).previewPx };
    }
  }
  return text;
}

/** How many characters of a printer font a region holds. */
export function capacity(style: Pick<PrintedText, 'size' | 'letterSpacing'>, regionWidth: number): number {
  return Math.floor(regionWidth / characterPitch(style));
}

function fits(text: ElementText, regionWidth: number): boolean {
  if (text.rasterText) {
    try {
      return fitsItsRegion(rasterTextRequest(text, regionWidth));
    } catch {
      // Text that cannot be measured cannot be drawn either, and will print in the printer's own font.
    }
  }
  return text.text.length <= capacity(text, regionWidth);
}
