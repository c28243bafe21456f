import { sum } from '#common/plain-values';
import type { ReceiptElementId } from '#common/receipts/bill-design';
import { characterPitch } from '#common/receipts/printer-font';
import type { PrintedText, ReceiptSegment } from '#common/receipts/receipt-view';
import { fitsItsRegion, rasterTextRequest } from '../raster/receipt-raster-text-renderer.ts';
import { boundedNumber, type ResolvedStyle, type StyleDefaults } from './element-style.ts';

export const BILL_NUMBER_PREFIX = 'Bill No: ';

const DROPPABLE_PREFIX = new RegExp(`^${BILL_NUMBER_PREFIX}|Rs\\.|₹`);

export interface Column extends StyleDefaults {
  role: ReceiptElementId;
  text: string;
  widthPercent: number;
  /** An amount, a quantity or the bill number: cut short, it would print a wrong figure. */
  isFigure?: boolean;
}

interface FittedColumn {
  segment: ReceiptSegment;
  /** A figure that found no room in its column needs a line of its own. */
  isDisplaced?: boolean;
}

/** Names and labels are cut to their column. A figure drops its prefix, and failing that leaves the column. */
export function fitColumn(column: Column, style: ResolvedStyle, printableWidth: number): FittedColumn {
  const { role, text } = column;
  const widthPercent = boundedNumber(column.widthPercent, 0, 0, 100);
  const regionWidth = (printableWidth * widthPercent) / 100;
  const resolvedPrinterSize = style.resolvedPrinterSize ?? 'Raster text';
  const whole: ReceiptSegment = { ...style, role, text, widthPercent, resolvedPrinterSize };

  if (!column.isFigure || !style.visible) {
    const kept = style.rasterText ? text : Array.from(text).slice(0, capacity(whole, regionWidth)).join('');
    return { segment: { ...whole, text: kept } };
  }
  const segment = [whole, { ...whole, text: text.replace(DROPPABLE_PREFIX, '') }].find((candidate) =>
    fits(candidate, regionWidth),
  );
  return segment ? { segment } : { segment: { ...whole, text: '' }, isDisplaced: true };
}

/**
 * A right-aligned figure on a line of its own still ends where its column ends: at the edge of the paper, a price
 * would read as a second total. Nothing for a figure that needs the whole line, or is aligned otherwise.
 */
export function underItsColumn(
  figure: ReceiptSegment,
  columnsBefore: ReceiptSegment[],
  printableWidth: number,
): ReceiptSegment | undefined {
  const widthPercent = sum([...columnsBefore, figure], (segment) => segment.widthPercent);
  const endsBeforeEdge = figure.align === 'RIGHT' && widthPercent < 100;
  const widened = { ...figure, widthPercent };
  return endsBeforeEdge && fits(widened, (printableWidth * widthPercent) / 100) ? widened : undefined;
}

function capacity(style: PrintedText, regionWidth: number): number {
  return Math.floor(regionWidth / characterPitch(style));
}

function fits(segment: ReceiptSegment, regionWidth: number): boolean {
  if (segment.rasterText) {
    try {
      return fitsItsRegion(rasterTextRequest(segment, regionWidth));
    } catch {
      // Text that cannot be measured cannot be drawn either, and will print in the printer's own font.
    }
  }
  return segment.text.length <= capacity(segment, regionWidth);
}
