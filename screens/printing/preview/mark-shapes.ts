import { encodeEan13 } from '#common/barcodes/ean13-encoder';
import { isGuardModule } from '#common/barcodes/ean13-layout';
import { alignmentOffset } from '#common/labels/alignment';
import { printedHeight, textWidth } from '#common/labels/label-font';
import {
  type BarsMark,
  EAN13_GUARD_MODULES,
  type LabelMark,
  type QrMark,
  runsUpOrDown,
  type TextMark,
} from '#common/labels/marks';
import { rupeeGlyph } from '#common/labels/rupee-glyph';

/** The printer's capitals hang from the top of their line and take this much of it. */
const CAPITAL_HEIGHT = 0.75;

/** A line of text for SVG. It is stretched to the length that it has in the printer's font. */
export function textShape(mark: TextMark) {
  const { x, y, width, height, font, rotation } = mark;
  const length = textWidth(mark.text, font);
  const turns = {
    N: `translate(${x} ${y})`,
    R: `translate(${x + width} ${y}) rotate(90)`,
    I: `translate(${x + width} ${y + height}) rotate(180)`,
    B: `translate(${x} ${y + height}) rotate(270)`,
  };
  return {
    ...mark,
    length,
    transform: turns[rotation],
    start: alignmentOffset(mark.alignment, runsUpOrDown(rotation) ? height : width, length),
    baseline: CAPITAL_HEIGHT * printedHeight(font),
    size: printedHeight(font),
  };
}

/** An SVG path. Code 128 and QR symbols are look-alikes of the right size, which encode nothing. */
export function inkPath(mark: Exclude<LabelMark, TextMark>): string {
  switch (mark.kind) {
    case 'ground':
      return rectangle(mark.x, mark.y, mark.width, mark.height);
    case 'rupee':
      return cells(mark, rupeeGlyph(mark), 1);
    case 'qr':
      return cells(mark, qrPattern(mark), mark.moduleSize);
    default:
      return bars(mark);
  }
}

function bars({ kind, x, y, width, height, value, moduleWidth }: BarsMark): string {
  const isEan = kind === 'ean13';
  const modules = isEan ? encodeEan13(value).modules : '11'.padStart(width / moduleWidth, '11010011100100010110');
  const overhang = (index: number) => (isEan && isGuardModule(index) ? EAN13_GUARD_MODULES * moduleWidth : 0);
  return Array.from(modules.matchAll(/1/g), ({ index }) =>
    rectangle(x + index * moduleWidth, y, moduleWidth, height + overhang(index)),
  ).join('');
}

/** A finder square in each upper corner and a fixed scatter. */
function qrPattern({ width, moduleSize }: QrMark): string[] {
  const side = width / moduleSize;
  const isDark = (x: number, y: number) => {
    const ring = Math.max(Math.abs(Math.min(x, side - 1 - x) - 3), Math.abs(y - 3));
    return ring <= 4 ? ring !== 2 && ring !== 4 : (x * x * 3 + y * 7 + x * y * 5) % 11 < 5;
  };
  const places = Array.from({ length: side }, (_, place) => place);
  return places.map((y) => places.map((x) => Number(isDark(x, y))).join(''));
}

function cells({ x, y }: { x: number; y: number }, rows: string[], size: number): string {
  return rows
    .flatMap((row, line) =>
      Array.from(row.matchAll(/1+/g), (run) =>
        rectangle(x + run.index * size, y + line * size, run[0].length * size, size),
      ),
    )
    .join('');
}

function rectangle(x: number, y: number, width: number, height: number): string {
  return `M${x} ${y}h${width}v${height}h${-width}z`;
}
