import { alignmentOffset } from './alignment.ts';
import { DEFAULT_FONT_DOTS, type FieldBox } from './field-box.ts';
import type { LabelData } from './label-data.ts';
import { fittedLines, type LabelFont, printedHeight, SMALLEST_SCALABLE_DOTS, textWidth } from './label-font.ts';
import { fieldText, type LabelField } from './layout.ts';
import { type LabelMark, runsUpOrDown, type TextMark } from './marks.ts';
import { priceMetrics, RUPEE_GLYPH_WIDTH } from './price-fit.ts';
import { roundWithin } from './printer-dots.ts';
import { RUPEE_GLYPH_SIZE } from './rupee-glyph.ts';

const DEFAULT_MAX_CHARACTERS = 48;

/** Without their ends, "XXXL/44" reads as another size, and a barcode may be that of another unit. */
const SHRUNK_BEFORE_CUT = ['barcodeText', 'size', 'variant'];

/** A turned text keeps its corner at the field's, and is as long as the field is wide. */
export function textMarks(designed: LabelField, data: LabelData, box: FieldBox): TextMark[] {
  const text = printable(fieldText(designed, textValue(designed, data)), designed);
  const field = SHRUNK_BEFORE_CUT.includes(designed.key) ? shrunkToFit(designed, text, box) : designed;
  const { y, font, lineLimit, spacing } = textBlock(field, box);
  const { rotation = 'N', alignment = 'LEFT', reversePrint: isReversed } = field;
  // A number whose end is missing could be typed for another unit's, so it rather leaves a box that is too narrow.
  const least = field.key === 'barcodeText' ? Math.ceil(textWidth(text, font) / lineLimit) : 0;
  const width = Math.max(box.width, least);
  const lines = fittedLines(text, font, width, lineLimit);
  // Of two reversed strokes, the second would undo the first.
  const strokes = field.boldSimulation && field.key !== 'shopName' && !isReversed ? [box.x, box.x + 1] : [box.x];
  const pitch = Math.max(0, printedHeight(font) + spacing);

  return lines.flatMap((text, index) => {
    const shift = pitch * (rotation === 'R' || rotation === 'I' ? lineLimit - 1 - index : index);
    return strokes.map((x) => {
      const corner = runsUpOrDown(rotation) ? { x: x + shift, y } : { x, y: y + shift };
      return lineMark(corner, width, { text, font, rotation, alignment, isReversed });
    });
  });
}

/** The rupee glyph followed by the amount in whole rupees. Only the amount turns. */
export function priceMarks(field: LabelField, data: LabelData, box: FieldBox, scale: number): LabelMark[] {
  const { y, font } = textBlock(field, box);
  const { rotation = 'N', reversePrint: isReversed } = field;
  const amount = priceValue(field, data);
  const scaled = (dots: number) => Math.max(1, Math.round(dots * scale));
  const glyph = { width: scaled(RUPEE_GLYPH_SIZE.width), height: scaled(RUPEE_GLYPH_SIZE.height) };
  const glyphRoom = scaled(RUPEE_GLYPH_WIDTH);
  const height = Math.min(font.height, box.height);
  const metrics = priceMetrics(amount, box.width, font.width, height, field.currencyGap, glyphRoom);
  const x = box.x + alignmentOffset(field.alignment, box.width, metrics.totalWidth);

  return [
    { kind: 'rupee', x, y: y + alignmentOffset('MIDDLE', metrics.fontHeight, glyph.height), ...glyph, isReversed },
    lineMark({ x: x + glyphRoom + metrics.gap, y }, metrics.numberWidth, {
      text: String(Math.round(amount)),
      font: { name: '0', width: metrics.fontWidth, height: metrics.fontHeight },
      rotation,
      alignment: 'LEFT',
      isReversed,
    }),
  ];
}

export function lineMark(
  corner: Pick<FieldBox, 'x' | 'y'>,
  length: number,
  line: Omit<TextMark, keyof FieldBox | 'kind'>,
): TextMark {
  const depth = printedHeight(line.font);
  const size = runsUpOrDown(line.rotation) ? { width: depth, height: length } : { width: length, height: depth };
  return { kind: 'text', ...corner, ...size, ...line };
}

/**
 * The largest font that holds the text in the field's lines without breaking a word, or the smallest letters there are.
 * Only the scalable one shrinks far.
 */
function shrunkToFit(field: LabelField, text: string, box: FieldBox): LabelField {
  const { font, lineLimit } = textBlock(field, box);
  const isWholeIn = (tried: LabelFont, lineBreak = ' ') =>
    fittedLines(text, tried, box.width, lineLimit).join(lineBreak) === text.trimEnd();
  if (isWholeIn(font, field.key === 'barcodeText' ? '' : ' ')) {
    return field;
  }
  const widths = Array.from({ length: font.width }, (_, step) => font.width - step);
  const isFinal = (width: number) => width <= SMALLEST_SCALABLE_DOTS || isWholeIn({ ...font, name: '0', width });
  const fontWidth = widths.find(isFinal) ?? 1;
  const fontHeight = Math.round((font.height * fontWidth) / font.width);
  return { ...field, fontName: '0', fontWidth, fontHeight };
}

function textBlock(field: LabelField, box: FieldBox) {
  const font: LabelFont = {
    name: field.fontName ?? '0',
    width: roundWithin(field.fontWidth ?? DEFAULT_FONT_DOTS, 1, 400),
    height: roundWithin(field.fontHeight ?? DEFAULT_FONT_DOTS, 1, 400),
  };
  const lineLimit = roundWithin(field.lineLimit ?? 1, 1, 99);
  const spacing = roundWithin(field.lineSpacing ?? 0, -99, 999);
  const contentHeight = Math.max(font.height, lineLimit * font.height + (lineLimit - 1) * spacing);
  const y = box.y + alignmentOffset(field.verticalAlignment, box.height, contentHeight);
  return { y, font, lineLimit, spacing };
}

function textValue(field: LabelField, data: LabelData): string {
  switch (field.key) {
    case 'variant':
      return data.variant ?? [data.color, data.size].filter(Boolean).join(' ');
    case 'barcodeText':
      return data.barcode;
    case 'customText':
      return field.value ?? '';
    default:
      return String(Object.entries(data).find(([key]) => key === field.key)?.[1] ?? '');
  }
}

function priceValue(field: LabelField, data: LabelData): number {
  const isMrp = field.key === 'mrp' || field.useMRP;
  const price = isMrp ? Math.max(data.mrp ?? 0, data.sellingPrice) : data.sellingPrice;
  const scale = 10 ** roundWithin(field.decimalPlaces ?? (field.showDecimals === false ? 0 : 2), 0, 2);
  return Math.round(price * scale) / scale;
}

/** "^", "~", "\" and some control characters start printer commands, so none of them reaches a label's text. */
function printable(text: string, field: LabelField): string {
  const safe = text.replace(/[\^~\\\s\p{Cc}]+/gu, ' ').trim();
  const isWhole = field.truncateMode === 'NONE' || field.key === 'barcodeText';
  const limit = isWhole ? 0 : (field.maxCharacters ?? DEFAULT_MAX_CHARACTERS);
  return limit >= 1 ? safe.slice(0, limit) : safe;
}
