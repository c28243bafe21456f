/*
 * Knows what a label object is made of: its starting values, its name, its copies and what else
 * must change when one member does. changedField is the common path for edits and also for placing
 * an object in the label, so the fixed price style and the height of the bars hold in both cases.
 * Positions and sizes are in dots of the template's resolution. Measurements use the field as
 * printing reads it, on a copy.
 */
import type { FieldChoice, LabelField } from '#common/labels/layout';
import { readField } from '#common/labels/parse-layout';
import { mmToDots } from '#common/labels/printer-dots';
import { clamp } from '#common/plain-values';
import { type Changes, optionsOf, withEdits } from '../controls/edits';
import { fieldExtent, type PreviewTemplate, type Size } from '../preview/label-geometry';

export const FIELD_KEYS = optionsOf<string>(
  ['shopName', 'Shop name'],
  ['productName', 'Product name'],
  ['brand', 'Brand'],
  ['category', 'Category'],
  ['color', 'Color'],
  ['size', 'Size'],
  ['variant', 'Variant'],
  ['sellingPrice', 'Selling price'],
  ['mrp', 'MRP'],
  ['barcode', 'Barcode'],
  ['barcodeText', 'Barcode text'],
  ['sku', 'SKU'],
  ['batch', 'Batch'],
  ['customText', 'Static text'],
);

/**
 * Serves new objects and also fills the gaps of stored ones, so a changed value here also alters
 * how older layouts open.
 */
export const TEXT_STYLE = {
  fontName: '0',
  fontWidth: 16,
  fontHeight: 16,
  alignment: 'LEFT',
  verticalAlignment: 'TOP',
  rotation: 'N',
  lineLimit: 1,
  lineSpacing: 0,
  textTransform: 'NONE',
  truncateMode: 'END',
} as const;

export const BAR_STYLE = {
  ratio: 2,
  barcodeAutoFit: true,
  showHumanReadable: false,
  humanReadablePosition: 'BOTTOM',
} as const;

/** A selling price always prints as the rupee sign and whole rupees. */
const FIXED_PRICE_STYLE = {
  currencySymbol: 'RUPEE',
  currencyPosition: 'BEFORE',
  currencyGap: 0,
  decimalPlaces: 0,
  prefix: '',
  suffix: '',
  boldSimulation: false,
} as const;

const PRICE_KEYS = ['sellingPrice', 'mrp'];
/**
 * Used for the selling price only. A new MRP starts with the general box of 180 by 22.
 */
const PRICE_BOX = { width: 110, height: 34, fontWidth: 26, fontHeight: 30, alignment: 'RIGHT' } as const;

/**
 * Laid over the general defaults, so a member named here wins.
 */
const NEW_OBJECT_MEMBERS: Partial<Record<string, Partial<LabelField>>> = {
  barcode: { ...BAR_STYLE, y: 60, width: 220, height: 48, barcodeHeight: 48, symbology: 'CODE128', moduleWidth: 1 },
  sellingPrice: { ...FIXED_PRICE_STYLE, ...PRICE_BOX, showDecimals: false },
  mrp: { showDecimals: false, decimalPlaces: 0 },
  customText: { value: 'TEXT' },
};

const COPY_SHIFT_DOTS = 8;

/**
 * A static text goes by its own trimmed words, or by "Static text" when they are blank. A key that
 * is not in the list is shown as it is.
 */
export function fieldLabel({ key, value }: LabelField): string {
  const ownText = key === 'customText' ? String(value ?? '').trim() : '';
  return ownText || (FIELD_KEYS.find((option) => option.value === key)?.label ?? key);
}

/**
 * For a barcode, the general 180 by 22 at y 8 becomes 220 by 48 at y 60, while x 8 and the text
 * style remain.
 */
export function defaultField(key: string): LabelField {
  const box = { x: 8, y: 8, width: 180, height: 22 };
  return { id: newId(key), key, visible: true, ...box, ...TEXT_STYLE, maxCharacters: 48, ...NEW_OBJECT_MEMBERS[key] };
}

/**
 * The new id has to follow the spread, or the copy would share the original's and could not be
 * selected. "SALE" becomes "SALE COPY", and an empty text "TEXT COPY". The shift may cross the
 * edge; the store places the copy afterwards.
 */
