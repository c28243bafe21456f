import type { FieldBox } from '#common/labels/field-box';
import { drawField, type LabelSurface } from '#common/labels/field-marks';
import type { LabelData } from '#common/labels/label-data';
import type { LabelField } from '#common/labels/layout';

const SAMPLE = {
  productName: 'MILITARY PANT',
  color: 'GREEN',
  size: 'XL',
  variant: 'GREEN / XL',
  sellingPrice: 569,
  mrp: 699,
  sku: 'SKU-001',
  brand: 'BRAND',
  category: 'APPAREL',
  batch: 'BATCH-1',
};

const TEXTS_OF_ANY_LENGTH = ['productName', 'brand', 'category', 'color', 'size', 'variant'];

/** The barcodes are those of a test print, and their bars as wide as a unit's. */
export function sampleData(fields: LabelField[], shopName: string): LabelData {
  const needsDigits = fields.some((field) => field.key === 'barcode' && field.symbology === 'EAN13');
  return { ...SAMPLE, shopName, barcode: needsDigits ? '2608090001235' : 'BC000001' };
}

/** The room of a field whose text is as long as it comes, since a text of several lines can reach the field below. */
export function longestRoom(field: LabelField, data: LabelData, surface: LabelSurface): FieldBox {
  // A size or variant shrinks once it is too long, so a name shows the most room that its lines take.
  const drawn = TEXTS_OF_ANY_LENGTH.includes(field.key) ? { ...field, key: 'productName' } : field;
  return drawField(drawn, { ...data, productName: `${SAMPLE.productName} `.repeat(8) }, surface).room;
}
