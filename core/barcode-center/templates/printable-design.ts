import { validateLayout } from '#common/labels/field-box';
import { drawField } from '#common/labels/field-marks';
import { printedFields } from '#common/labels/layout';
import { parseLayout } from '#common/labels/parse-layout';
import { mmToDots } from '#common/labels/printer-dots';
import type { LabelTemplateInput } from '#common/labels/template-records';
import { profileCode } from '../printers/label-profiles.ts';
import { DESIGNER_SAMPLE, getLabelTestPrintData } from '../printers/sample-label.ts';

/** As long as those that the system issues, whose bars need more room than the test label's. */
const UNIT_BARCODE = '000000000001';

/** Refuses a design with which every print run would fail, in the words of that failure. */
export function requirePrintable({ labelProfile, layoutJson, labelWidth, labelHeight, dpi }: LabelTemplateInput): void {
  const layout = parseLayout(layoutJson, profileCode(labelProfile));
  const [width, height] = [mmToDots(labelWidth, dpi), mmToDots(labelHeight, dpi)];
  validateLayout(layout, { labelWidthDots: width, labelHeightDots: height });

  const { barcodeType, encodedBarcode } = getLabelTestPrintData(layout);
  const barcode = barcodeType === 'CODE128' ? UNIT_BARCODE : encodedBarcode;
  const sample = { ...DESIGNER_SAMPLE, shopName: '', barcode };
  for (const field of printedFields(layout)) {
    drawField(field, sample, { width, height, scale: 1 });
  }
}
