/*
 * Supplies made-up product values for trial labels and picks a barcode value that suits the layout
 * being tried. The type is read from the printed barcode fields, it selects a sample value, and an
 * EAN-13 value is encoded before it is handed on together with its source.
 */
import { encodeEan13 } from '#common/barcodes/ean13-encoder';
import { type LabelLayout, printedFields } from '#common/labels/layout';

const SAMPLE_BARCODES = { CODE128: 'BC000001', QR: 'BC000001', EAN13: '260809000123', EAN8: '2608090' };

export const DESIGNER_SAMPLE = {
  productName: 'Oversized T-Shirt',
  brand: 'Ormida',
  category: 'Apparel',
  color: 'Black',
  size: 'XL',
  variant: 'Black / XL',
  sellingPrice: 599,
  mrp: 699,
  sku: 'SKU000001',
  batch: 'BATCH001',
};

export interface LabelTestPrintData {
  barcodeType: keyof typeof SAMPLE_BARCODES;
  sourceBarcode: string;
  encodedBarcode: string;
}

/** A value that all barcodes of the layout can carry. Beside an EAN-13 the others take its digits. */
export function getLabelTestPrintData(layout: LabelLayout): LabelTestPrintData {
  const barcodes = printedFields(layout).filter((field) => field.key === 'barcode');
  // EAN-13 wins wherever it stands in the layout, since it accepts digits alone, while Code 128
  // and QR can carry its digits too.
  const chosen = barcodes.find((field) => field.symbology === 'EAN13') ?? barcodes[0];
  const barcodeType = chosen?.symbology ?? 'CODE128';
  const sourceBarcode = SAMPLE_BARCODES[barcodeType];
  const encodedBarcode = barcodeType === 'EAN13' ? encodeEan13(sourceBarcode).encodedValue : sourceBarcode;
  return { barcodeType, sourceBarcode, encodedBarcode };
}
