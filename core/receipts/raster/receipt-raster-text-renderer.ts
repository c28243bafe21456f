/*
 * Draws a single line of text into a bitmap as wide as its region. A request is first normalized,
 * which also makes it the key of the cache; the text is then measured part by part, drawn black on
 * white and turned into dots. Measuring and drawing share one scratch surface, so its pixels must
 * be read before anything else asks for a surface. A failure is logged and raised again, which
 * leaves it to the caller what to print instead.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { messageOf } from '#common/failure-text';
import { finiteNumber, sum, trimmedText } from '#common/plain-values';
import type { ReceiptAlignment, ReceiptFontWeight } from '#common/receipts/bill-design';
import { RASTER_LINE_HEIGHT } from '#common/receipts/printer-font';
import type { PrintedText } from '#common/receipts/receipt-view';
import { log } from '#core/logging/log';
import { composeHorizontal, rasterCommand, thresholdPixels, type RasterBitmap, type RasterRegion } from './bitmap.ts';
import { DRAWING_BACKEND, scratchSurface } from './drawing.ts';

export const MONOSPACE_FONT = 'Courier New, monospace';

const DEFAULT_FONT = 'Arial, sans-serif';
const INK_THRESHOLD = 180;

/** The letters of many scripts join, stack or run to the left, so a text in them is drawn as a whole. */
const DRAWN_AT_ONCE = /[\u0300-\u{10ffff}]+(?: +[\u0300-\u{10ffff}]+)*|./gsu;

interface RasterTextRequest {
  /** Only names the entry in the log. */
  elementId: string;
  text: string;
  fontSizePx: number;
  fontWeight: ReceiptFontWeight;
  alignment: ReceiptAlignment;
  availableWidth: number;
  letterSpacing?: number;
  fontFamily?: string;
  paddingTop?: number;
  paddingBottom?: number;
  /**
   * Whether the bitmap is kept for an equal request. It then stays as long as the renderer does.
   */
  cache: boolean;
}

type NormalizedRequest = Required<RasterTextRequest>;

/** What a receipt needs of whoever draws its text. */
export interface RasterTextRenderer {
  renderTextElementBitmap(request: RasterTextRequest): RasterBitmap;
  composeHorizontal(regions: RasterRegion[], width: number): RasterBitmap;
  toEscPos(bitmap: RasterBitmap): Buffer;
}

/** Draws text at any pixel size, where the printer's own fonts come in four sizes only. */
export class ReceiptRasterTextRenderer implements RasterTextRenderer {
  /**
   * Joining bitmaps and making the command need no fonts, so both still work in a renderer that
   * cannot draw text.
   */
  readonly composeHorizontal = composeHorizontal;
  readonly toEscPos = rasterCommand;
  private readonly cache = new Map<string, RasterBitmap>();

  renderTextElementBitmap(given: RasterTextRequest): RasterBitmap {
    const request = normalized(given);
    // Covers every field, elementId included, so the same text under another id is drawn anew. A
    // hit returns the kept bitmap itself, which a caller must therefore not draw into.
    const key = JSON.stringify(request);
    const cached = this.cache.get(key);
    if (cached) return cached;
    try {
      checkRequest(given);
      const bitmap = drawText(request);
      if (request.cache) this.cache.set(key, bitmap);
      log.debug('[ReceiptRasterText]', diagnostics(request, bitmap.height, true));
      return bitmap;
    } catch (exception) {
      // The font size may be the very value that failed the check, so it is made finite before the
      // height is computed from it.
      const entry = diagnostics(request, Math.ceil(finiteNumber(request.fontSizePx) * RASTER_LINE_HEIGHT), false);
      log.error('[ReceiptRasterText]', { ...entry, error: messageOf(exception), exception });
      throw exception;
    }
  }
}

/** The request that draws a line or a segment in its own style. */
export function rasterTextRequest(element: PrintedText & { role: string }, availableWidth: number): RasterTextRequest {
  return {
    elementId: element.role,
    text: element.text,
    fontSizePx: element.size,
    fontWeight: element.bold ? 'BOLD' : 'NORMAL',
    alignment: element.align,
    availableWidth,
    letterSpacing: element.letterSpacing,
    cache: false,
  };
}

/** Whether the text can be drawn whole, with the blank column that it keeps at one edge. */
export function fitsItsRegion(given: RasterTextRequest): boolean {
  const request = normalized(given);
  // The size of the surface has no influence on the measured width, so one dot is enough. With the
  // blank column, a text of 383.5 dots does not fit a region of 384.
  return measure(surfaceFor(request, 1, 1), request).width + 1 <= request.availableWidth;
}

