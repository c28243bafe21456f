/*
 * Puts a bill's barcode on the receipt sheet as one line. The design's style is read first, then
 * the value is checked, and only a valid value goes on to the symbol's type and width, its modules
 * and, for EAN-13, its layout. Both the line and the warning that replaces it end up on the sheet
 * that is passed in.
 */
import { createEan13Layout, type Ean13Layout } from '#common/barcodes/ean13-layout';
import { elementStyleOf } from '#common/receipts/bill-design';
import { DEFAULT_BARCODE_STYLE as DEFAULTS } from '#common/receipts/design-defaults';
import { boundedNumber, boundedWhole } from '#common/receipts/element-style';
import { barcodeModulesOf, fittedSymbol, validateReceiptBarcode } from '../barcodes/receipt-barcode-encoder.ts';
import type { ReceiptSheet } from './receipt-sheet.ts';

/** Of larger ones, the six under each half of an EAN-13 symbol would not fit there. */
const LARGEST_DIGIT_MODULES = 11;

/** A value that the design's symbology cannot hold gives a warning in place of the line. */
export function addBarcodeLine(sheet: ReceiptSheet, barcodeValue: string, billNumber: string): void {
  const style = elementStyleOf(sheet.design, 'barcode');
  // A hidden barcode leaves before the value is checked, so it gives no warning either.
  if (!(style.visible ?? true)) return;
  const designedType = style.barcodeType ?? DEFAULTS.barcodeType;
  const validation = validateReceiptBarcode(designedType, barcodeValue);
  if (!validation.valid) {
    sheet.warnings.push(
      `${validation.error} Bill numbers are numeric. Use EAN13 or CODE128 for the 12-digit bill number.`,
    );
    return;
  }

  const { value } = validation;
  const barHeight = boundedWhole(style.barcodeHeight, DEFAULTS.barcodeHeight, 1, 255);
  const designedWidth = boundedWhole(style.barcodeModuleWidth, DEFAULTS.barcodeModuleWidth, 1, 6);
  // Everything below uses the type and module width found here, not the designed ones.
  const { type, moduleWidth } = fittedSymbol(designedType, value, designedWidth, sheet.printableWidth);
  const textSize = boundedWhole(style.barcodeTextFontSize, DEFAULTS.barcodeTextFontSize, 8, 32);
  const ean13LayoutWith = (textHeight: number): Ean13Layout =>
    createEan13Layout(value, {
      moduleWidth,
      barHeight,
      textGap: boundedWhole(style.barcodeTextGap, DEFAULTS.barcodeTextGap, 0, 40),
      textHeight,
      textWeight: style.barcodeTextWeight,
      maxWidth: (sheet.printableWidth * boundedNumber(style.barcodeWidth, DEFAULTS.barcodeWidth, 10, 100)) / 100,
    });
  // The limit on the digits depends on the module width that the layout settles on, so a first
  // layout finds that width and a second is made with the limited text. At a width of 2, a
  // designed size of 32 becomes 22; from 3 up, the limit of 33 or more is beyond the largest size
  // the bounds allow.
  const ean13Layout = (): Ean13Layout => {
    const thickness = ean13LayoutWith(textSize).moduleWidth;
    return ean13LayoutWith(Math.min(textSize, LARGEST_DIGIT_MODULES * thickness));
  };
  const barcode = {
    barcodeData: value,
    barcodeType: type,
    barcodeModules: barcodeModulesOf(type, value),
    barcodeDisplayText: type === 'EAN13' ? value : billNumber,
    barcodeHeight: barHeight,
    barcodeModuleWidth: moduleWidth,
    barcodeShowHumanReadable: style.barcodeShowHumanReadable ?? DEFAULTS.barcodeShowHumanReadable,
    ean13Layout: type === 'EAN13' ? ean13Layout() : undefined,
  };
  sheet.addText('barcode', `[ ${type}: ${value} ]`, barcode);
}
