import { DEFAULT_FONT_DOTS, requestedFieldBox } from '#common/labels/field-box';
import { heldOnMedia, type LabelSurface } from '#common/labels/field-marks';
import { isSingleLabel } from '#common/labels/label-profiles';
import type { LabelField } from '#common/labels/layout';
import { printableWidth } from '#common/labels/printable-width';
import { MILLIMETRES_PER_INCH, mmToDots, roundWithin } from '#common/labels/printer-dots';
import type { PrinterRow } from '#common/labels/printer-records';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import { profileOf, readColumnOffsets } from '../context/label-rows';

export type PreviewTemplate = Pick<ListedLabelTemplate, 'label_width' | 'label_height' | 'dpi' | 'label_profile'>;

export type PreviewPrinter = Partial<
  Pick<
    PrinterRow,
    | 'media_width_mm'
    | 'column_count'
    | 'column_pitch_mm'
    | 'left_offset_mm'
    | 'top_offset_mm'
    | 'column_offsets_json'
    | 'row_feed_mm'
  >
>;

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** More than the core accepts for a printer. It keeps a mistyped count from freezing the window. */
const MOST_COLUMNS_DRAWN = 100;

/** A row of labels on the roll, in millimetres. */
export function rowGeometry(template: PreviewTemplate, printer: PreviewPrinter, single: boolean) {
  const isSingle = single || isSingleLabel(profileOf(template));
  const count = isSingle ? 1 : roundWithin(printer.column_count ?? 3, 1, MOST_COLUMNS_DRAWN);
  const pitch = printer.column_pitch_mm ?? template.label_width;
  const offsets = readColumnOffsets(printer.column_offsets_json) ?? [];
  const media: Size = {
    width: printer.media_width_mm || template.label_width * count,
    height: printer.row_feed_mm || template.label_height,
  };
  const labels = Array.from({ length: count }, (_, column) => {
    const edgeOnRoll = column * pitch + (offsets[column]?.xMm ?? 0);
    const corner = {
      x: (printer.left_offset_mm ?? 0) + edgeOnRoll,
      y: (printer.top_offset_mm ?? 0) + (offsets[column]?.yMm ?? 0),
    };
    return { corner, mediaLeft: media.width - edgeOnRoll };
  });
  return { media, labels };
}

/** The surface of a label with this much of the media to the right of its left edge, in millimetres. */
export function labelSurface(template: PreviewTemplate, printerDpi: number, mediaLeft: number): LabelSurface {
  const { label_width, label_height, dpi } = template;
  return {
    ...printableWidth(mmToDots(label_width, printerDpi), mmToDots(mediaLeft, printerDpi)),
    height: mmToDots(label_height, printerDpi),
    scale: printerDpi / dpi,
  };
}

/** Where the printer puts a label that the offsets move to this corner, in millimetres. */
export function printedCorner(corner: Point, fields: LabelField[], surface: LabelSurface, dpi: number): Point {
  const { x, y } = heldOnMedia({ x: mmToDots(corner.x, dpi), y: mmToDots(corner.y, dpi) }, fields, surface);
  return { x: (x * MILLIMETRES_PER_INCH) / dpi, y: (y * MILLIMETRES_PER_INCH) / dpi };
}

/** The label in the template's dots, not rounded. */
export function labelDots({ label_width, label_height, dpi }: PreviewTemplate): Size {
  return { width: (label_width * dpi) / MILLIMETRES_PER_INCH, height: (label_height * dpi) / MILLIMETRES_PER_INCH };
}

/** The room that a field needs inside its label. */
export function fieldExtent(field: LabelField): Size {
  return {
    width: field.width ?? field.fontWidth ?? DEFAULT_FONT_DOTS,
    height: field.height ?? requestedFieldBox(field).height,
  };
}

/** Where a field comes to lie, inside its label, when the pointer has travelled so far on a label of that many pixels. */
export function draggedPosition(start: LabelField, travel: Point, onScreen: Size, dots: Size): Point {
  const extent = fieldExtent(start);
  const along = (axis: keyof Point, side: keyof Size) => {
    const position = (start[axis] ?? 0) + (travel[axis] * dots[side]) / onScreen[side];
    return roundWithin(position, 0, Math.max(0, Math.round(dots[side] - extent[side])));
  };
  return { x: along('x', 'width'), y: along('y', 'height') };
}

export function fieldId(field: LabelField): string {
  return field.id ?? field.key;
}
