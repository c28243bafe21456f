import { roundWithin } from './printer-dots.ts';

/** The room that the rupee glyph takes before a price, in dots. */
export const RUPEE_GLYPH_WIDTH = 20;
export const DEFAULT_CURRENCY_GAP = 2;

/** A digit of the scalable font is about this wide, in percent of the font's nominal width. */
const DIGIT_WIDTH_PERCENT = 65;

interface PriceMetrics {
  fontWidth: number;
  fontHeight: number;
  /** The width set aside for the digits. */
  numberWidth: number;
  gap: number;
  totalWidth: number;
}

/** Shrinks the font until glyph, gap and digits fit the available width. */
export function priceMetrics(
  amount: number,
  availableWidth: number,
  preferredFontWidth: number,
  preferredFontHeight: number,
  preferredGap = DEFAULT_CURRENCY_GAP,
  glyphWidth = RUPEE_GLYPH_WIDTH,
): PriceMetrics {
  const digits = String(Math.round(amount)).length;
  const widthOfDigits = (fontWidth: number) => Math.ceil((digits * fontWidth * DIGIT_WIDTH_PERCENT) / 100);
  const gap = roundWithin(preferredGap, 0, 99);
  const preferred = Math.max(1, widthOfDigits(preferredFontWidth));
  const available = Math.max(1, availableWidth - glyphWidth - gap);
  const fitted = (size: number) => Math.max(1, Math.floor((size * Math.min(available, preferred)) / preferred));

  const fontWidth = fitted(preferredFontWidth);
  const numberWidth = Math.min(available, widthOfDigits(fontWidth));
  return {
    fontWidth,
    fontHeight: fitted(preferredFontHeight),
    numberWidth,
    gap,
    totalWidth: glyphWidth + gap + numberWidth,
  };
}
