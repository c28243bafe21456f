/*
 * Turns a barcode value and its field box into the ZPL for Code 128, EAN-13 or QR. The value is
 * first reduced to permitted characters, then the symbology picks a renderer that sizes the
 * symbol, aligns it in the box and returns one positioned command string. Code 128 and EAN-13
 * share the width calculation and refuse a symbol wider than the box, while QR sizing is left to
 * calculateQrSize.
 */
import { encodeEan13 } from '#common/barcodes/ean13-encoder';
import { EAN13_TOTAL_MODULES } from '#common/barcodes/ean13-layout';
import { alignmentOffset } from '#common/labels/alignment';
import type { FieldBox } from '#common/labels/field-box';
import type { LabelField } from '#common/labels/layout';
import { roundWithin } from '#common/labels/printer-dots';
import { calculateQrSize } from '#common/labels/qr-size';
import { log } from '#core/logging/log';

const MAX_VALUE_LENGTH = 48;

export function renderBarcodeField(field: LabelField, barcode: string, box: FieldBox): string {
  // Dropping ^ and ~ keeps a value from starting ZPL commands of its own: 'A^B' becomes 'AB'. The
  // cut to 48 characters comes after the filter, so dropped characters do not count.
  const value = barcode.replace(/[^A-Za-z0-9 .-]/g, '').slice(0, MAX_VALUE_LENGTH);
  if (value === '') {
    throw new Error('Barcode contains no printable ZPL characters.');
  }
  if (field.symbology === 'QR') {
    return renderQr(field, value, box);
  }
  return field.symbology === 'EAN13' ? renderEan13(field, value, box) : renderCode128(field, value, box);
}

function renderCode128(field: LabelField, value: string, box: FieldBox): string {
  const modules = code128AutomaticModuleCount(value);
  // Tested at one dot per module, the narrowest that placeBars prefers. It must come before
  // placeBars, where auto fit would otherwise round the module width down to 0.
  if (modules > box.width) {
    throw new Error(
      `Barcode ${value} cannot fit inside ${box.width} dots. Increase barcode width or shorten the barcode value.`,
    );
  }
  const { x, moduleWidth, width } = placeBars(field, modules, box);
  // This can happen when auto fit is off, since auto fit keeps the width within the box.
  if (width > box.width) {
    throw new Error(
      `Barcode ${value} needs ${width} dots at module width ${moduleWidth}, but the designer width is ` +
        `${box.width} dots. Increase Width, reduce Bar thickness, or enable Auto fit.`,
    );
  }
  const bars = `^BY${moduleWidth},${roundWithin(field.ratio ?? 2, 2, 3)},${box.height}`;
  return `^FO${x},${box.y}${bars}^BCN,${box.height},${interpretationLine(field)},N,A^FD${value}^FS`;
}

/** The printer packs runs of four or more digits two to a symbol (subset C) and spends a symbol on each switch. */
function code128AutomaticModuleCount(value: string): number {
  let symbols = 0;
  let isInSubsetC = false;
  // 'BC000001' gives two single characters, then one switch and three pairs: 6 symbols, hence 11 ×
  // 8 + 13 = 101 modules. In an odd run the last digit is left over and costs a switch back.
  for (const [, digitPairs] of value.matchAll(/((?:\d\d){2,})|./g)) {
    const needsSubsetC = digitPairs !== undefined;
    symbols += (needsSubsetC === isInSubsetC ? 0 : 1) + (needsSubsetC ? digitPairs.length / 2 : 1);
    isInSubsetC = needsSubsetC;
  }
  const startAndCheckSymbols = 2;
  const stopPatternModules = 13;
  return 11 * (symbols + startAndCheckSymbols) + stopPatternModules;
}

function renderEan13(field: LabelField, value: string, box: FieldBox): string {
  // The printer adds the check digit itself.
  const digits = encodeEan13(value).encodedValue.slice(0, 12);
  if (EAN13_TOTAL_MODULES > box.width) {
    throw new Error(`EAN-13 ${value} cannot fit inside ${box.width} dots.`);
  }
  const { x, moduleWidth, width } = placeBars(field, EAN13_TOTAL_MODULES, box);
  if (width > box.width) {
    throw new Error(`EAN-13 ${value} exceeds the configured barcode width.`);
  }
  return `^FO${x},${box.y}^BY${moduleWidth}^BEN,${box.height},${interpretationLine(field)}^FD${digits}^FS`;
}

function placeBars(field: LabelField, modules: number, box: FieldBox) {
  const preferred = roundWithin(field.moduleWidth ?? 1, 1, 10);
  // With 101 modules in 250 dots and a preferred width of 3, auto fit takes min(3, 2) = 2, so the
  // bars fill 202 dots.
  const moduleWidth = field.barcodeAutoFit === false ? preferred : Math.min(preferred, Math.floor(box.width / modules));
  const width = modules * moduleWidth;
  return { x: box.x + alignmentOffset(field.alignment, box.width, width), moduleWidth, width };
}

/** Two flags: print the value in text too, and print it above the bars. */
function interpretationLine(field: LabelField): string {
  if (!field.showHumanReadable) {
    return 'N,N';
  }
  return field.humanReadablePosition === 'TOP' ? 'Y,Y' : 'Y,N';
}

function renderQr(field: LabelField, value: string, box: FieldBox): string {
  const errorCorrection = field.qrErrorCorrection ?? 'M';
  const size = calculateQrSize({
    value,
    errorCorrection,
    preferredModuleSize: field.moduleWidth ?? 3,
    widthDots: box.width,
    heightDots: box.height,
    autoFit: field.barcodeAutoFit !== false,
  });
  if (size.advisoryWarning) {
    log.warn(`[Barcode Center] ${size.advisoryWarning}`);
  }
  // The symbol is square, so one rendered size serves to align it both across and down the box.
  const x = box.x + alignmentOffset(field.alignment, box.width, size.renderedSize);
  const y = box.y + alignmentOffset(field.verticalAlignment, box.height, size.renderedSize);
  // Inside ^FD the error correction level comes first, then A for automatic input mode, and the
  // value follows the comma.
  return `^FO${x},${y}^BQN,2,${size.moduleSize}^FD${errorCorrection}A,${value}^FS`;
}
