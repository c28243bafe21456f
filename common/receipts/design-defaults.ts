// What a receipt prints with where its design is silent. Printing and the designer both read it from here.
import type { BillDesign, ElementStyle, FontSizeField, ReceiptAlignment, ReceiptElementId } from './bill-design.ts';

export const DEFAULT_EXCHANGE_PERIOD_DAYS = 7;

export const DEFAULT_LOGO_STYLE = {
  imageWidth: 120,
  imageHeight: 60,
  imageScale: 1,
  imageFit: 'CONTAIN',
  lockAspectRatio: true,
} as const satisfies ElementStyle;

/**
 * `resolveStyle` covers only text properties, so the barcode and logo settings keep their defaults
 * in these separate objects. The width is a percentage, while the height and module width are
 * dots.
 */
export const DEFAULT_BARCODE_STYLE = {
  barcodeType: 'EAN13',
  barcodeWidth: 100,
  barcodeHeight: 90,
  barcodeModuleWidth: 2,
  barcodeShowHumanReadable: true,
  barcodeTextFontSize: 10,
  barcodeTextWeight: 'NORMAL',
  barcodeTextGap: 4,
} as const satisfies ElementStyle;

/**
 * A string in `size` names a field of the design. `defaultFontSize` reads that field and falls
 * back to the same key in `DEFAULT_FONT_SIZES`, so `itemFontSize` gives 11 when the design leaves
 * it out.
 */
interface TextDefaults {
  /** In pixels, or the design's older field that holds it. */
  size: number | FontSizeField;
  align: ReceiptAlignment;
  bold: boolean;
  bottomMargin: number;
}

/**
 * Without `as const` the alignment would widen to `string` and the entries spreading it would no
 * longer fit `TextDefaults`.
 */
const CENTRED = { align: 'CENTER' } as const;
const RIGHT = { align: 'RIGHT' } as const;
const ITEM = { size: 'itemFontSize' } as const;
const SEPARATOR = { size: 10 };

/**
 * Elements missing here, such as `taxLabel`, take all their values from the base in
 * `textDefaults`; an entry needs only what differs from it.
 */
const TEXT_DEFAULTS: Partial<Record<ReceiptElementId, Partial<TextDefaults>>> = {
  shopLogo: CENTRED,
  shopName: { ...CENTRED, size: 'shopNameFontSize', bold: true },
  address: { ...CENTRED, size: 'addressFontSize', bottomMargin: 8 },
  phone: { ...CENTRED, size: 'phoneFontSize' },
  gst: { ...CENTRED, size: 'gstFontSize' },
  billNumber: { size: 14, bold: true },
  date: { ...RIGHT, size: 10 },
  time: { ...RIGHT, size: 10 },
  separatorAfterBill: SEPARATOR,
  separatorAfterItemHeader: SEPARATOR,
  separatorAfterItems: SEPARATOR,
  separatorBeforePayment: SEPARATOR,
  separatorBeforePolicy: SEPARATOR,
  separatorBeforeBarcode: SEPARATOR,
  nameHeader: { ...ITEM, bold: true },
  priceHeader: { ...ITEM, ...RIGHT, bold: true },
  qtyHeader: { ...ITEM, ...RIGHT, bold: true },
  totalHeader: { ...ITEM, ...RIGHT, bold: true },
  nameValue: ITEM,
  priceValue: { ...ITEM, ...RIGHT },
  qtyValue: { ...ITEM, ...RIGHT },
  totalValue: { ...ITEM, ...RIGHT },
  totalQtyValue: RIGHT,
  subtotalLabel: { size: 'subtotalFontSize' },
  subtotalAmount: { ...RIGHT, size: 'subtotalFontSize' },
  discountAmount: RIGHT,
  taxAmount: RIGHT,
  roundOffAmount: RIGHT,
  grandTotalLabel: { size: 'grandTotalFontSize', bold: true },
  grandTotalAmount: { ...RIGHT, size: 'grandTotalFontSize', bold: true },
  paymentMethodValue: RIGHT,
  cashReceivedAmount: RIGHT,
  upiReferenceValue: RIGHT,
  balanceAmount: RIGHT,
  policyTitle: { ...CENTRED, size: 'policyFontSize', bold: true },
  policyText: { ...CENTRED, size: 'policyFontSize' },
  policyValidUntil: { ...CENTRED, size: 10, bold: true },
  barcode: CENTRED,
  barcodeText: { ...CENTRED, size: 10 },
  footer: { ...CENTRED, size: 'footerFontSize' },
};

export function textDefaults(design: BillDesign, element: ReceiptElementId): TextDefaults {
  // The table entry is spread last so that it overrides the base: `address` becomes centred with a
  // bottom margin of 8 but stays not bold.
  const defaults: TextDefaults = { size: 11, align: 'LEFT', bold: false, bottomMargin: 0, ...TEXT_DEFAULTS[element] };
  // The footer's alignment can also come from a field of the design itself. An alignment in the
  // footer's element style still wins, because `resolveStyle` looks there first.
  return element === 'footer' ? { ...defaults, align: design.footerAlignment ?? defaults.align } : defaults;
}
