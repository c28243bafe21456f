import { encodeEan13 } from '../barcodes/ean13-encoder.ts';
import { EAN13_QUIET_MODULES, EAN13_TOTAL_MODULES } from '../barcodes/ean13-layout.ts';
import { alignmentOffset } from './alignment.ts';
import type { FieldBox } from './field-box.ts';
import type { LabelField } from './layout.ts';
import { type BarsMark, type LabelMark, QR_DROP_DOTS, type QrMark } from './marks.ts';
import { roundWithin } from './printer-dots.ts';
import { calculateQrSize, QUIET_ZONE_MODULES } from './qr-size.ts';
import { lineMark } from './text-marks.ts';

const MAX_VALUE_LENGTH = 48;
const CAPTION_GAP_DOTS = 2;

/** Where the digits of an EAN-13 symbol stand between its guard bars, in modules. */
const EAN13_HALVES = [
  { start: 3, digits: [0, 7] },
  { start: 50, digits: [7, 13] },
];
const EAN13_HALF_MODULES = 42;

export function preferredModuleWidth(field: LabelField): number {
  return roundWithin(field.moduleWidth ?? (field.symbology === 'QR' ? 3 : 1), 1, 10);
}

/** Raises when the value cannot be printed in the box. */
export function barcodeMarks(field: LabelField, barcode: string, box: FieldBox): LabelMark[] {
  const value = barcode.replace(/[^A-Za-z0-9 .-]/g, '').slice(0, MAX_VALUE_LENGTH);
  if (value === '') {
    throw new Error('Barcode contains no printable ZPL characters.');
  }
  if (field.symbology === 'QR') {
    return [qrSymbol(field, value, box)];
  }
  const bars = field.symbology === 'EAN13' ? ean13Bars(field, value, box) : code128Bars(field, value, box);
  return field.showHumanReadable ? withCaption(bars, field.humanReadablePosition === 'TOP') : [bars];
}

function code128Bars(field: LabelField, value: string, box: FieldBox): BarsMark {
  const modules = code128AutomaticModuleCount(value);
  if (modules > box.width) {
    throw new Error(
      `Barcode ${value} cannot fit inside ${box.width} dots. Increase barcode width or shorten the barcode value.`,
    );
  }
  const bars = placeBars(field, modules, box);
  const { moduleWidth, width } = bars;
  if (width > box.width) {
    throw new Error(
      `Barcode ${value} needs ${width} dots at module width ${moduleWidth}, but the designer width is ` +
        `${box.width} dots. Increase Width, reduce Bar thickness, or enable Auto fit.`,
    );
  }
  return { ...bars, kind: 'code128', value };
}

/** The printer packs runs of four or more digits two to a symbol (subset C) and spends a symbol on each switch. */
function code128AutomaticModuleCount(value: string): number {
  let symbols = 0;
  let isInSubsetC = false;
  for (const [, digitPairs] of value.matchAll(/((?:\d\d){2,})|./g)) {
    const needsSubsetC = digitPairs !== undefined;
    symbols += (needsSubsetC === isInSubsetC ? 0 : 1) + (needsSubsetC ? digitPairs.length / 2 : 1);
    isInSubsetC = needsSubsetC;
  }
  const startAndCheckSymbols = 2;
  const stopPatternModules = 13;
  return 11 * (symbols + startAndCheckSymbols) + stopPatternModules;
}

function ean13Bars(field: LabelField, value: string, box: FieldBox): BarsMark {
  const { encodedValue, modules } = encodeEan13(value);
  if (EAN13_TOTAL_MODULES > box.width) {
    throw new Error(`EAN-13 ${value} cannot fit inside ${box.width} dots.`);
  }
  const bars = placeBars(field, EAN13_TOTAL_MODULES, box);
  if (bars.width > box.width) {
    throw new Error(`EAN-13 ${value} exceeds the configured barcode width.`);
  }
  const x = bars.x + EAN13_QUIET_MODULES * bars.moduleWidth;
  return { ...bars, kind: 'ean13', value: encodedValue, x, width: modules.length * bars.moduleWidth };
}

function placeBars(field: LabelField, modules: number, box: FieldBox) {
  const preferred = preferredModuleWidth(field);
  const moduleWidth = field.barcodeAutoFit === false ? preferred : Math.min(preferred, Math.floor(box.width / modules));
  const width = modules * moduleWidth;
  const x = box.x + alignmentOffset(field.alignment, box.width, width);
  return { x, y: box.y, width, height: box.height, moduleWidth, ratio: roundWithin(field.ratio ?? 2, 2, 3) };
}

/** The bars give up part of their box to the text. The printer's own line of text would lie outside it. */
function withCaption(bars: BarsMark, isAbove: boolean): LabelMark[] {
  const { x, y, value, moduleWidth } = bars;
  const size = Math.max(1, Math.min(Math.floor(bars.height / 3), 11 * moduleWidth));
  const height = Math.max(1, bars.height - size - CAPTION_GAP_DOTS);
  const font = { name: '0', width: size, height: size } as const;
  const top = isAbove ? y : y + height + CAPTION_GAP_DOTS;
  const caption = (text: string, left: number, length: number) =>
    lineMark({ x: left, y: top }, length, { text, font, rotation: 'N', alignment: 'CENTER' });

  const captions =
    bars.kind === 'ean13' && !isAbove
      ? EAN13_HALVES.map(({ start, digits }) =>
          caption(value.slice(...digits), x + start * moduleWidth, EAN13_HALF_MODULES * moduleWidth),
        )
      : [caption(value, x, bars.width)];
  return [{ ...bars, y: isAbove ? y + bars.height - height : y, height }, ...captions];
}

function qrSymbol(field: LabelField, value: string, box: FieldBox): QrMark {
  const errorCorrection = field.qrErrorCorrection ?? 'M';
  const size = calculateQrSize({
    value,
    errorCorrection,
    preferredModuleSize: preferredModuleWidth(field),
    widthDots: box.width,
    heightDots: box.height,
    autoFit: field.barcodeAutoFit !== false,
  });
  const x = box.x + alignmentOffset(field.alignment, box.width, size.renderedSize);
  const y = box.y + alignmentOffset(field.verticalAlignment, box.height, size.renderedSize);
  const { moduleSize, advisoryWarning: warning } = size;
  const side = (size.modules - 2 * QUIET_ZONE_MODULES) * moduleSize;
  return { kind: 'qr', x, y: y + QR_DROP_DOTS, width: side, height: side, value, errorCorrection, moduleSize, warning };
}
