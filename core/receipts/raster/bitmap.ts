/*
 * Builds one-bit images for a receipt printer and joins them. Pixels become dots by a rule of the
 * caller, the compose functions stamp finished bitmaps beside or below each other into a new one,
 * and the last step puts the printer's command in front of the bytes. Stamping only adds black, so
 * overlapping parts merge, and every dot passes the bounds check of blacken, so a part that sticks
 * out is cut off instead of running into the next row.
 */
import { sum } from '#common/plain-values';
import type { ReceiptAlignment } from '#common/receipts/bill-design';

/** One bit a dot, row by row. The highest bit of a byte is its leftmost dot, and a set bit prints black. */
export interface RasterBitmap {
  width: number;
  height: number;
  data: Uint8Array;
}

export interface RasterRegion {
  x: number;
  bitmap: RasterBitmap;
}

export interface VerticalPart {
  bitmap: RasterBitmap;
  gapBefore: number;
  align?: ReceiptAlignment;
}

/** The raster command counts rows in two bytes. */
export const MAX_RASTER_ROWS = 0xffff;

function rowBytes(width: number): number {
  // Each row starts on a new byte: 12 dots take 2 bytes, and the last 4 bits stay unused.
  return Math.ceil(width / 8);
}

export function blankBitmap(width: number, height: number): RasterBitmap {
  return { width, height, data: new Uint8Array(rowBytes(width) * height) };
}

function isBlack({ width, data }: RasterBitmap, x: number, y: number): boolean {
  // For x = 10 this tests byte 1 of the row with the mask 0x20. There is no bounds check, so x
  // must be inside the width, or the dot of another row could be read.
  return ((data[y * rowBytes(width) + (x >> 3)] ?? 0) & (0x80 >> (x & 7))) !== 0;
}

/** A dot outside the bitmap is dropped. */
export function blacken({ width, height, data }: RasterBitmap, x: number, y: number): void {
  if (x < 0 || x >= width || y < 0 || y >= height) return;
  const index = y * rowBytes(width) + (x >> 3);
  data[index] = (data[index] ?? 0) | (0x80 >> (x & 7));
}

/** A bar hanging from the top edge. */
export function drawBar(bitmap: RasterBitmap, bar: { x: number; width: number; height: number }): void {
  for (let y = 0; y < bar.height; y += 1) {
    for (let x = bar.x; x < bar.x + bar.width; x += 1) blacken(bitmap, x, y);
  }
}

export function stamp(target: RasterBitmap, source: RasterBitmap, left: number, top: number): void {
  for (let y = 0; y < source.height; y += 1) {
    for (let x = 0; x < source.width; x += 1) {
      if (isBlack(source, x, y)) blacken(target, left + x, top + y);
    }
  }
}

export function hasInk({ width, height, data }: RasterBitmap, firstRow = 0, rowCount = height): boolean {
  // Looks at whole bytes instead of dots. Rows past the end are cut off by subarray and so count
  // as blank.
  return data.subarray(firstRow * rowBytes(width), (firstRow + rowCount) * rowBytes(width)).some((byte) => byte !== 0);
}

/** Turns RGBA pixels into dots. The rule is given each pixel's BT.601 luminance and its alpha, both 0 to 255. */
export function thresholdPixels(
  { width, height, data }: { width: number; height: number; data: Uint8ClampedArray },
  printsBlack: (luminance: number, alpha: number) => boolean,
): RasterBitmap {
  const bitmap = blankBitmap(width, height);
  const channel = (index: number): number => data[index] ?? 0;
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      const red = (y * width + x) * 4;
      const luminance = (299 * channel(red) + 587 * channel(red + 1) + 114 * channel(red + 2)) / 1000;
      if (printsBlack(luminance, channel(red + 3))) blacken(bitmap, x, y);
    }
  }
  return bitmap;
}

/** Where content starts in its room; never left of the room. */
export function alignedStart(align: ReceiptAlignment, room: number, content: number): number {
  if (align === 'RIGHT') return Math.max(0, room - content);
  return align === 'CENTER' ? Math.max(0, Math.floor((room - content) / 2)) : 0;
}

export function composeHorizontal(regions: RasterRegion[], width: number): RasterBitmap {
  // As tall as the tallest region. The 1 keeps the row from having no height when there are no
  // regions.
  const row = blankBitmap(Math.max(1, Math.round(width)), Math.max(1, ...regions.map(({ bitmap }) => bitmap.height)));
  for (const { x, bitmap } of regions) stamp(row, bitmap, Math.round(x), 0);
  return row;
}

export function composeVertical(parts: VerticalPart[], width: number, bottomRows: number): RasterBitmap {
  // Gaps are rounded one by one, here for the height and again while placing, so that both agree:
  // three gaps of 1.4 add 3 rows, not 4. A negative gap counts as none.
  const rows = (gap: number): number => Math.max(0, Math.round(gap));
  const height = sum(parts, (part) => rows(part.gapBefore) + part.bitmap.height) + rows(bottomRows);
  const image = blankBitmap(Math.max(1, Math.round(width)), Math.max(1, height));
  let top = 0;
  for (const { bitmap, gapBefore, align = 'CENTER' } of parts) {
    top += rows(gapBefore);
    stamp(image, bitmap, alignedStart(align, image.width, bitmap.width), top);
    top += bitmap.height;
  }
  return image;
}

export function padBitmapVertical(bitmap: RasterBitmap, top: number, bottom: number): RasterBitmap {
  return composeVertical([{ bitmap, gapBefore: top }], bitmap.width, bottom);
}

/** GS v 0, at normal size. */
export function rasterCommand({ width, height, data }: RasterBitmap): Buffer {
  const header = Buffer.of(0x1d, 0x76, 0x30, 0x00, 0, 0, 0, 0);
  // The width is counted in bytes and the height in rows, low byte first: 576 × 300 dots give 48
  // 00 2C 01. A height above MAX_RASTER_ROWS raises here.
  header.writeUInt16LE(rowBytes(width), 4);
  header.writeUInt16LE(height, 6);
  return Buffer.concat([header, data]);
}
