/*
 * Draws an EAN-13 symbol from a computed layout: the bars first, then the digit groups beneath
 * them. Each group is rendered with the monospace font, and falls back on its own to digits
 * enlarged from a small built-in grid when the font fails or leaves no ink. The finished image is
 * checked for ink in the text rows before it is returned.
 */
import type { Ean13Layout } from '#common/barcodes/ean13-layout';
import { messageOf } from '#common/failure-text';
import { log } from '#core/logging/log';
import {
  alignedStart,
  blacken,
  blankBitmap,
  drawBar,
  hasInk,
  padBitmapVertical,
  stamp,
  type RasterBitmap,
} from '../raster/bitmap.ts';
import { MONOSPACE_FONT, type RasterTextRenderer } from '../raster/receipt-raster-text-renderer.ts';

type DigitGroup = Ean13Layout['digits'][number];

/**
 * Blank rows below the digits, added to the height only when digits are shown.
 */
const ROWS_UNDER_DIGITS = 4;

/** The digits 0 to 9 on a grid of three columns by five rows, for a computer that cannot draw a font. */
const DIGIT_GRIDS = [
  ['111', '101', '101', '101', '111'],
  ['010', '110', '010', '010', '111'],
  ['111', '001', '111', '100', '111'],
  ['111', '001', '111', '001', '111'],
  ['101', '101', '111', '001', '001'],
  ['111', '100', '111', '001', '111'],
  ['111', '100', '111', '101', '111'],
  ['111', '001', '010', '010', '010'],
  ['111', '101', '111', '101', '111'],
  ['111', '101', '111', '001', '111'],
];

export function ean13Bitmap(layout: Ean13Layout, showDigits: boolean, renderer: RasterTextRenderer): RasterBitmap {
  const groups = (showDigits ? layout.digits : []).map((group) => ({
    x: group.x,
    bitmap: ean13TextBitmap(group, layout, renderer),
  }));
  const textTop = layout.barHeight + layout.textGap;
  // The 0 covers hidden digits: Math.max of an empty list alone would be -Infinity.
  const textRows = Math.max(0, ...groups.map(({ bitmap }) => bitmap.height));
  // The guard bars and the text must both fit. With bars of 60, a gap of 2, text of 14 and guard
  // bars of 66, the height is max(66, 60 + 2 + 14 + 4) = 80; without digits it is 66.
  const height = Math.max(layout.guardBarHeight, showDigits ? textTop + textRows + ROWS_UNDER_DIGITS : 0);

  const image = blankBitmap(layout.width, height);
  for (const bar of layout.bars) drawBar(image, bar);
  for (const { x, bitmap } of groups) stamp(image, bitmap, x, textTop);
  if (showDigits && !hasInk(image, textTop, textRows)) {
    throw new Error('EAN-13 human-readable digits produced no raster pixels below the barcode bars.');
  }
  return image;
}

function ean13TextBitmap(group: DigitGroup, layout: Ean13Layout, renderer: RasterTextRenderer): RasterBitmap {
  const elementId = 'ean13Digits';
  try {
    const bitmap = renderer.renderTextElementBitmap({
      elementId,
      text: group.text,
      fontSizePx: layout.textHeight,
      fontWeight: layout.textWeight,
      alignment: group.align,
      availableWidth: group.width,
      letterSpacing: 0,
      fontFamily: MONOSPACE_FONT,
      paddingTop: layout.textPadding,
      paddingBottom: layout.textPadding,
      cache: false,
    });
    // A font can draw nothing without raising an error, so a blank result is made a failure and
    // takes the same fallback.
    if (!hasInk(bitmap)) throw new Error('EAN-13 scalable raster font produced no visible pixels.');
    return bitmap;
  } catch (failure) {
    log.error('[Receipt] EAN-13 scalable text raster failed; continuing with the safe embedded bitmap fallback.', {
      elementId,
      value: group.text,
      error: messageOf(failure),
    });
    // The fallback is drawn without padding and gets here what the renderer was asked to add, so
    // the digits stay at the same height.
    return padBitmapVertical(ean13DigitFallback(group, layout), layout.textPadding, layout.textPadding);
  }
}

function ean13DigitFallback({ text, width, align }: DigitGroup, { textHeight, textWeight }: Ean13Layout): RasterBitmap {
  const image = blankBitmap(width, textHeight);
  // Keeps the 3 to 5 proportion of the grid: a text height of 20 gives digits 12 wide with gaps of
  // 4. Below 3 dots a grid column would be lost.
  const glyphWidth = Math.max(3, Math.round((textHeight * 3) / 5));
  const gap = Math.max(1, Math.round(glyphWidth / 3));
  // The last digit has no gap after it: six digits of 12 with gaps of 4 take 6 * 16 - 4 = 92 dots.
  const start = alignedStart(align, width, text.length * (glyphWidth + gap) - gap);

  // A letter becomes NaN, finds no grid and leaves its place blank.
  for (const [position, digit] of Array.from(text, Number).entries()) {
    const left = start + position * (glyphWidth + gap);
    for (let y = 0; y < textHeight; y += 1) {
      // Scales the dot row down to one of five grid rows: at a height of 20, y 0 to 3 read row 0
      // and y 19 reads row 4.
      const gridRow = DIGIT_GRIDS[digit]?.[Math.floor((y * 5) / textHeight)];
      for (let x = 0; x < glyphWidth; x += 1) {
        if (gridRow?.[Math.floor((x * 3) / glyphWidth)] !== '1') continue;
        blacken(image, left + x, y);
        // Bold thickens each stroke by one dot to the right; the gap of at least one dot takes it
        // up between digits.
        if (textWeight === 'BOLD') blacken(image, left + x + 1, y);
      }
    }
  }
  return image;
}
