export type ReceiptAlignment = 'LEFT' | 'CENTER' | 'RIGHT';
export type ReceiptFontWeight = 'NORMAL' | 'BOLD';
export type ReceiptBarcodeType = 'EAN13' | 'CODE128' | 'CODE39' | 'EAN8';
export type LogoFit = 'CONTAIN' | 'COVER' | 'STRETCH';

/** The rows made of a label and a value. */
export type MoneyRowId =
  | 'totalQty'
  | 'subtotal'
  | 'discount'
  | 'tax'
  | 'roundOff'
  | 'grandTotal'
  | 'paymentMethod'
  | 'cashReceived'
  | 'upiReference'
  | 'balance';

export type ReceiptRowId = 'bill' | 'itemHeader' | 'itemValue' | MoneyRowId;

/** The label and value elements of each money row. Older designs kept one style for both, under the row's id. */
export const MONEY_ROW_ELEMENTS = {
  totalQty: ['totalQtyLabel', 'totalQtyValue'],
  subtotal: ['subtotalLabel', 'subtotalAmount'],
  discount: ['discountLabel', 'discountAmount'],
  tax: ['taxLabel', 'taxAmount'],
  roundOff: ['roundOffLabel', 'roundOffAmount'],
  grandTotal: ['grandTotalLabel', 'grandTotalAmount'],
  paymentMethod: ['paymentMethodLabel', 'paymentMethodValue'],
  cashReceived: ['cashReceivedLabel', 'cashReceivedAmount'],
  upiReference: ['upiReferenceLabel', 'upiReferenceValue'],
  balance: ['balanceLabel', 'balanceAmount'],
} as const satisfies Record<MoneyRowId, readonly [string, string]>;

type ItemColumn = 'name' | 'price' | 'qty' | 'total';

export type ReceiptSeparatorId =
  | 'separatorAfterBill'
  | 'separatorAfterItemHeader'
  | 'separatorAfterItems'
  | 'separatorBeforePayment'
  | 'separatorBeforePolicy'
  | 'separatorBeforeBarcode';

export type ReceiptElementId =
  | 'shopLogo'
  | 'shopName'
  | 'address'
  | 'phone'
  | 'gst'
  | 'billNumber'
  | 'date'
  | 'time'
  | ReceiptSeparatorId
  | `${ItemColumn}Header`
  | `${ItemColumn}Value`
  | (typeof MONEY_ROW_ELEMENTS)[MoneyRowId][number]
  | 'policyTitle'
  | 'policyText'
  | 'policyValidUntil'
  | 'barcode'
  | 'barcodeText'
  | 'footer';

/** Sizes and margins are printer dots. */
export interface ElementStyle {
  visible?: boolean;
  /** Pixels, 8 to 32; 1, 2 and 3 are the older size codes for 11, 16 and 22. */
  fontSize?: number;
  fontWeight?: ReceiptFontWeight;
  alignment?: ReceiptAlignment;
  letterSpacing?: number;
  lineSpacing?: number;
  topMargin?: number;
  bottomMargin?: number;

  // Only on `shopLogo`.
  imageWidth?: number;
  imageHeight?: number;
  imageScale?: number;
  imageFit?: LogoFit;
  lockAspectRatio?: boolean;

  // Only on `barcode`.
  barcodeType?: ReceiptBarcodeType;
  /** The widest an EAN-13 symbol may be, in percent of the printable width. */
  barcodeWidth?: number;
  barcodeHeight?: number;
  barcodeModuleWidth?: number;
  barcodeShowHumanReadable?: boolean;
  barcodeTextFontSize?: number;
  barcodeTextWeight?: ReceiptFontWeight;
  barcodeTextGap?: number;

  // Written by the designer; receipts do not read them.
  barcodeShowLargeText?: boolean;
  barcodeLargeTextFontSize?: number;
  barcodeLargeTextWeight?: ReceiptFontWeight;
  barcodeLargeTextGap?: number;
}

export interface RowStyle {
  lineSpacing: number;
  spaceBefore: number;
  spaceAfter: number;
}

/** An absent switch is off, except `barcode`. */
type SectionSwitch =
  | 'shopName'
  | 'address'
  | 'phone'
  | 'gstNumber'
  | 'invoiceNumber'
  | 'dateTime'
  | 'cashier'
  | 'itemTable'
  | 'subtotal'
  | 'discount'
  | 'tax'
  | 'roundOff'
  | 'total'
  | 'paymentMethod'
  | 'cashReceived'
  | 'upiReference'
  | 'balance'
  | 'footerText'
  | 'barcode';

/** The older size fields, with their defaults. They size the elements whose style sets no size. */
export const DEFAULT_FONT_SIZES = {
  shopNameFontSize: 16,
  addressFontSize: 11,
  phoneFontSize: 11,
  gstFontSize: 11,
  itemFontSize: 11,
  subtotalFontSize: 11,
  grandTotalFontSize: 16,
  policyFontSize: 10,
  footerFontSize: 10,
} as const;

export type FontSizeField = keyof typeof DEFAULT_FONT_SIZES;

export interface MoneyRowWidths {
  label: number;
  value: number;
}

/** What a receipt prints and how. Width tables are in percent of the printable width. */
export interface BillDesign extends Partial<Record<SectionSwitch, boolean>>, Partial<Record<FontSizeField, number>> {
  footerAlignment?: ReceiptAlignment;
  policyText?: string;
  exchangePeriodDays?: number;
  billRowWidths?: Record<'billNumber' | 'date' | 'time', number>;
  itemColumnWidths?: Record<ItemColumn, number>;
  moneyRowWidths?: Partial<Record<MoneyRowId, MoneyRowWidths>>;
  exchangeValidRowWidths?: Record<'label' | 'date', number>;
  rowStyles?: Partial<Record<ReceiptRowId | 'exchangeValid', RowStyle>>;
  /** By element id, or by the style id of an older design. */
  elementStyles?: Partial<Record<string, ElementStyle>>;
  /** Members that receipts do not read are kept as they are. */
  [member: string]: unknown;
}

export const DEFAULT_BILL_ROW_WIDTHS = { billNumber: 50, date: 30, time: 20 } as const;
export const DEFAULT_ITEM_COLUMN_WIDTHS = { name: 50, price: 18, qty: 10, total: 22 } as const;

export function moneyRowWidthsOf(design: BillDesign, row: MoneyRowId): MoneyRowWidths {
  return design.moneyRowWidths?.[row] ?? (row === 'grandTotal' ? { label: 55, value: 45 } : { label: 60, value: 40 });
}

const LEGACY_STYLE_ELEMENTS: Record<string, readonly ReceiptElementId[]> = {
  dateTime: ['date', 'time'],
  itemHeader: ['nameHeader', 'priceHeader', 'qtyHeader', 'totalHeader'],
  itemTable: ['nameValue', 'priceValue', 'qtyValue', 'totalValue'],
  ...MONEY_ROW_ELEMENTS,
};

function legacyStyleId(element: ReceiptElementId): string | undefined {
  return Object.entries(LEGACY_STYLE_ELEMENTS).find(([, elements]) => elements.includes(element))?.[0];
}

/** The element's own style entry, else the entry under which an older design styled it. */
export function elementStyleOf(design: BillDesign, element: ReceiptElementId): ElementStyle {
  const styles = design.elementStyles ?? {};
  if (element === 'policyValidUntil') {
    return styles[element] ?? styles['policyValidUntilLabel'] ?? styles['policyValidUntilDate'] ?? {};
  }
  return styles[element] ?? styles[legacyStyleId(element) ?? element] ?? {};
}