export function copyOfField(field: LabelField): LabelField {
  const position = { x: (field.x ?? 0) + COPY_SHIFT_DOTS, y: (field.y ?? 0) + COPY_SHIFT_DOTS };
  const text = field.key === 'customText' ? { value: `${field.value || 'TEXT'} COPY` } : {};
  return { ...field, id: newId(field.key), ...position, ...text };
}

/** The object moved, and failing that shrunk, into the label. A barcode's bars are as high as its box. */
export function placedInside(field: LabelField, template: PreviewTemplate): LabelField {
  const { width, height } = fieldExtent(readField({ ...field }));
  const label = labelSize(template);
  // An object wider than the label would give a negative limit, so it goes to 0. One of 300 dots
  // on a label of 280 ends at x 0 with width 280.
  const x = clamp(field.x ?? 0, 0, Math.max(0, label.width - width));
  const y = clamp(field.y ?? 0, 0, Math.max(0, label.height - height));
  const size = { width: Math.min(width, label.width), height: Math.min(height, label.height) };
  // Goes through changedField because a new height must reach the barcode's bars too.
  return changedField(field, { x, y, ...size });
}

export function withFixedPriceStyle(field: LabelField): LabelField {
  const price: LabelField = { ...field, ...FIXED_PRICE_STYLE };
  // These adjust the currency sign, which has no adjustable size or offset in the fixed style.
  delete price.currencyGlyphWidth;
  delete price.currencyGlyphHeight;
  delete price.currencyOffsetX;
  delete price.currencyOffsetY;
  return price;
}

export function changedField(field: LabelField, changes: Changes<LabelField>): LabelField {
  const changed = withEdits(field, changes);
  // An emptied font height counts as 0 and never stretches the box. A font of 45 lifts a box of 34
  // to 45, while one of 20 leaves it at 34.
  const fontHeight = changes.fontHeight ?? 0;
  if (PRICE_KEYS.includes(field.key) && fontHeight > (changed.height ?? 0)) {
    // A price prints no taller than its box.
    changed.height = fontHeight;
  }
  // Applied after the edits, so no entry can move a selling price away from its fixed style.
  if (field.key === 'sellingPrice') {
    return { ...withFixedPriceStyle(changed), showDecimals: false };
  }
  return field.key === 'barcode' && 'height' in changes ? { ...changed, barcodeHeight: changed.height } : changed;
}

/** A QR code has no text line of its own and cannot be scanned with modules of one dot. */
export function symbologyChanges(field: LabelField, symbology: FieldChoice<'symbology'>): Changes<LabelField> {
  if (symbology !== 'QR') {
    return { symbology };
  }
  // A missing width counts as 1. So 1 becomes 3, while 2 or more is kept.
  const moduleWidth = field.moduleWidth ?? 1;
  return { symbology, showHumanReadable: false, moduleWidth: moduleWidth < 2 ? 3 : moduleWidth };
}

/**
 * A stored count wins. Without one, decimals switched off mean 0, and otherwise 2 are shown.
 */
export function decimalPlacesOf(field: LabelField): number {
  return field.decimalPlaces ?? (field.showDecimals === false ? 0 : 2);
}

export function isInsideLabel(field: LabelField, template: PreviewTemplate): boolean {
  const [x, y] = [field.x ?? 0, field.y ?? 0];
  const { width, height } = fieldExtent(readField({ ...field }));
  const label = labelSize(template);
  // Touching the edge is allowed: x 100 and width 180 fit a label of 280 dots.
  return x >= 0 && y >= 0 && x + width <= label.width && y + height <= label.height;
}

function labelSize({ label_width, label_height, dpi }: PreviewTemplate): Size {
  return { width: mmToDots(label_width, dpi), height: mmToDots(label_height, dpi) };
}

/**
 * The random part keeps apart objects with the same key that are made within one millisecond.
 */
function newId(key: string): string {
  const randomPart = Array.from({ length: 5 }, () => Math.floor(Math.random() * 36).toString(36)).join('');
  return `${key}-${Date.now()}-${randomPart}`;
}
