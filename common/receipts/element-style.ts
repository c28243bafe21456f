import { clamp } from '../plain-values.ts';
import {
  DEFAULT_FONT_SIZES,
  elementStyleOf,
  type BillDesign,
  type ReceiptElementId,
  type RowStyle,
} from './bill-design.ts';
import { textDefaults } from './design-defaults.ts';
import { isRasterText, printerFont } from './printer-font.ts';
import type { PrintedText } from './receipt-view.ts';

export const SMALLEST_FONT_SIZE = 8;

export type ResolvedStyle = Omit<PrintedText, 'text'> & { visible: boolean };

/** Designs come from files and older versions: null, false and "" count as 0, and a numeric text as its number. */
function numberIn(value: unknown): number {
  const number = typeof value === 'object' && value !== null ? NaN : Number(value);
  return Number.isFinite(number) ? number : NaN;
}

export function boundedNumber(value: unknown, fallback: number, lowest: number, highest: number): number {
  const number = numberIn(value);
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
  return size <= 3 ? 22 : boundedNumber(size, fallback, SMALLEST_FONT_SIZE, 32);
}

/** The size of an element whose style sets none. */
export function defaultFontSize(design: BillDesign, element: ReceiptElementId): number {
  const { size } = textDefaults(design, element);
  return typeof size === 'number' ? size : fontSizeOf(design[size], DEFAULT_FONT_SIZES[size]);
}

export function resolveStyle(design: BillDesign, element: ReceiptElementId): ResolvedStyle {
  const entry = elementStyleOf(design, element);
  const defaults = textDefaults(design, element);
  const size = fontSizeOf(entry.fontSize, defaultFontSize(design, element));
  const font = printerFont(size);
  const rasterText = isRasterText(element);
  return {
    visible: entry.visible ?? true,
    align: entry.alignment ?? defaults.align,
    bold: entry.fontWeight ? entry.fontWeight === 'BOLD' : defaults.bold,
    letterSpacing: boundedNumber(entry.letterSpacing, 0, 0, 32),
    lineSpacing: boundedNumber(entry.lineSpacing, 1.2, 1, 3),
    topMargin: boundedNumber(entry.topMargin, 0, 0, 40),
    bottomMargin: boundedNumber(entry.bottomMargin, defaults.bottomMargin, 0, 40),
    rasterText,
    ...(rasterText ? { size } : { size: font.previewPx, resolvedPrinterSize: font.name }),
  };
}

/** What a row's own style leaves open is the largest that any of its shown elements asks for. */
export function resolveRowStyle(stored: RowStyle | undefined, elements: ResolvedStyle[]): RowStyle {
  const shown = elements.filter(({ visible }) => visible);
  const largest = (spacing: 'lineSpacing' | 'topMargin' | 'bottomMargin', least: number): number =>
    Math.max(least, ...shown.map((element) => element[spacing]));
  return {
    lineSpacing: boundedNumber(stored?.lineSpacing, largest('lineSpacing', 1), 1, 3),
    spaceBefore: boundedNumber(stored?.spaceBefore, largest('topMargin', 0), 0, 40),
    spaceAfter: boundedNumber(stored?.spaceAfter, largest('bottomMargin', 0), 0, 40),
  };
}

/** A design that says nothing about the logo leaves it to the printer's settings. */
export function showsLogo(design: BillDesign, { printLogo }: { printLogo: boolean }): boolean {
  return elementStyleOf(design, 'shopLogo').visible ?? printLogo;
}
