import { validateLayout } from '#common/labels/field-box';
import { drawField } from '#common/labels/field-marks';
import { printedFields } from '#common/labels/layout';
import { parseLayout } from '#common/labels/parse-layout';
import { mmToDots } from '#common/labels/printer-dots';
import type { LabelTemplateInput } from '#common/labels/template-records';
import { profileCode } from '../printers/label-profiles.ts';
import { DESIGNER_SAMPLE } from '../printers/sample-label.ts';

/** Like those that the system issues. Every kind of barcode can carry it. */
const UNIT_BARCODE = '000000000001';

/** Refuses a design with which every print run would fail, in the words of that failure. */
export function requirePrintable({ labelProfile, layoutJson, labelWidth, labelHeight, dpi }: LabelTemplateInput): void {
  const layout = parseLayout(layoutJson, profileCode(labelProfile));
  const [width, height] = [mmToDots(labelWidth, dpi), mmToDots(labelHeight, dpi)];
  validateLayout(layout, { labelWidthDots: width, labelHeightDots: height });

  const sample = { ...DESIGNER_SAMPLE, shopName: '', barcode: UNIT_BARCODE };
  for (const field of printedFields(layout)) {
    drawField(field, sample, { width, barcodeWidth: width, height, scale: 1 });
  }
}
