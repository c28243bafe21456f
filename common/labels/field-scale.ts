import { preferredModuleWidth } from './barcode-marks.ts';
import { DEFAULT_FONT_DOTS, requestedFieldBox } from './field-box.ts';
import type { LabelField } from './layout.ts';
import { DEFAULT_CURRENCY_GAP } from './price-fit.ts';

/** A field of a template in the dots of a printer, whose resolution is `scale` times the template's. */
export function scaledField(field: LabelField, scale: number): LabelField {
  if (scale === 1) {
    return field;
  }
  const scaled = (dots: number) => Math.round(dots * scale);
  const { x, y, width, height } = requestedFieldBox(field);
  const reachesToEdge = field.key !== 'barcode' && field.width === undefined;
  return {
    ...field,
    x: scaled(x),
    y: scaled(y),
    width: reachesToEdge ? undefined : scaled(width),
    height: scaled(height),
    fontWidth: scaled(field.fontWidth ?? DEFAULT_FONT_DOTS),
    fontHeight: scaled(field.fontHeight ?? DEFAULT_FONT_DOTS),
    lineSpacing: scaled(field.lineSpacing ?? 0),
    currencyGap: scaled(field.currencyGap ?? DEFAULT_CURRENCY_GAP),
    // A module is whole dots. One dot of a finer printer is too thin to scan, and a rounded module may not fit.
    moduleWidth: Math.max(scale > 1 ? 2 : 1, scaled(preferredModuleWidth(field))),
    barcodeAutoFit: field.symbology === 'QR' ? field.barcodeAutoFit : true,
  };
}
