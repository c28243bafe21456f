import type { LabelField, LabelLayout } from './layout.ts';

export const DEFAULT_FONT_DOTS = 16;
const DEFAULT_BARCODE_DOTS = 40;

export interface FieldBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The box a field asks for, before it is fitted into a label. */
export function requestedFieldBox(field: LabelField): FieldBox {
  const isBarcode = field.key === 'barcode';
  const height = field.height ?? (isBarcode ? barHeight(field) : (field.fontHeight ?? DEFAULT_FONT_DOTS));
  const width = field.width ?? (isBarcode ? height : (field.fontWidth ?? DEFAULT_FONT_DOTS));
  return { x: field.x ?? 0, y: field.y ?? 0, width: wholeDots(width), height: wholeDots(height) };
}

/**
 * Where a field really prints inside an area; the generator and the preview both place fields by it.
 * A text or price without a width of its own reaches to the area's right edge.
 */
export function resolveFinalLabelFieldRect(
  field: LabelField,
  widthDots: number,
  heightDots: number,
): FieldBox & { id: string; key: string } {
  const requested = requestedFieldBox(field);
  const x = Math.max(0, Math.min(requested.x, widthDots - 1));
  const y = Math.max(0, Math.min(requested.y, heightDots - 1));
  const wantedWidth = field.key !== 'barcode' && field.width === undefined ? widthDots : requested.width;
  return {
    id: field.id ?? field.key,
    key: field.key,
    x,
    y,
    width: Math.max(1, Math.min(wantedWidth, widthDots - x)),
    height: Math.max(1, Math.min(requested.height, heightDots - y)),
  };
}

/** Refuses a layout with visible fields that leave the label, naming each of them. */
export function validateLayout(layout: LabelLayout, label: { labelWidthDots: number; labelHeightDots: number }): void {
  const outside = layout.fields.filter((field) => {
    const { x, y, width, height } = requestedFieldBox(field);
    const isInside = x >= 0 && y >= 0 && x + width <= label.labelWidthDots && y + height <= label.labelHeightDots;
    return field.visible === true && !isInside;
  });
  if (outside.length > 0) {
    throw new Error(outside.map((field) => `${field.key}: Object extends outside the label.`).join(' '));
  }
}

function barHeight(field: LabelField): number {
  return field.barcodeHeight ?? DEFAULT_BARCODE_DOTS;
}

function wholeDots(length: number): number {
  return Math.max(1, Math.round(length));
}
