/*
 * Writes label marks as ZPL, one field for each mark from its origin to the closing ^FS.
 * markCommand places the mark by adding the label's corner, and content picks the commands for its
 * kind. Texts and barcode values are written unchanged, so they must be free of ZPL command
 * characters before they get here.
 */
import { type LabelMark, QR_DROP_DOTS, runsUpOrDown, type TextMark } from '#common/labels/marks';
import { RUPEE_GLYPH_SIZE, rupeeGlyph } from '#common/labels/rupee-glyph';
import { log } from '#core/logging/log';

const JUSTIFICATIONS = { LEFT: 'L', CENTER: 'C', RIGHT: 'R' };

/** The ZPL that prints a mark of the label with this corner. */
export function markCommand(mark: LabelMark, corner: { x: number; y: number }): string {
  // The printer lowers a QR symbol by QR_DROP_DOTS, so the origin is raised by as much and the
  // symbol lands at mark.y.
  const y = corner.y + mark.y - (mark.kind === 'qr' ? QR_DROP_DOTS : 0);
  return `^FO${corner.x + mark.x},${y}${content(mark)}^FS`;
}

export function rupeeGlyphAt(x: number, y: number): string {
  return markCommand({ kind: 'rupee', x, y, ...RUPEE_GLYPH_SIZE }, { x: 0, y: 0 });
}

function content(mark: LabelMark): string {
  // There is no default case: a new kind of mark without its own commands fails to compile.
  switch (mark.kind) {
    case 'text':
      return textLine(mark);
    case 'rupee':
      return reversal(mark) + graphic(rupeeGlyph(mark));
    case 'ground':
      // A border as thick as the shorter side fills the box, as in ^GB22,100,22.
      return `^GB${mark.width},${mark.height},${Math.min(mark.width, mark.height)}`;
    case 'code128':
      return `^BY${mark.moduleWidth},${mark.ratio},${mark.height}^BCN,${mark.height},N,N,N,A^FD${mark.value}`;
    case 'ean13':
      // The printer adds the check digit itself.
      return `^BY${mark.moduleWidth}^BEN,${mark.height},N,N^FD${mark.value.slice(0, 12)}`;
    case 'qr':
      if (mark.warning) {
        log.warn(`[Barcode Center] ${mark.warning}`);
      }
      // The symbol drops by the bar height that was set last, whichever barcode set it.
      return `^BY2,2,${QR_DROP_DOTS}^BQN,2,${mark.moduleSize}^FD${mark.errorCorrection}A,${mark.value}`;
  }
}

function textLine(mark: TextMark): string {
  const { font, rotation, alignment, text } = mark;
  // The block width runs along the line of text, so text that reads up or down takes the height of
  // its mark.
  const block = `^FB${runsUpOrDown(rotation) ? mark.height : mark.width},1,0,${JUSTIFICATIONS[alignment]},0`;
  return `^A${font.name}${rotation},${font.height},${font.width}${block}${reversal(mark)}^FD${text}`;
}

function reversal({ isReversed }: { isReversed?: boolean }): string {
  return isReversed ? '^FR' : '';
}

function graphic(rows: string[]): string {
  // Eight dots make a byte, and a shorter last group is filled with zeros on the right, so "101"
  // becomes 10100000. Rows must be equally long, because the bytes per row come from dividing the
  // total: 78 bytes in 26 rows give 3.
  const bytesOf = (row: string) => (row.match(/.{1,8}/g) ?? []).map((bits) => Number.parseInt(bits.padEnd(8, '0'), 2));
  const bytes = Buffer.from(rows.flatMap(bytesOf));
  return `^GFA,${bytes.length},${bytes.length},${bytes.length / rows.length},${bytes.toString('hex').toUpperCase()}`;
}
