import type { ReceiptElementId } from './bill-design.ts';
import type { ReceiptLine } from './receipt-view.ts';

/** One of the four sizes that a receipt printer prints by itself. Cell sizes are dots, multiplier included. */
interface PrinterFont {
  fontB: boolean;
  /** The multiplier minus one, as the printer counts it. */
  widthScale: number;
  heightScale: number;
  cellWidth: number;
  cellHeight: number;
  previewPx: number;
  name: string;
}

const FONT_B: PrinterFont = {
  fontB: true,
  widthScale: 0,
  heightScale: 0,
  cellWidth: 9,
  cellHeight: 17,
  previewPx: 10,
  name: 'Font B · 1×1',
};

/** The height of a picture of text, as a multiple of its size. */
export const RASTER_LINE_HEIGHT = 1.45;

const LARGEST_DOUBLE_SIZE = 24;

const RASTER_TEXT_ELEMENTS: ReceiptElementId[] = [
  'shopName',
  'grandTotalLabel',
  'grandTotalAmount',
  'policyTitle',
  'policyValidUntil',
  'barcodeText',
];

/** Whether an element is sent as a picture of its text, which can be of any size. */
export function isRasterText(element: ReceiptElementId): boolean {
  return RASTER_TEXT_ELEMENTS.includes(element);
}

export function printerFont(sizePx: number): PrinterFont {
  if (sizePx <= 10) return FONT_B;
  if (sizePx <= 15) return fontA(1);
  return fontA(sizePx <= LARGEST_DOUBLE_SIZE ? 2 : 3);
}

function fontA(multiplier: number): PrinterFont {
  return {
    fontB: false,
    widthScale: multiplier - 1,
    heightScale: multiplier - 1,
    cellWidth: 12 * multiplier,
    cellHeight: 24 * multiplier,
    previewPx: 12 * multiplier,
    name: `Font A · ${multiplier}×${multiplier}`,
  };
}

/** The dots from the start of one character to the start of the next. */
export function characterPitch({ size, letterSpacing }: { size: number; letterSpacing: number }): number {
  return printerFont(size).cellWidth + letterSpacing;
}

export function isDrawnLine(line: ReceiptLine): boolean {
  return line.rasterText || (line.segments?.some((segment) => segment.rasterText) ?? false);
}

/** The dots that the line feed of a line advances. Under a picture they are blank paper, so large text gets no more. */
export function linePitch(line: ReceiptLine): number {
  const size = isDrawnLine(line) ? Math.min(line.size, LARGEST_DOUBLE_SIZE) : line.size;
  return Math.round(printerFont(size).cellHeight * line.lineSpacing);
}
