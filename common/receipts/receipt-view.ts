import type { Ean13Layout } from '../barcodes/ean13-layout.ts';
import type { LogoFit, ReceiptAlignment, ReceiptBarcodeType, ReceiptElementId, ReceiptRowId } from './bill-design.ts';

/** The printable width is the characters per line times this. */
export const DOTS_PER_CHARACTER = 12;

/** The style with which a line or a segment prints. Spacings and margins are printer dots. */
export interface PrintedText {
  text: string;
  align: ReceiptAlignment;
  /** The exact pixel size of raster text; otherwise the preview size of the printer font. */
  size: number;
  bold: boolean;
  letterSpacing: number;
  /** A multiple of the font's cell height. */
  lineSpacing: number;
  topMargin: number;
  bottomMargin: number;
  /** Drawn as an image rather than in one of the printer's own fonts. */
  rasterText: boolean;
  /** The printer font, such as "Font A · 2×2". */
  resolvedPrinterSize?: string;
}

/** One column of a row. A hidden segment keeps its width and stays empty. */
export interface ReceiptSegment extends PrintedText {
  role: ReceiptElementId;
  widthPercent: number;
  visible: boolean;
}

export interface ReceiptLine extends PrintedText {
  role: ReceiptElementId | `row:${ReceiptRowId}` | 'notice';
  spacingAfter: 0;
  leftMargin: 0;
  rightMargin: 0;
  topPadding: 0;
  bottomPadding: 0;
  leftPadding: 0;
  rightPadding: 0;

  // The lines of a block share one line pitch and one pair of margins.
  blockId?: string;
  blockFirst?: boolean;
  blockLast?: boolean;

  /** Only on a row. */
  segments?: ReceiptSegment[];

  // Only on the logo. The picture is a PNG data URL, the box is in dots.
  imageSrc?: string;
  imageWidth?: number;
  imageHeight?: number;
  imageScale?: number;
  imageFit?: LogoFit;

  // Only on the barcode.
  barcodeData?: string;
  barcodeType?: ReceiptBarcodeType;
  /** "1" for a bar and "0" for a space, without quiet zones; only for EAN-13 and CODE128. */
  barcodeModules?: string;
  barcodeDisplayText?: string;
  barcodeHeight?: number;
  barcodeModuleWidth?: number;
  barcodeShowHumanReadable?: boolean;
  ean13Layout?: Ean13Layout;
}

/** A receipt laid out line by line: what the printer is sent and what the designer shows. */
export interface ReceiptView {
  charactersPerLine: number;
  paperWidthMm: number;
  topFeedPx: number;
  bottomFeedBeforeCutPx: number;
  lines: ReceiptLine[];
  warnings: string[];
}
