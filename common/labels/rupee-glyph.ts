export const RUPEE_GLYPH_SIZE = { width: 24, height: 26 };

/** The printer's fonts have no rupee sign, so it is sent as a one-bit picture, top row first. */
const RUPEE_GLYPH_ROWS = [
  '000000 000000 000000 0FFF00 1FFE00 007000 003800 001800 0FFF00',
  '1FFE00 001800 003000 007000 0FE000 0F8000 0E0000 070000 038000',
  '01C000 00E000 007000 003800 001C00 000000 000000 000000',
]
  .flatMap((rows) => rows.split(' '))
  .map((row) => Number.parseInt(row, 16).toString(2).padStart(RUPEE_GLYPH_SIZE.width, '0'));

/** The sign at a size in dots, as rows of "1" for black and "0" for white. */
export function rupeeGlyph({ width, height }: { width: number; height: number }): string[] {
  return Array.from({ length: height }, (_, y) => {
    const row = RUPEE_GLYPH_ROWS[Math.floor((y * RUPEE_GLYPH_SIZE.height) / height)] ?? '';
    return Array.from({ length: width }, (_, x) => row[Math.floor((x * RUPEE_GLYPH_SIZE.width) / width)]).join('');
  });
}
