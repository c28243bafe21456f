import type { LabelProfileCode } from './label-profiles.ts';
import type { LabelField, LabelLayout } from './layout.ts';

const BARS = { key: 'barcode', moduleWidth: 1, ratio: 2, barcodeAutoFit: true } as const;
const PRICE = { key: 'sellingPrice', alignment: 'RIGHT', prefix: 'Rs. ', showDecimals: false } as const;

const BUILT_IN_FIELDS: Record<LabelProfileCode, LabelField[]> = {
  APPAREL_35X22: [
    { key: 'shopName', x: 6, y: 5, fontWidth: 16, fontHeight: 16, maxCharacters: 24 },
    { key: 'productName', x: 6, y: 25, width: 268, fontWidth: 18, fontHeight: 18, maxCharacters: 22 },
    { key: 'variant', x: 6, y: 47, fontWidth: 14, fontHeight: 14, maxCharacters: 20 },
    { ...BARS, x: 6, y: 66, width: 268, height: 40, barcodeHeight: 40 },
    { key: 'barcodeText', x: 6, y: 111, fontWidth: 13, fontHeight: 13 },
    { ...PRICE, x: 170, y: 134, width: 104, fontWidth: 26, fontHeight: 30 },
  ],
  ACCESSORIES_60X12: [
    { key: 'productName', x: 6, y: 4, width: 300, fontWidth: 14, fontHeight: 14, maxCharacters: 28 },
    { ...BARS, x: 6, y: 22, width: 300, height: 32, barcodeHeight: 32 },
    { key: 'barcodeText', x: 6, y: 58, fontWidth: 12, fontHeight: 12 },
    { ...PRICE, x: 350, y: 58, fontWidth: 22, fontHeight: 24 },
  ],
};

/** What a template without fields of its own prints. */
export function defaultLayout(profileCode: LabelProfileCode): LabelLayout {
  return { profileCode, fields: BUILT_IN_FIELDS[profileCode].map((field) => ({ ...field, visible: true })) };
}
