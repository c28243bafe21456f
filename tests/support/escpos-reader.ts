import { readBarcodesIn } from './barcode-reader.ts';

/** A raster image, one text of "#" (black) and "." (white) for each row of dots. */
type DotRows = string[];

interface EscPosCommand {
  /** "TEXT", "LF", or the command as the manuals write it, such as "ESC J" or "GS V". */
  name: string;
  /** What follows the command's name; for "TEXT" the text's own bytes. */
  data: Buffer;
}

const PREFIXES = new Map([
  [0x1b, 'ESC'],
  [0x1d, 'GS'],
]);

const ONE_BYTE_COMMANDS = 'ESC 3,ESC J,ESC d,ESC a,ESC E,ESC M,ESC SP,GS !,GS V,GS h,GS w,GS H'.split(',');
const ARGUMENT_COUNTS = new Map<string, number>([
  ['ESC @', 0],
  ['ESC 2', 0],
  ['ESC $', 2],
  ['ESC p', 3],
  ...ONE_BYTE_COMMANDS.map((name) => [name, 1] as const),
]);

/** Walks a stream as a printer does, since image data can look like any command. Raises at a byte it does not know. */
function readEscPos(stream: Buffer): EscPosCommand[] {
  const commands: EscPosCommand[] = [];
  let rest = stream;
  while (rest.length > 0) {
    const { name, start, length } = nextCommand(rest);
    if (start + length > rest.length) throw new Error(`The stream ends inside ${name}.`);
    commands.push({ name, data: rest.subarray(start, start + length) });
    rest = rest.subarray(start + length);
  }
  return commands;
}

function nextCommand(bytes: Buffer): { name: string; start: number; length: number } {
  const first = bytes.readUInt8(0);
  if (first === 0x0a) return { name: 'LF', start: 1, length: 0 };
  if (first >= 0x20) {
    const end = bytes.findIndex((byte) => byte < 0x20);
    return { name: 'TEXT', start: 0, length: end < 0 ? bytes.length : end };
  }
  const name = `${PREFIXES.get(first) ?? first} ${bytes.toString('latin1', 1, 2).replace(' ', 'SP')}`;
  return { name, start: 2, length: argumentCount(name, bytes.subarray(2)) };
}

function argumentCount(name: string, data: Buffer): number {
  if (name === 'GS v') return 6 + data.readUInt16LE(2) * data.readUInt16LE(4);
  if (name === 'GS k') return data.readUInt8(0) >= 65 ? 2 + data.readUInt8(1) : data.indexOf(0, 1) + 1;
  const count = ARGUMENT_COUNTS.get(name);
  if (count === undefined) throw new Error(`Unknown command ${name}.`);
  return count;
}

/** The arguments of every command of that name, in hexadecimal. */
export function argumentsOf(stream: Buffer, commandName: string): string[] {
  return readEscPos(stream).flatMap(({ name, data }) => (name === commandName ? [data.toString('hex')] : []));
}

/** The lines printed in the printer's own fonts, with " | " between the columns of a row. */
export function printedLines(stream: Buffer, encoding: BufferEncoding = 'utf8'): string[] {
  const lines: string[][] = [[]];
  for (const { name, data } of readEscPos(stream)) {
    if (name === 'LF') lines.push([]);
    if (name === 'TEXT') lines.at(-1)?.push(data.toString(encoding));
  }
  return lines.map((texts) => texts.join(' | ')).filter(Boolean);
}

export function printedImages(stream: Buffer): DotRows[] {
  return readEscPos(stream).flatMap(({ name, data }) => (name === 'GS v' ? [dotRows(data)] : []));
}

function dotRows(data: Buffer): DotRows {
  const rowBytes = data.readUInt16LE(2);
  return Array.from({ length: data.readUInt16LE(4) }, (_, row) => {
    const bytes = data.subarray(6 + row * rowBytes, 6 + (row + 1) * rowBytes);
    const bits = Array.from(bytes, (byte) => byte.toString(2).padStart(8, '0')).join('');
    return bits.replaceAll('1', '#').replaceAll('0', '.');
  });
}

/** What a scanner reads from the stream's images. */
export async function scannedBarcodes(stream: Buffer): Promise<string[]> {
  const values: string[] = [];
  for (const rows of printedImages(stream)) {
    const header = Buffer.from(`P5 ${rows[0]?.length} ${rows.length} 255\n`);
    const greys = Buffer.from(Array.from(rows.join(''), (dot) => (dot === '#' ? 0 : 255)));
    const found = await readBarcodesIn(Buffer.concat([header, greys]));
    values.push(...found.map(({ text }) => text));
  }
  return values;
}
