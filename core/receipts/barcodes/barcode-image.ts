/*
 * Turns the barcode of a receipt line into printer bytes. The first attempt draws one image with
 * margins, symbol and text; if that fails, a line with modules is sent as the bare symbol, and a
 * line without them goes to the printer's own barcode commands. Both image paths share one
 * function for the symbol, which draws either an EAN-13 layout or plain bars.
 */
import { messageOf } from '#common/failure-text';
import { clamp } from '#common/plain-values';
import { DEFAULT_BARCODE_STYLE } from '#common/receipts/design-defaults';
import type { ReceiptLine } from '#common/receipts/receipt-view';
import { log } from '#core/logging/log';
import { blankBitmap, composeVertical, drawBar, type RasterBitmap, type VerticalPart } from '../raster/bitmap.ts';
import type { RasterTextRenderer } from '../raster/receipt-raster-text-renderer.ts';
import { ean13Bitmap } from './ean13-image.ts';
import { encodeReceiptBarcode, QUIET_ZONE_MODULES } from './receipt-barcode-encoder.ts';

const { barcodeHeight: DEFAULT_BAR_HEIGHT, barcodeModuleWidth: DEFAULT_MODULE_WIDTH } = DEFAULT_BARCODE_STYLE;

/** A barcode prints as an image wherever it can: a printer without a barcode mode may halt the job at that command. */
export function barcodeBytes(line: ReceiptLine, printableWidth: number, renderer: RasterTextRenderer): Buffer {
  try {
    return renderBarcodeRaster(line, printableWidth, renderer);
  } catch (failure) {
    log.warn('[Receipt] Barcode raster failed; using authoritative barcode fallback.', { error: messageOf(failure) });
  }
  // This image has no margins and no separate text beneath it; only an EAN-13 symbol still brings
  // its digits along.
  if (line.barcodeModules) return renderer.toEscPos(symbolBitmap(line, renderer));
  return encodeReceiptBarcode(
    line.barcodeType ?? 'CODE128',
    line.barcodeData ?? '',
    line.barcodeHeight ?? DEFAULT_BAR_HEIGHT,
    line.barcodeModuleWidth ?? DEFAULT_MODULE_WIDTH,
    line.barcodeShowHumanReadable ?? false,
  );
}

/** The whole element as one image: its margins, the symbol and the text beneath it. */
function renderBarcodeRaster(line: ReceiptLine, printableWidth: number, renderer: RasterTextRenderer): Buffer {
  const parts: VerticalPart[] = [
    { bitmap: symbolBitmap(line, renderer), gapBefore: line.topMargin, align: line.align },
  ];
  // An EAN-13 symbol already contains its digits, so text is added only for the other symbologies.
  if (!line.ean13Layout && line.barcodeShowHumanReadable && line.barcodeDisplayText) {
    const bitmap = renderer.renderTextElementBitmap({
      elementId: 'barcodeHumanReadable',
      text: line.barcodeDisplayText,
      fontSizePx: 10,
      fontWeight: 'NORMAL',
      alignment: 'CENTER',
      availableWidth: printableWidth,
      letterSpacing: 0,
      cache: false,
    });
    parts.push({ bitmap, gapBefore: 2 });
  }
  // The margins must be part of the image, because the receipt body feeds no paper for the margins
  // of a barcode line.
  return renderer.toEscPos(composeVertical(parts, printableWidth, line.bottomMargin));
}

function symbolBitmap(line: ReceiptLine, renderer: RasterTextRenderer): RasterBitmap {
  const { barcodeModules, barcodeHeight = DEFAULT_BAR_HEIGHT, barcodeModuleWidth = DEFAULT_MODULE_WIDTH } = line;
  // Raised for symbologies that have no modules; barcodeBytes catches it and ends at the printer's
  // commands.
  if (!barcodeModules) throw new Error('Barcode modules are unavailable for receipt barcode.');
  if (line.ean13Layout) return ean13Bitmap(line.ean13Layout, line.barcodeShowHumanReadable ?? false, renderer);
  // A height of 10 becomes 24 and one of 300 becomes 255. An EAN-13 symbol takes its size from its
  // layout instead.
  return barcodeBitmap(barcodeModules, clamp(barcodeHeight, 24, 255), barcodeModuleWidth);
}

function barcodeBitmap(modules: string, height: number, moduleWidth: number): RasterBitmap {
  // The quiet zone is counted on both sides: 90 modules of 2 dots give (90 + 20) * 2 = 220 dots.
  const image = blankBitmap((modules.length + 2 * QUIET_ZONE_MODULES) * moduleWidth, height);
  // Neighbouring ones join into a wider bar: '11' at the start, with 2 dots a module, fills dots
  // 20 to 23.
  for (const { index } of modules.matchAll(/1/g)) {
    drawBar(image, { x: (QUIET_ZONE_MODULES + index) * moduleWidth, width: moduleWidth, height });
  }
  return image;
}
