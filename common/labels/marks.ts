// A mark is one thing that is put on a label. The printer's commands and the preview are both made from marks, which
// is why they agree. Every mark has the box that it covers, in printer dots from the label's corner.
import type { FieldBox } from './field-box.ts';
import type { LabelFont } from './label-font.ts';
import type { FieldChoice } from './layout.ts';

/** One line. Its box is the room in which it is aligned, after it has been turned. */
export interface TextMark extends FieldBox {
  kind: 'text';
  text: string;
  font: LabelFont;
  rotation: FieldChoice<'rotation'>;
  alignment: FieldChoice<'alignment'>;
  isReversed?: boolean;
}

interface RupeeMark extends FieldBox {
  kind: 'rupee';
  isReversed?: boolean;
}

/** The black behind reversed text. */
interface GroundMark extends FieldBox {
  kind: 'ground';
}

export interface BarsMark extends FieldBox {
  kind: 'code128' | 'ean13';
  value: string;
  moduleWidth: number;
  ratio: number;
}

export interface QrMark extends FieldBox {
  kind: 'qr';
  value: string;
  errorCorrection: FieldChoice<'qrErrorCorrection'>;
  moduleSize: number;
  warning: string | null;
}

export type LabelMark = TextMark | RupeeMark | GroundMark | BarsMark | QrMark;

/** The printer starts a QR symbol this many dots below the place that it is given. */
export const QR_DROP_DOTS = 10;

/** The guard bars of an EAN-13 symbol reach this many modules below the others. */
export const EAN13_GUARD_MODULES = 5;

export function runsUpOrDown(rotation: FieldChoice<'rotation'> | undefined): boolean {
  return rotation === 'R' || rotation === 'B';
}
