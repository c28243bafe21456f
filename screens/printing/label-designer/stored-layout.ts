/*
 * Translates between a stored template row and what the designer edits and saves. On the way in,
 * unusable parts are dropped and each object gets a position, a box, a style and an id, with extra
 * care for prices and barcodes. On the way out, the row's columns are combined with a layout into
 * the input of a save.
 */
import { requestedFieldBox } from '#common/labels/field-box';
import type { LabelField, LabelLayout } from '#common/labels/layout';
import { readField } from '#common/labels/parse-layout';
import { mmToDots } from '#common/labels/printer-dots';
import type { LabelTemplateInput, ListedLabelTemplate } from '#common/labels/template-records';
import { isRecord, parseJson } from '#common/plain-values';
import { profileOf } from '../context/label-rows';
import { withDefaults } from '../controls/edits';
import { BAR_STYLE, decimalPlacesOf, TEXT_STYLE, withFixedPriceStyle } from './label-objects';

/** The stored layout made ready for editing. Members that the designer does not know travel with it. */
export function normalizeLayout(template: ListedLabelTemplate): LabelLayout {
  const profileCode = profileOf(template);
  const stored = parseJson(template.layout_json);
  // Stored text that yields no record opens as an empty layout, so the template can still be
  // designed anew.
  if (!isRecord(stored)) {
    return { profileCode, fields: [] };
  }
  const labelWidth = mmToDots(template.label_width, template.dpi);
  const fields = Array.isArray(stored['fields']) ? stored['fields'].filter(isRecord) : [];
  // The profile follows the spread, so the row's own profile wins over one named in the text. The
  // position counts from 1, after unusable entries are left out.
  return { ...stored, profileCode, fields: fields.map((field, index) => openField(field, index + 1, labelWidth)) };
}

/** The template as it was loaded, with another layout. */
export function templateInputOf(template: ListedLabelTemplate, layout: LabelLayout): LabelTemplateInput {
  return {
    templateCode: template.template_code,
    templateName: template.template_name,
    labelProfile: profileOf(template),
    labelWidth: template.label_width,
    labelHeight: template.label_height,
    paperType: template.paper_type,
    dpi: template.dpi,
    layoutJson: JSON.stringify(layout),
    isDefault: Boolean(template.is_default),
    isActive: Boolean(template.is_active),
  };
}

/**
 * Values that are stored win over the defaults, except for x and y when they are not usable
 * numbers. The id is made of key and position, such as "barcode-2", so opening the same text again
 * gives the same ids.
 */
function openField(stored: Record<string, unknown>, position: number, labelWidth: number): LabelField {
  const x = finiteOrZero(stored['x']);
  const placed: LabelField = { key: '', ...stored, x, y: finiteOrZero(stored['y']) };
  const field = withDefaults(placed, {
    id: `${placed.key}-${position}`,
    width: Math.max(1, labelWidth - x),
    height: requestedFieldBox(readField(stored)).height,
    ...TEXT_STYLE,
    reversePrint: false,
  });
  switch (placed.key) {
    case 'sellingPrice':
      return withFixedPriceStyle(field);
    case 'mrp':
      return openMrp(field);
    case 'barcode':
      return openBarcode(field);
    default:
      return field;
  }
}

function openMrp(field: LabelField): LabelField {
  // Read before the defaults go in, since the default prefix contains the sign itself. A stored
  // "₹" leads to RUPEE with gap 0, a missing prefix to NONE with gap 2.
  const hasRupeeSign = String(field.prefix).includes('₹');
  return withDefaults(field, {
    prefix: '₹',
    currencySymbol: hasRupeeSign ? 'RUPEE' : 'NONE',
    currencyPosition: 'BEFORE',
    currencyGap: hasRupeeSign ? 0 : 2,
    currencyGlyphWidth: 18,
    currencyGlyphHeight: 24,
    currencyOffsetX: 0,
    currencyOffsetY: 0,
    decimalPlaces: decimalPlacesOf(field),
  });
}

function openBarcode(field: LabelField): LabelField {
  const moduleWidth = field.symbology === 'QR' ? 3 : 1;
  // The box decides the height of the bars, even over a stored barcodeHeight. That height is only
  // used earlier, to find a missing box height.
  return { ...withDefaults(field, { ...BAR_STYLE, qrErrorCorrection: 'M', moduleWidth }), barcodeHeight: field.height };
}

/**
 * A number in quotes counts as 0, and so does one like 1e999, which parses to Infinity.
 */
function finiteOrZero(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
}
