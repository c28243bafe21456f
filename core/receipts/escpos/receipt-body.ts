/*
 * Turns the lines of a receipt view into printer bytes, one line after another. Each line gets its
 * opening spacing and margin, its content, a reset of the text state and its closing margin.
 * Content is a row of segments, raster text, a picture, a barcode or native text; raster text and
 * segment rows fall back to native text when drawing fails, except for the text of a barcode.
 * Every line must leave the printer's text state reset, since the next one builds on it.
 */
import { messageOf } from '#common/failure-text';
import {
  DOTS_PER_CHARACTER,
  type ReceiptLine,
  type ReceiptSegment,
  type ReceiptView,
} from '#common/receipts/receipt-view';
import { characterPitch } from '#common/receipts/printer-font';
import { log } from '#core/logging/log';
import { barcodeBytes } from '../barcodes/barcode-image.ts';
import { padBitmapVertical } from '../raster/bitmap.ts';
import type { LogoPictures } from '../raster/logo-pictures.ts';
import { MONOSPACE_FONT, rasterTextRequest, type RasterTextRenderer } from '../raster/receipt-raster-text-renderer.ts';
import {
  DEFAULT_LINE_SPACING,
  feedDots,
  justify,
  LINE_FEED,
  applyInternalLineSpacing,
  moveTo,
  nativeText,
  NOTHING,
  RESET_TEXT_STATE,
} from './commands.ts';

interface BodyTools {
  encoding: string;
  rasterText: RasterTextRenderer;
  logos: LogoPictures;
}

interface BodyContext extends BodyTools {
  /** The printable width in dots. */
  width: number;
}

/** A segment that prints something, with its region in dots. */
interface PlacedSegment {
  /**
   * Start and width may be fractions of a dot; they are rounded only when drawn or sent.
   */
  segment: ReceiptSegment;
  start: number;
  width: number;
}

/** The bytes of a view's lines. The body never cuts, and feeds only for the margins of its own lines. */
export function receiptBody(view: ReceiptView, tools: BodyTools): Buffer {
  const context = { ...tools, width: view.charactersPerLine * DOTS_PER_CHARACTER };
  const lines = view.lines.flatMap((line) => lineBytes(line, context));
  // Leaves the printer with its normal text and line spacing for the feeds and the cut that
  // follow, and for the next copy.
  return Buffer.concat([...lines, RESET_TEXT_STATE, DEFAULT_LINE_SPACING]);
}

function lineBytes(line: ReceiptLine, context: BodyContext): Buffer[] {
  // These two roles carry their margins as blank rows inside the image; feeding them here as well
  // would double the space.
  const hasMarginsInImage = line.role === 'barcode' || line.role === 'barcodeText';
  const margin = (dots: number): Buffer => (hasMarginsInImage ? NOTHING : feedDots(dots));
  // Only an explicit false marks a line as inside a block, so a line without the flags opens and
  // closes itself. Within a block the margins are fed once, and the line spacing set by its first
  // line holds until its last.
  const opening =
    line.blockFirst === false ? [] : [DEFAULT_LINE_SPACING, margin(line.topMargin), applyInternalLineSpacing(line)];
  const closing = line.blockLast === false ? [] : [DEFAULT_LINE_SPACING, margin(line.bottomMargin)];
  // The reset keeps bold, size and alignment from running on into the next line.
  return [...opening, ...contentBytes(line, context), RESET_TEXT_STATE, ...closing];
}

function contentBytes(line: ReceiptLine, context: BodyContext): Buffer[] {
  if (line.segments) return [renderSegments(line.segments, context), LINE_FEED];
  const content = singleContent(line, context);
  // A line without content, such as a logo with no picture, gets no line feed and so leaves no
  // empty row.
  return content ? [justify(line.align), content, LINE_FEED] : [justify(line.align)];
}

function singleContent(line: ReceiptLine, context: BodyContext): Buffer | undefined {
  // Tested first, so a line marked for raster text is drawn as text even if it also has a picture
  // or barcode data.
  if (line.rasterText) return renderRasterLine(line, context);
  if (line.imageSrc) return context.logos.imageRaster(line);
  if (line.barcodeData) return barcodeBytes(line, context.width, context.rasterText);
  return nativeText(line, context.encoding);
}

