/*
 * Fills in a stored bill design so that the designer finds a value for what it edits. Plain
 * top-level values come from fixed defaults, while row styles, element styles and money row widths
 * are worked out on their own. Those steps read the stored design, not the partly completed one,
 * so a default is not mistaken for a stored value.
 */
import {
  type BillDesign,
  DEFAULT_BILL_ROW_WIDTHS,
  DEFAULT_ITEM_COLUMN_WIDTHS,
  type ElementStyle,
  legacyStyleId,
  moneyRowWidthsOf,
  type ReceiptAlignment,
  type ReceiptElementId,
} from '#common/receipts/bill-design';
import { finiteNumber } from '#common/plain-values';
import { withDefaults } from '../controls/edits';
import { isMoneyRow, RECEIPT_ELEMENTS, ROW_IDS } from './receipt-elements';

const LINE_SPACING = 1.2;

const POLICY_LINES = [
  'Exchange within 7 days',
  'Original bill required',
  'Tags must be intact',
  'No exchange for accessories',
];

const LOGO_STYLE: ElementStyle = {
  visible: true,
  alignment: 'CENTER',
  imageWidth: 120,
  imageHeight: 60,
  imageScale: 1,
  imageFit: 'CONTAIN',
  lockAspectRatio: true,
  bottomMargin: 6,
};

const BARCODE_STYLE: ElementStyle = {
  visible: true,
  alignment: 'CENTER',
  barcodeType: 'EAN13',
  barcodeWidth: 100,
  barcodeHeight: 90,
  barcodeModuleWidth: 2,
  barcodeShowHumanReadable: true,
  barcodeTextFontSize: 10,
  barcodeTextWeight: 'NORMAL',
  barcodeTextGap: 4,
  topMargin: 0,
  bottomMargin: 0,
};

const LARGE_BARCODE_TEXT: ElementStyle = {
  barcodeShowLargeText: true,
  barcodeLargeTextFontSize: 20,
  barcodeLargeTextWeight: 'NORMAL',
  barcodeLargeTextGap: 3,
};

/** The design with a value for everything that the designer edits. What it holds already, known or not, stays. */
export function completedDesign(stored: BillDesign): BillDesign {
  const design = withDefaults(stored, {
    billRowWidths: { ...DEFAULT_BILL_ROW_WIDTHS },
    itemColumnWidths: { ...DEFAULT_ITEM_COLUMN_WIDTHS },
    exchangeValidRowWidths: { label: 65, date: 35 },
    policyText: POLICY_LINES.join('\n'),
    exchangePeriodDays: 7,
    barcode: true,
  });
  // The widths worked out here are spread over the stored ones below, so they win for money rows,
  // while stored entries under other keys stay.
  const moneyRowWidths = ROW_IDS.filter(isMoneyRow).map((row) => [row, moneyRowWidthsOf(stored, row)]);
  return {
    ...design,
    moneyRowWidths: { ...stored.moneyRowWidths, ...Object.fromEntries(moneyRowWidths) },
    rowStyles: completedRowStyles(stored),
    elementStyles: completedElementStyles(stored),
  };
}

function completedRowStyles(design: BillDesign): BillDesign['rowStyles'] {
  // The item row follows the line spacing of nameValue, and without one the design's
  // itemLineSpacing. If nameValue has 1.5, itemValue defaults to 1.5 and the other rows to 1.2.
  const itemSpacing =
    design.elementStyles?.['nameValue']?.lineSpacing ?? finiteNumber(design['itemLineSpacing'], LINE_SPACING);
  const defaults = ROW_IDS.map((row) => {
    const lineSpacing = row === 'itemValue' ? itemSpacing : LINE_SPACING;
    return [row, { lineSpacing, spaceBefore: 0, spaceAfter: 0 }];
  });
  return withDefaults(design.rowStyles ?? {}, Object.fromEntries(defaults));
}

function completedElementStyles(design: BillDesign): BillDesign['elementStyles'] {
  // The loop adds entries, so it works on a copy and leaves the stored design as it was.
  const styles = { ...design.elementStyles };
  for (const { id } of RECEIPT_ELEMENTS) {
    const inherited = olderStyleIds(id).map((olderId) => styles[olderId]);
    // A present style wins, then the first older style found, then the default. Spreading gives
    // the element an object of its own, so separators that inherit headerLine do not share one.
    styles[id] ??= { ...(inherited.find(Boolean) ?? defaultStyle(id)) };
  }
  // The loop leaves a present barcode style alone, so one without the large text settings gets
  // them here.
  return { ...styles, barcode: withDefaults(styles['barcode'] ?? {}, LARGE_BARCODE_TEXT) };
}

/** Older designs kept one style for several elements. */
function olderStyleIds(id: ReceiptElementId): string[] {
  if (id === 'policyValidUntil') {
    return ['policyValidUntilLabel', 'policyValidUntilDate'];
  }
  return id.startsWith('separator') ? ['headerLine'] : [legacyStyleId(id) ?? id];
}

function defaultStyle(id: ReceiptElementId): ElementStyle {
  if (id === 'shopLogo' || id === 'barcode') {
    return id === 'shopLogo' ? LOGO_STYLE : BARCODE_STYLE;
  }
  const isGrandTotal = id.startsWith('grandTotal');
  // An id that starts with grandTotal gets size 16 in bold, one that ends in Header gets 11 in
  // bold. Elements whose id starts with balance are hidden until someone shows them.
  return {
    visible: !id.startsWith('balance'),
    fontSize: isGrandTotal ? 16 : 11,
    fontWeight: isGrandTotal || id.endsWith('Header') ? 'BOLD' : 'NORMAL',
    alignment: defaultAlignment(id),
    letterSpacing: 0,
    lineSpacing: LINE_SPACING,
    topMargin: 0,
    bottomMargin: 0,
  };
}

function defaultAlignment(id: ReceiptElementId): ReceiptAlignment {
  if (id === 'shopName') {
    return 'CENTER';
  }
  // The pattern also matches nameValue, which is excluded by name and so stays on the left.
  const isFigure = id === 'date' || id === 'time' || (/(Amount|Value)$/.test(id) && id !== 'nameValue');
  return isFigure ? 'RIGHT' : 'LEFT';
}
