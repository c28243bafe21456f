import type { ReceiptElementId } from './bill-design.ts';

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
  return fontA(sizePx <= 24 ? 2 : 3);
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
