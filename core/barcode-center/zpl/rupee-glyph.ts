const RUPEE_GLYPH_BYTES_PER_ROW = 3;
export const RUPEE_GLYPH_HEIGHT = 26;

/** The printer's fonts have no rupee sign, so it is sent as a one-bit picture, top row first. */
const RUPEE_GLYPH_HEX = [
  '000000 000000 000000 0FFF00 1FFE00 007000 003800 001800 0FFF00',
  '1FFE00 001800 003000 007000 0FE000 0F8000 0E0000 070000 038000',
  '01C000 00E000 007000 003800 001C00 000000 000000 000000',
]
  .join('')
  .replaceAll(' ', '');

export function rupeeGlyphAt(x: number, y: number): string {
  const bytes = RUPEE_GLYPH_BYTES_PER_ROW * RUPEE_GLYPH_HEIGHT;
  return `^FO${x},${y}^GFA,${bytes},${bytes},${RUPEE_GLYPH_BYTES_PER_ROW},${RUPEE_GLYPH_HEX}^FS`;
}
