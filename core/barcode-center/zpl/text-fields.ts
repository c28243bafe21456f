/*
 * Writes text and price fields of a layout as ZPL, placed inside a box measured in dots. Both
 * renderers take font size and top edge from textBlock and pass their text through fieldData,
 * which cleans it and then cuts it. They differ in alignment: text leaves it to the printer's ^FB
 * block, while a price is shifted here because glyph and number have to move together.
 */
import { alignmentOffset } from '#common/labels/alignment';
import { DEFAULT_FONT_DOTS, type FieldBox } from '#common/labels/field-box';
import type { LabelData } from '#common/labels/label-data';
import { fieldText, type LabelField } from '#common/labels/layout';
import { formatIndianPrice, priceMetrics, RUPEE_GLYPH_WIDTH } from '#common/labels/price-fit';
import { roundWithin } from '#common/labels/printer-dots';
import { RUPEE_GLYPH_HEIGHT, rupeeGlyphAt } from './rupee-glyph.ts';

const DEFAULT_MAX_CHARACTERS = 48;
const JUSTIFICATIONS = { LEFT: 'L', CENTER: 'C', RIGHT: 'R' };

export function renderTextField(field: LabelField, data: LabelData, box: FieldBox): string {
  const { y, fontWidth, fontHeight, lines, spacing } = textBlock(field, box);
  const font = `^A${field.fontName ?? '0'}${field.rotation ?? 'N'},${fontHeight},${fontWidth}`;
  const block = `^FB${box.width},${lines},${spacing},${JUSTIFICATIONS[field.alignment ?? 'LEFT']},0`;
  const text = fieldText(field, textValue(field, data));
  const drawing = `${font}${block}${field.reversePrint ? '^FR' : ''}${fieldData(text, field)}`;

  const isBold = field.boldSimulation && field.key !== 'shopName';
  // Bold is the same text printed twice, one dot apart. The shop name gets a single stroke
  // whatever its setting.
  const strokes = isBold ? [box.x, box.x + 1] : [box.x];
  return strokes.map((x) => `^FO${x},${y}${drawing}`).join('');
}

/** The rupee glyph followed by the amount in whole rupees. */
export function renderPriceField(field: LabelField, data: LabelData, box: FieldBox): string {
  const { y, fontWidth, fontHeight } = textBlock(field, box);
  const amount = priceValue(field, data);
  const metrics = priceMetrics(amount, box.width, fontWidth, Math.min(fontHeight, box.height), field.currencyGap);
  // The offset covers glyph, gap and number as one unit, which is why the number's own block is
  // left-aligned.
  const x = box.x + alignmentOffset(field.alignment, box.width, metrics.totalWidth);

  return (
    rupeeGlyphAt(x, y + alignmentOffset('MIDDLE', metrics.fontHeight, RUPEE_GLYPH_HEIGHT)) +
    `^FO${x + RUPEE_GLYPH_WIDTH + metrics.gap},${y}` +
    `^A0${field.rotation ?? 'N'},${metrics.fontHeight},${metrics.fontWidth}^FB${metrics.numberWidth},1,0,L,0` +
    fieldData(formatIndianPrice(amount).replace('₹', ''), field)
  );
}

function textBlock(field: LabelField, box: FieldBox) {
  const fontWidth = roundWithin(field.fontWidth ?? DEFAULT_FONT_DOTS, 1, 400);
  const fontHeight = roundWithin(field.fontHeight ?? DEFAULT_FONT_DOTS, 1, 400);
  const lines = roundWithin(field.lineLimit ?? 1, 1, 99);
  const spacing = roundWithin(field.lineSpacing ?? 0, -99, 999);
  // Two lines of 16 with a spacing of 4 are 36 dots high. A spacing of -99 would make that
  // negative, so the height of one line is the least.
  const contentHeight = Math.max(fontHeight, lines * fontHeight + (lines - 1) * spacing);
  const y = box.y + alignmentOffset(field.verticalAlignment, box.height, contentHeight);
  return { y, fontWidth, fontHeight, lines, spacing };
}

function textValue(field: LabelField, data: LabelData): string {
  switch (field.key) {
    case 'variant':
      // Without a ready-made variant the colour and size are joined, and an absent one leaves no
      // stray space.
      return data.variant ?? [data.color, data.size].filter(Boolean).join(' ');
    case 'barcodeText':
      return data.barcode;
    case 'customText':
      return field.value ?? '';
    default:
      // Looks only at the data's own entries, so a key such as "constructor" gives an empty text
      // rather than an inherited member.
      return String(Object.entries(data).find(([key]) => key === field.key)?.[1] ?? '');
  }
}

function priceValue(field: LabelField, data: LabelData): number {
  const price = field.key === 'mrp' || field.useMRP ? (data.mrp ?? data.sellingPrice) : data.sellingPrice;
  // decimalPlaces wins over showDecimals. With one place 100.45 becomes 1005 / 10 = 100.5.
  const scale = 10 ** roundWithin(field.decimalPlaces ?? (field.showDecimals === false ? 0 : 2), 0, 2);
  return Math.round(price * scale) / scale;
}

/** "^", "~" and "\" start printer commands, so they never reach the field data. */
function fieldData(text: string, field: LabelField): string {
  const printable = text.replace(/[\^~\\\s]+/g, ' ').trim();
  // A limit below 1 means no limit. The cut comes after the cleaning, so a run of removed
  // characters counts as one space.
  const limit = field.maxCharacters ?? DEFAULT_MAX_CHARACTERS;
  return `^FD${limit >= 1 ? printable.slice(0, limit) : printable}^FS`;
}
