import { barcodeMarks } from './barcode-marks.ts';
import { type FieldBox, resolveFinalLabelFieldRect } from './field-box.ts';
import { scaledField } from './field-scale.ts';
import type { LabelData } from './label-data.ts';
import type { LabelField } from './layout.ts';
import { type LabelMark, runsUpOrDown } from './marks.ts';
import type { PrintableWidth } from './printable-width.ts';
import { priceMarks, textMarks } from './text-marks.ts';

const REVERSED_RIM_DOTS = 2;

type Corner = Pick<FieldBox, 'x' | 'y'>;

/** The printable part of a label in printer dots, and how many of those there are to a dot of the template. */
export interface LabelSurface extends PrintableWidth {
  height: number;
  scale: number;
}

/** What a field puts on a label, and the room that it takes there. Raises for a barcode that cannot be printed. */
export function drawField(
  designed: LabelField,
  data: LabelData,
  surface: LabelSurface,
): { room: FieldBox; marks: LabelMark[] } {
  const field = scaledField(designed, surface.scale);
  const box = fieldBox(designed, surface);
  if (field.key === 'barcode') {
    return { room: box, marks: barcodeMarks(field, data.barcode, box) };
  }
  const isPrice = field.key === 'sellingPrice' || field.key === 'mrp';
  const marks = isPrice ? priceMarks(field, data, box, surface.scale) : textMarks(field, data, box);
  const turned = runsUpOrDown(field.rotation) && !isPrice ? { ...box, width: box.height, height: box.width } : box;
  if (!field.reversePrint || marks.every((mark) => mark.kind === 'text' && mark.text === '')) {
    return { room: grownOver(turned, marks, surface), marks };
  }
  // White letters that touch the edge of their ground would run into the paper.
  const rim = Math.round(REVERSED_RIM_DOTS * surface.scale);
  const moved = (dots: number) =>
    marks.map((mark) => (runsUpOrDown(field.rotation) ? { ...mark, x: mark.x + dots } : { ...mark, y: mark.y + dots }));
  const room = grownOver(turned, moved(2 * rim), surface);
  return { room, marks: [{ kind: 'ground', ...room }, ...moved(rim)] };
}

export function fieldBox(designed: LabelField, { width, barcodeWidth, height, scale }: LabelSurface): FieldBox {
  const widthForField = designed.key === 'barcode' ? barcodeWidth : width;
  return resolveFinalLabelFieldRect(scaledField(designed, scale), widthForField, height);
}

/**
 * Nothing prints left of the media or above the row. A label that is moved that way stops, as a whole, where its
 * outermost field meets the edge.
 */
export function heldOnMedia(corner: Corner, fields: LabelField[], surface: LabelSurface): Corner {
  const boxes = fields.map((field) => fieldBox(field, surface));
  const held = (axis: keyof Corner) => Math.max(corner[axis], ...boxes.map((box) => -box[axis]));
  return { x: held('x'), y: held('y') };
}

function grownOver(box: FieldBox, marks: LabelMark[], surface: LabelSurface): FieldBox {
  const right = Math.max(...[box, ...marks].map(({ x, width }) => x + width));
  const bottom = Math.max(...[box, ...marks].map(({ y, height }) => y + height));
  const { x, y } = box;
  return { x, y, width: Math.min(right, surface.width) - x, height: Math.min(bottom, surface.height) - y };
}
