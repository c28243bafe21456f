import { sum } from '../plain-values.ts';
import type { FieldChoice } from './layout.ts';

/** A printer font and the size that is asked of it, in dots. */
export interface LabelFont {
  name: FieldChoice<'fontName'>;
  width: number;
  height: number;
}

/** The scalable font's characters, by their width in percent of the font's. Any other is about as wide as most. */
const SCALABLE_WIDTHS: [string, number][] = [
  [" '|", 25],
  ['/:;Ifijlt{}', 28],
  ['!"(),.[]`r', 33],
  ['Jcksvxyz', 44],
  ['ABCKPSVXY', 56],
  ['DGHNOQRU', 61],
  ['&w', 67],
  ['Mm-', 79],
  ['%@W', 83],
];
const USUAL_WIDTH = 50;

/** The scalable font has no smaller letters. A printer that is asked for smaller ones prints these. */
export const SMALLEST_SCALABLE_DOTS = 10;

/** The other fonts are bitmaps of one pitch, which grow by whole multiples only. */
const BITMAP_CELLS = {
  A: { width: 5, height: 9, gap: 1 },
  B: { width: 7, height: 11, gap: 2 },
  D: { width: 10, height: 18, gap: 2 },
  E: { width: 15, height: 28, gap: 5 },
  F: { width: 13, height: 26, gap: 3 },
  G: { width: 40, height: 60, gap: 8 },
};

export function textWidth(text: string, { name, width }: LabelFont): number {
  const characters = Array.from(text);
  if (name === '0') {
    return (Math.max(width, SMALLEST_SCALABLE_DOTS) * sum(characters, scalableWidth)) / 100;
  }
  const cell = BITMAP_CELLS[name];
  return characters.length * (cell.width + cell.gap) * multiple(width, cell.width);
}

export function printedHeight({ name, height }: LabelFont): number {
  if (name === '0') {
    return Math.max(height, SMALLEST_SCALABLE_DOTS);
  }
  const cell = BITMAP_CELLS[name];
  return cell.height * multiple(height, cell.height);
}

/** Breaks between words where it can. What the last line cannot hold is cut: a printer would print it over that line. */
export function fittedLines(text: string, font: LabelFont, width: number, lineLimit: number): string[] {
  const start = longestStart(text, font, width);
  if (start === text || lineLimit <= 1) {
    return [start.trimEnd()];
  }
  const lastSpace = text.lastIndexOf(' ', start.length);
  const line = lastSpace > 0 ? text.slice(0, lastSpace) : start;
  return [line, ...fittedLines(text.slice(line.length).trimStart(), font, width, lineLimit - 1)];
}

/** At least one character. */
function longestStart(text: string, font: LabelFont, width: number): string {
  let start = '';
  let used = 0;
  for (const character of text) {
    used += textWidth(character, font);
    if (start && used > width) {
      break;
    }
    start += character;
  }
  return start;
}

function scalableWidth(character: string): number {
  return SCALABLE_WIDTHS.find(([characters]) => characters.includes(character))?.[1] ?? USUAL_WIDTH;
}

function multiple(wanted: number, cell: number): number {
  return Math.max(1, Math.round(wanted / cell));
}