function renderRasterLine(line: ReceiptLine, { width, rasterText, encoding }: BodyContext): Buffer {
  const request = rasterTextRequest(line, width);
  // Stands outside the try below: a failure here is raised to the caller of receiptBody and not
  // replaced by native text.
  if (line.role === 'barcodeText') {
    const bitmap = rasterText.renderTextElementBitmap({ ...request, fontFamily: MONOSPACE_FONT });
    return rasterText.toEscPos(padBitmapVertical(bitmap, line.topMargin, line.bottomMargin));
  }
  try {
    // Caching is requested only for texts that repeat; the others can differ from receipt to
    // receipt and would seldom be found again.
    const isSameOnEveryReceipt = line.role === 'shopName' || line.role === 'policyTitle';
    return rasterText.toEscPos(rasterText.renderTextElementBitmap({ ...request, cache: isSameOnEveryReceipt }));
  } catch (failure) {
    log.warn(`[Receipt] Raster text failed for ${line.role}; using native ESC/POS fallback.`, {
      elementId: line.role,
      text: line.text,
      requestedFontSize: line.size,
      regionWidth: width,
      error: messageOf(failure),
      fallbackUsed: true,
    });
    return nativeText(line, encoding);
  }
}

/** One raster segment turns its whole row into an image. */
function renderSegments(segments: ReceiptSegment[], context: BodyContext): Buffer {
  const placed = placeSegments(segments, context.width);
  const elementIds = segments.filter((segment) => segment.rasterText).map((segment) => segment.role);
  // The native path is taken directly only when no segment of the row asks for raster text.
  if (elementIds.length === 0) return renderNativeSegments(placed, context.encoding);
  try {
    return renderRasterSegments(placed, context);
  } catch (failure) {
    const details = { elementIds, error: messageOf(failure), fallbackUsed: true };
    log.warn('[Receipt] Raster segment row failed; using native ESC/POS fallback.', details);
    return renderNativeSegments(placed, context.encoding);
  }
}

function placeSegments(segments: ReceiptSegment[], rowWidth: number): PlacedSegment[] {
  const placed: PlacedSegment[] = [];
  let percentBefore = 0;
  for (const segment of segments) {
    // For a row of 576 dots split 50, 30 and 20 percent, the regions start at 0, 288 and 460.8 and
    // are 288, 172.8 and 115.2 wide.
    const region = { start: (rowWidth * percentBefore) / 100, width: (rowWidth * segment.widthPercent) / 100 };
    if (segment.visible && segment.text) placed.push({ segment, ...region });
    // Hidden and empty segments are counted too, so the columns after them keep their place.
    percentBefore += segment.widthPercent;
  }
  return placed;
}

function renderRasterSegments(placed: PlacedSegment[], { width: rowWidth, rasterText }: BodyContext): Buffer {
  // Caught in renderSegments, where the native path then yields no bytes; contentBytes still adds
  // the line feed, so the row prints blank.
  if (placed.length === 0) throw new Error('No valid raster regions were produced.');
  // Each start is rounded from its exact value, 460.8 to 461, so rounding errors do not add up
  // across the row.
  const regions = placed.map(({ segment, start, width }) => ({
    x: Math.round(start),
    bitmap: rasterText.renderTextElementBitmap(rasterTextRequest(segment, Math.round(width))),
  }));
  return rasterText.toEscPos(rasterText.composeHorizontal(regions, rowWidth));
}

function renderNativeSegments(placed: PlacedSegment[], encoding: string): Buffer {
  // The moves are absolute and no line feed is sent between segments, so all of them land on the
  // same printed row. The reset before each one keeps the style of its neighbour out.
  return Buffer.concat(
    placed.flatMap((region) => [RESET_TEXT_STATE, moveTo(textStart(region)), nativeText(region.segment, encoding)]),
  );
}

function textStart({ segment, start, width }: PlacedSegment): number {
  // Ten characters of 12 dots in a region of 172.8 leave 52.8 spare. With a start of 288, right
  // alignment begins at 340.8 and centring at 314.4. Text wider than its region makes the spare
  // width negative and begins further left, though moveTo stops at 0.
  const spareWidth = width - Array.from(segment.text).length * characterPitch(segment);
  if (segment.align === 'RIGHT') return start + spareWidth;
  return segment.align === 'CENTER' ? start + spareWidth / 2 : start;
}
