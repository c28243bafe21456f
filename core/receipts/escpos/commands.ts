/*
 * Builds the ESC/POS byte sequences from which a receipt is put together. Fixed commands are
 * constants; those with an amount come from functions that round and bound it first, because a
 * byte in a buffer keeps only its low eight bits. A feed of nothing is an empty buffer, so callers
 * can concatenate results without testing them.
 */
import { clamp, finiteNumber } from '#common/plain-values';
import type { ReceiptAlignment } from '#common/receipts/bill-design';
import { linePitch, printerFont } from '#common/receipts/printer-font';
import { isUtf8 } from '#common/receipts/printing-configuration';
import type { PrintedText, ReceiptLine } from '#common/receipts/receipt-view';

const ESC = 0x1b;
const GS = 0x1d;

export const NOTHING = Buffer.alloc(0);
export const LINE_FEED = Buffer.of(0x0a);
export const INITIALIZE = Buffer.of(ESC, 0x40);
export const DEFAULT_LINE_SPACING = Buffer.of(ESC, 0x32);
/** A pulse on connector pin 2: 50 ms on, 500 ms off. */
export const DRAWER_KICK = Buffer.of(ESC, 0x70, 0, 25, 250);
export const FULL_CUT = Buffer.of(GS, 0x56, 0);
export const PARTIAL_CUT = Buffer.of(GS, 0x56, 1);

/**
 * Evaluated while the module loads. The functions it calls are hoisted, but ESC and GS must
 * already be set above it.
 */
export const RESET_TEXT_STATE = Buffer.concat([
  justify('LEFT'),
  textStyle({ size: 12, bold: false, letterSpacing: 0 }),
]);

export function justify(align: ReceiptAlignment): Buffer {
  // An alignment not in the list gives -1, which is raised to 0 and prints at the left.
  return Buffer.of(ESC, 0x61, Math.max(0, ['LEFT', 'CENTER', 'RIGHT'].indexOf(align)));
}

export function feedDots(dots: number, most = 255): Buffer {
  return feed(0x4a, dots, most);
}

export function feedLines(lines: number, most: number): Buffer {
  return feed(0x64, lines, most);
}

function feed(command: number, amount: number, most: number): Buffer {
  // With a limit of 255, 300 becomes 255; -5 and 0.4 become 0 and send no command.
  const whole = clamp(Math.round(finiteNumber(amount)), 0, most);
  return whole > 0 ? Buffer.of(ESC, command, whole) : NOTHING;
}

export function applyInternalLineSpacing(line: ReceiptLine): Buffer {
  return Buffer.of(ESC, 0x33, clamp(linePitch(line), 1, 255));
}

/** In dots from the left edge. */
export function moveTo(x: number): Buffer {
  const dots = Math.max(0, Math.round(x));
  // The low byte goes first: 300 dots are sent as 44 and 1, since 256 + 44 = 300.
  return Buffer.of(ESC, 0x24, dots & 0xff, dots >> 8);
}

export function nativeText(printed: PrintedText, encoding: string): Buffer {
  return Buffer.concat([textStyle(printed), encode(printed.text, encoding)]);
}

function textStyle({ size, bold, letterSpacing }: Pick<PrintedText, 'size' | 'bold' | 'letterSpacing'>): Buffer {
  // The scales count from 0, so widthScale 1 is double width. A spacing of 5 is then sent as
  // floor(5 / 2) = 2, which prints as 4 dots.
  const { fontB, widthScale, heightScale } = printerFont(size);
  // The printer enlarges the spacing together with the characters.
  const spacing = Math.floor(Math.round(letterSpacing) / (widthScale + 1));
  return Buffer.concat([
    Buffer.of(ESC, 0x45, bold ? 1 : 0),
    Buffer.of(ESC, 0x4d, fontB ? 1 : 0),
    Buffer.of(GS, 0x21, widthScale * 16 + heightScale),
    Buffer.of(ESC, 0x20, spacing),
  ]);
}

/** No character of a name may reach the printer as a command byte: it could open the drawer or cut the paper. */
function encode(text: string, encoding: string): Buffer {
  // Each control character becomes one space, so the character count used for placing text stays
  // the same.
  const printable = text.replace(/[\u0000-\u001f\u007f]/g, ' ');
  if (isUtf8(encoding)) return Buffer.from(printable, 'utf8');
  // With the u flag an emoji is one character and becomes one question mark, not two.
  return Buffer.from(printable.replace(/[^\u0000-\u00ff]/gu, '?'), 'latin1');
}
