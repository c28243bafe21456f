import { alignmentOffset } from '#common/labels/alignment';
import { DEFAULT_FONT_DOTS, type FieldBox } from '#common/labels/field-box';
import { fieldText, type LabelField } from '#common/labels/layout';
import { formatIndianPrice, priceMetrics } from '#common/labels/price-fit';
import { calculateQrSize } from '#common/labels/qr-size';

export const SAMPLE_BARCODE = 'BC00000123';
const SAMPLE_PRICE = 569;
const PREVIEW_FONT_DOTS = 14;
const QUIET_ZONE = 4;

const SAMPLES = new Map([
  ['productName', 'MILITARY PANT'],
  ['color', 'GREEN'],
  ['size', 'XL'],
  ['variant', 'GREEN / XL'],
  ['sellingPrice', formatIndianPrice(SAMPLE_PRICE)],
  ['mrp', formatIndianPrice(699)],
  ['barcodeText', SAMPLE_BARCODE],
  ['sku', 'SKU-001'],
  ['brand', 'BRAND'],
  ['category', 'APPAREL'],
  ['batch', 'BATCH-1'],
]);

export function sampleText(field: LabelField, shopName: string): string {
  const sample = sampleValue(field, shopName);
  if (field.key === 'sellingPrice' || field.key === 'mrp') {
    return sample;
  }
  const text = fieldText(field, sample);
  const limit = field.truncateMode === 'NONE' ? 0 : (field.maxCharacters ?? 0);
  return limit > 0 ? text.slice(0, limit) : text;
}

/** The character cell of a text field in dots. A selling price shrinks to fit its box, as it does on paper. */
export function sampleFont(field: LabelField, box: FieldBox): { fontWidth: number; fontHeight: number } {
  if (field.key === 'sellingPrice') {
    return fittedPrice(field, box);
  }
  const fontHeight = Math.max(1, field.fontHeight ?? PREVIEW_FONT_DOTS);
  return { fontWidth: Math.max(1, field.fontWidth ?? fontHeight), fontHeight };
}

/** The printer aligns the room that it sets aside for a price, and starts the price at the left of that room. */
export function priceIndent(field: LabelField, box: FieldBox): number {
  return alignmentOffset(field.alignment, box.width, fittedPrice(field, box).totalWidth);
}

/** A look-alike of the QR symbol, in the size and place in which the real one prints. */
export function sampleQr(field: LabelField, box: FieldBox) {
  const { modules, renderedSize } = calculateQrSize({
    value: SAMPLE_BARCODE,
    errorCorrection: field.qrErrorCorrection ?? 'M',
    preferredModuleSize: field.moduleWidth ?? 3,
    widthDots: box.width,
    heightDots: box.height,
    autoFit: field.barcodeAutoFit !== false,
  });
  return {
    x: alignmentOffset(field.alignment, box.width, renderedSize),
    y: alignmentOffset(field.verticalAlignment, box.height, renderedSize),
    size: renderedSize,
    viewBox: `${-QUIET_ZONE} ${-QUIET_ZONE} ${modules} ${modules}`,
    path: qrPattern(modules - 2 * QUIET_ZONE),
  };
}

function fittedPrice(field: LabelField, box: FieldBox) {
  const height = Math.min(field.fontHeight ?? DEFAULT_FONT_DOTS, box.height);
  return priceMetrics(SAMPLE_PRICE, box.width, field.fontWidth ?? DEFAULT_FONT_DOTS, height, field.currencyGap);
}

function sampleValue({ key, value }: LabelField, shopName: string): string {
  if (key === 'customText') {
    return value || 'TEXT';
  }
  return key === 'shopName' ? shopName : (SAMPLES.get(key) ?? key);
}

/** An SVG path of dark cells: a finder square in each upper corner and a fixed scatter that encodes nothing. */
function qrPattern(side: number): string {
  const isDark = (x: number, y: number) => {
    const ring = Math.max(Math.abs(Math.min(x, side - 1 - x) - 3), Math.abs(y - 3));
    return ring <= 4 ? ring !== 2 && ring !== 4 : (x * x * 3 + y * 7 + x * y * 5) % 11 < 5;
  };
  return Array.from({ length: side * side }, (_, cell) => ({ x: cell % side, y: Math.floor(cell / side) }))
    .filter(({ x, y }) => isDark(x, y))
    .map(({ x, y }) => `M${x} ${y}h1v1h-1z`)
    .join('');
}
