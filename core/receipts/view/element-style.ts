/*
 * Turns the loosely typed values of a bill design into bounded numbers and complete element
 * styles. A raw value is first read as a number or NaN; the bounding functions then swap NaN for
 * the fallback and clamp the rest, and the style resolver builds on both. Nothing here keeps
 * state.
 */
import { clamp } from '#common/plain-values';
import {
  DEFAULT_FONT_SIZES,
  elementStyleOf,
  type BillDesign,
  type FontSizeField,
  type ReceiptAlignment,
  type ReceiptElementId,
} from '#common/receipts/bill-design';
import { isRasterText, printerFont } from '#common/receipts/printer-font';
import type { PrintedText } from '#common/receipts/receipt-view';

/** How an element prints where its style entry does not say. */
export interface StyleDefaults {
  align?: ReceiptAlignment;
  size?: number;
  bold?: boolean;
}

export type ResolvedStyle = Omit<PrintedText, 'text'> & { visible: boolean };

/** Designs come from files and older versions: null, false and "" count as 0, and a numeric text as its number. */
function numberIn(value: unknown): number {
  // Without the object check an array such as [5] would pass as 5. A missing value becomes NaN.
  const number = typeof value === 'object' && value !== null ? NaN : Number(value);
  return Number.isFinite(number) ? number : NaN;
}

export function boundedNumber(value: unknown, fallback: number, lowest: number, highest: number): number {
  const number = numberIn(value);
  // The fallback is returned as it is, without clamping.
  return Number.isNaN(number) ? fallback : clamp(number, lowest, highest);
}

export function boundedWhole(value: unknown, fallback: number, lowest: number, highest: number): number {
  return Math.round(boundedNumber(value, fallback, lowest, highest));
}

/** Values up to 3 are the size codes of older designs. */
function fontSizeOf(value: unknown, fallback: number): number {
  const size = numberIn(value);
  if (size === 1) return 11;
  if (size === 2) return 16;
  // NaN fails this comparison too, so a missing size takes the fallback. Of real sizes, 5 becomes
  // 8 and 40 becomes 32.
  return size <= 3 ? 22 : boundedNumber(size, fallback, 8, 32);
}

export function designFontSize(design: BillDesign, field: FontSizeField): number {
  return fontSizeOf(design[field], DEFAULT_FONT_SIZES[field]);
}

export function resolveStyle(design: BillDesign, element: ReceiptElementId, defaults: StyleDefaults): ResolvedStyle {
  const entry = elementStyleOf(design, element);
  const size = fontSizeOf(entry.fontSize, defaults.size ?? 11);
  const font = printerFont(size);
  const rasterText = isRasterText(element);
  // The entry's own value wins over the caller's default, and that over the fixed one. Raster text
  // keeps its exact size, while other text takes the size of the printer font chosen for it, so
  // later width checks use that font.
  return {
    visible: entry.visible ?? true,
    align: entry.alignment ?? defaults.align ?? 'LEFT',
    bold: entry.fontWeight ? entry.fontWeight === 'BOLD' : (defaults.bold ?? false),
    letterSpacing: boundedNumber(entry.letterSpacing, 0, 0, 32),
    lineSpacing: boundedNumber(entry.lineSpacing, 1.2, 1, 3),
    topMargin: boundedNumber(entry.topMargin, 0, 0, 40),
    bottomMargin: boundedNumber(entry.bottomMargin, element === 'address' ? 8 : 0, 0, 40),
    rasterText,
    ...(rasterText ? { size } : { size: font.previewPx, resolvedPrinterSize: font.name }),
  };
}