function checkRequest({ text, fontSizePx, availableWidth }: RasterTextRequest): void {
  if (!trimmedText(text)) throw new Error('Raster text is empty.');
  if (finiteNumber(fontSizePx) <= 0) throw new Error(`Invalid raster font size: ${fontSizePx}.`);
  // Checked after rounding, as the width is used: 0.4 would leave a region without columns.
  if (Math.round(finiteNumber(availableWidth)) <= 0) throw new Error(`Invalid raster region width: ${availableWidth}.`);
}

function normalized(request: RasterTextRequest): NormalizedRequest {
  const atLeastZero = (value: number | undefined): number => Math.max(0, finiteNumber(value));
  return {
    ...request,
    availableWidth: Math.round(request.availableWidth),
    letterSpacing: atLeastZero(request.letterSpacing),
    fontFamily: trimmedText(request.fontFamily) || DEFAULT_FONT,
    paddingTop: Math.round(atLeastZero(request.paddingTop)),
    paddingBottom: Math.round(atLeastZero(request.paddingBottom)),
  };
}

function drawText(request: NormalizedRequest): RasterBitmap {
  const width = request.availableWidth;
  // Follows from the font size and not from the letters, so texts of one size and padding are
  // equally high.
  const height = Math.ceil(request.fontSizePx * RASTER_LINE_HEIGHT) + request.paddingTop + request.paddingBottom;
  const surface = surfaceFor(request, width, height);
  surface.fillStyle = 'white';
  surface.fillRect(0, 0, width, height);
  surface.fillStyle = 'black';

  const text = measure(surface, request);
  // The ascent of this very text puts its highest letter right below the top padding. Rounding up
  // keeps that letter from losing its top row.
  const baseline = request.paddingTop + Math.ceil(surface.measureText(request.text).actualBoundingBoxAscent);
  // A centred or right-aligned text that is too wide starts at the left edge, so only its end is
  // lost.
  let x = Math.max(0, startOf(request.alignment, width - text.width));
  for (const { part, advance } of text.parts) {
    surface.fillText(part, x, baseline);
    x += advance + request.letterSpacing;
  }
  return thresholdPixels(surface.getImageData(0, 0, width, height), printsBlackOverWhite);
}

function surfaceFor(request: NormalizedRequest, width: number, height: number): SKRSContext2D {
  const surface = scratchSurface(width, height);
  // Set after the surface has its size, because resizing a canvas resets its font and its other
  // state.
  surface.font = `${request.fontWeight === 'BOLD' ? 700 : 400} ${request.fontSizePx}px ${request.fontFamily}`;
  surface.textBaseline = 'alphabetic';
  return surface;
}

function measure(surface: SKRSContext2D, { text, letterSpacing }: NormalizedRequest) {
  const parts = Array.from(text.matchAll(DRAWN_AT_ONCE), ([part]) => ({
    part,
    advance: surface.measureText(part).width,
  }));
  // Spacing goes between the parts only: three parts of 10 dots with a spacing of 2 are 34 wide.
  return { parts, width: sum(parts, ({ advance }) => advance) + (parts.length - 1) * letterSpacing };
}

function startOf(alignment: ReceiptAlignment, spareWidth: number): number {
  if (alignment === 'CENTER') return spareWidth / 2;
  // One column stays blank at the edge. On the right, a text of 100 dots in a region of 384 starts
  // at 283 and ends before the last column.
  return alignment === 'RIGHT' ? spareWidth - 1 : 1;
}

function printsBlackOverWhite(luminance: number, alpha: number): boolean {
  // Lays the pixel over white before comparing. Black with an alpha of 128 becomes 127 and prints;
  // with 64 it becomes 191 and does not.
  return 255 + ((luminance - 255) * alpha) / 255 < INK_THRESHOLD;
}

function diagnostics(request: NormalizedRequest, computedHeight: number, success: boolean): object {
  return {
    elementId: request.elementId,
    text: request.text,
    requestedFontSize: request.fontSizePx,
    regionWidth: request.availableWidth,
    computedWidth: request.availableWidth,
    computedHeight,
    fontFamily: request.fontFamily,
    rendererBackend: DRAWING_BACKEND,
    success,
    fallbackUsed: !success,
  };
}
