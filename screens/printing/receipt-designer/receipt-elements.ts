/*
 * Lists the parts of a receipt that can be designed and tells which of them share a printed row.
 * One catalogue, ordered by group, yields both the grouped and the flat list of elements. A second
 * table maps rows to their elements, and the lookups at the end read it to get from an element to
 * its row and to tell money rows from the others.
 */
import {
  MONEY_ROW_ELEMENTS,
  type MoneyRowId,
  type ReceiptElementId,
  type ReceiptRowId,
} from '#common/receipts/bill-design';

/**
 * Adds a row for the exchange date. It holds a single element, but its widths divide it into a
 * label and a date.
 */
export type DesignRowId = ReceiptRowId | 'exchangeValid';

export interface ReceiptElement {
  id: ReceiptElementId;
  label: string;
  group: string;
}

/**
 * The order counts: groups and elements appear in the derived lists in the order in which they are
 * written here.
 */
const CATALOGUE: Record<string, [ReceiptElementId, string][]> = {
  Header: [
    ['shopLogo', 'Shop Logo'],
    ['shopName', 'Shop Name'],
    ['address', 'Address'],
    ['phone', 'Phone'],
    ['gst', 'GST Number'],
  ],
  Bill: [
    ['billNumber', 'Bill Number'],
    ['date', 'Date'],
    ['time', 'Time'],
  ],
  Separators: [
    ['separatorAfterBill', 'After Bill Header'],
    ['separatorAfterItemHeader', 'After Item Header'],
    ['separatorAfterItems', 'After Items'],
    ['separatorBeforePayment', 'Before Payment'],
    ['separatorBeforePolicy', 'Before Exchange Policy'],
    ['separatorBeforeBarcode', 'Before Barcode'],
  ],
  'Item Header': [
    ['nameHeader', 'Name Header'],
    ['priceHeader', 'Price Header'],
    ['qtyHeader', 'Qty Header'],
    ['totalHeader', 'Total Header'],
  ],
  'Item Values': [
    ['nameValue', 'Name Value'],
    ['priceValue', 'Price Value'],
    ['qtyValue', 'Qty Value'],
    ['totalValue', 'Total Value'],
  ],
  Totals: [
    ['totalQtyLabel', 'Total Qty Label'],
    ['totalQtyValue', 'Total Qty Value'],
    ['subtotalLabel', 'Subtotal Label'],
    ['subtotalAmount', 'Subtotal Amount'],
    ['discountLabel', 'Discount Label'],
    ['discountAmount', 'Discount Amount'],
    ['taxLabel', 'GST Label'],
    ['taxAmount', 'GST Amount'],
    ['roundOffLabel', 'Round Off Label'],
    ['roundOffAmount', 'Round Off Amount'],
    ['grandTotalLabel', 'Grand Total Label'],
    ['grandTotalAmount', 'Grand Total Amount'],
  ],
  Payment: [
    ['paymentMethodLabel', 'Payment Method Label'],
    ['paymentMethodValue', 'Payment Method Value'],
    ['cashReceivedLabel', 'Cash Received Label'],
    ['cashReceivedAmount', 'Cash Received Amount'],
    ['upiReferenceLabel', 'UPI Reference Label'],
    ['upiReferenceValue', 'UPI Reference Value'],
    ['balanceLabel', 'Balance Label'],
    ['balanceAmount', 'Balance Amount'],
  ],
  Policy: [
    ['policyTitle', 'Exchange Policy Title'],
    ['policyText', 'Exchange Policy Text'],
    ['policyValidUntil', 'Exchange Valid Until'],
  ],
  Barcode: [
    ['barcode', 'Barcode'],
    ['barcodeText', 'Barcode Text'],
  ],
  Footer: [['footer', 'Footer']],
};

/**
 * Copies the group's name into its elements, so that an element taken from the flat list still
 * knows its group.
 */
export const ELEMENT_GROUPS = Object.entries(CATALOGUE).map(([group, entries]) => ({
  name: group,
  elements: entries.map(([id, label]): ReceiptElement => ({ id, label, group })),
}));

export const RECEIPT_ELEMENTS = ELEMENT_GROUPS.flatMap((group) => group.elements);

/**
 * The type demands an entry for each row id, so a new row does not compile until its elements are
 * named here. The money rows come from the shared table.
 */
export const ROW_ELEMENTS: Record<DesignRowId, readonly ReceiptElementId[]> = {
  bill: ['billNumber', 'date', 'time'],
  itemHeader: ['nameHeader', 'priceHeader', 'qtyHeader', 'totalHeader'],
  itemValue: ['nameValue', 'priceValue', 'qtyValue', 'totalValue'],
  ...MONEY_ROW_ELEMENTS,
  exchangeValid: ['policyValidUntil'],
};

/**
 * The filter drops nothing, since the ids are the table's own keys. It is there to narrow them
 * from string to DesignRowId.
 */
const ROW_IDS = Object.keys(ROW_ELEMENTS).filter((id): id is DesignRowId => id in ROW_ELEMENTS);

/**
 * Takes the first row that contains the element: qtyValue gives itemValue. An element that is in
 * no row gives undefined, which callers have to handle.
 */
export function rowOf(element: ReceiptElementId): DesignRowId | undefined {
  return ROW_IDS.find((row) => ROW_ELEMENTS[row].includes(element));
}

/**
 * Also narrows the type, so that the other branch of a caller can index a table that has no money
 * rows.
 */
export function isMoneyRow(row: DesignRowId): row is MoneyRowId {
  return row in MONEY_ROW_ELEMENTS;
}
