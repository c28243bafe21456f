import { roundMoney } from '#common/money';
import type { BillLine } from '../rows/review-row';
import { readRecords, type TextRecord } from './text-records';

const FIELD_COUNT = 4;
/** The patterns below take very long over an endless run of digits or blanks. */
const LONGEST_NUMBER = 40;
const RUPEE_MARKS = /^(₹|rs\.?|inr)\s*|\s*\/-$/gi;
/** As in "2 Pcs". A dozen or a pair is not one piece. */
const PIECES_MARK = /(?<=\d) ?(pcs|pieces|nos|units)\.?$/i;
const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;
/** As in 1,250.00 and 1,25,000. */
const GROUPED_DIGITS = /^\d{1,3}(,\d{2,3})*,\d{3}(\.\d+)?$/;
/** The first of them that names a column counts: a stock summary has other quantities too, as has a sheet with a "Qty". */
const QUANTITY_NAMES = [
  /^closing (stock|balance|qty|quantity)\W*$/i,
  /^(?!.*\b(rate|price|cost|value|free|min|minimum|reorder|alt)\b).*\b(qty|quantity|pcs|pieces|nos)\b/i,
  /^(?!.*\b(value|min|minimum)\b).*\b(stock|units)\b/i,
];
/** Beside what the shop pays may stand what it asks. A tax rate, a discount or a line's total is no price. */
const PRICE_NAMES = [
  /^(?!.*(%|\b(gst|tax|total|value))).*(\bcost\b|\b(purchase|pur|p|buying|net)\b\W*(rate|price)\b)/i,
  /^(?!.*(%|\b(gst|tax|disc|mrp|sell|sale|retail|s\W*rate|total|value))).*\b(rate|price)\b/i,
];
/** What tells garments apart, a tax rate, a discount, a line's total, or what the shop is to ask. */
const OTHER_NAME =
  /^$|^[cis]?gst|%|\b(hsn|barcode|code|design|style|brand|category|lot|batch|size|colou?r|unit|per|disc|mrp|sell|sale|retail|amount|total|value)/i;
const AMOUNT_NAME = /\b(amount|total|value)\b/i;
const TOTAL_ROW = /^(grand |sub[ -]?)?total\W*$/i;

export interface TextBill {
  lines: BillLine[];
  /** One for each line that was not taken, or not all of it. */
  remarks: string[];
}

/**
 * Lines of "SL, description, quantity, price", or with the last two in the columns that the header gives them. Only empty
 * rows and the header are passed over without a remark.
 */
export function importText(text: string): TextBill {
  const records = withoutMargin(readRecords(text)).filter((record) => !isEmptyRow(record));
  const header = records.find(isHeader);
  const columns = figureColumns(header?.fields ?? []);
  const bill: TextBill = { lines: [], remarks: [] };
  for (const record of records.filter((other) => other.text !== header?.text)) {
    const fields = withFiguresFirst(record.fields, columns ?? USUAL_COLUMNS);
    // A comma within a price would give its row more fields than the header.
    const mayBeSplit = record.separator === ',' && record.fields.length !== header?.fields.length;
    const isShifted = mayBeSplit && hasMoreFields(record, header);
    const problem = columns
      ? (problemOf(fields, mayBeSplit) ?? (isShifted ? 'it has more fields than the header' : undefined))
      : UNCLEAR_HEADER;
    if (problem) {
      bill.remarks.push(`Line ${record.lineNumber} was not taken, as ${problem}: ${record.text}`);
      continue;
    }
    bill.lines.push(toBillLine(fields));
    if (fields.slice(FIELD_COUNT).some(Boolean)) {
      bill.remarks.push(`Line ${record.lineNumber} was read without its further fields: ${record.text}`);
    }
  }
  return bill;
}

/** A table often begins in its sheet's second column. There stands the first SL then, and not an article's number. */
function withoutMargin(records: readonly TextRecord[]): TextRecord[] {
  const rows = records.map(({ fields }) => fields).filter((fields) => fields.filter(Boolean).length >= FIELD_COUNT);
  const margin = Math.min(...rows.map((fields) => fields.findIndex(Boolean)));
  const isMargin = rows.some((fields) => numberIn(fields[margin]) === 1);
  return records.map((record) => ({ ...record, fields: record.fields.slice(isMargin ? margin : 0) }));
}

/** A form may have its rows numbered in advance. */
function isEmptyRow({ fields: [first = '', ...others] }: TextRecord): boolean {
  return !others.some(Boolean) && (first === '' || (others.length > 0 && /^\d+$/.test(first)));
}

/** Words in every column, or the names of the figures beside one such as "CGST 2.5%", before the first line of the bill. */
function isHeader({ fields }: TextRecord, position: number, records: readonly TextRecord[]): boolean {
  const filled = fields.filter(Boolean);
  const isAllWords = filled.length >= FIELD_COUNT - 1 && filled.every((field) => !/\d/.test(field));
  const namesFigures =
    columnsNamed(fields, PRICE_NAMES).length > 0 &&
    (columnsNamed(fields, QUANTITY_NAMES).length > 0 || /^\D+$/.test(fields[0] ?? ''));
  return (isAllWords || namesFigures) && !records.slice(0, position).some(isLineOfBill);
}

/** A title may stand in the column of the descriptions, and an invoice number beside it. */
function isLineOfBill({ fields }: TextRecord): boolean {
  const { sl, purchasePrice } = toBillLine(fields);
  return !problemOf(fields) && (sl > 0 || purchasePrice > 0);
}

/** An unquoted comma in the description moves the figures. With the usual columns alone, that leaves no quantity. */
function hasMoreFields({ fields }: TextRecord, header: TextRecord | undefined): boolean {
  return header !== undefined && header.fields.length > FIELD_COUNT && fields.slice(header.fields.length).some(Boolean);
}

function columnsNamed(fields: readonly string[], patterns: readonly RegExp[]): number[] {
  const columnsOf = (pattern: RegExp) =>
    fields.flatMap((field, column) => (column > 1 && !/\d/.test(field) && pattern.test(field) ? [column] : []));
  return patterns.map(columnsOf).find((columns) => columns.length > 0) ?? [];
}

type FigureColumns = Record<'quantity' | 'price', number>;

const USUAL_COLUMNS: FigureColumns = { quantity: 2, price: 3 };
const UNCLEAR_HEADER = 'the header leaves open which column is the quantity or the purchase price';

/** None when there is a choice: a wrong guess would go into the stock and the supplier's account unnoticed. */
function figureColumns(names: readonly string[]): FigureColumns | undefined {
  const quantities = columnsNamed(names, QUANTITY_NAMES);
  const prices = columnsNamed(names, PRICE_NAMES);
  const named = [...quantities, ...prices];
  const others = names.flatMap((name, column) =>
    column > 1 && !named.includes(column) && !OTHER_NAME.test(name) ? [column] : [],
  );
  if (named.length === 0) {
    return names.length === 0 || others.join() === '2,3' ? USUAL_COLUMNS : undefined;
  }
  const [quantity, ...furtherQuantities] = quantities.length > 0 ? quantities : others;
  // A stock sheet may list no purchase price. Where it has an amount instead, that can be the whole line's.
  const noPrice = names.some((name) => AMOUNT_NAME.test(name)) ? undefined : -1;
  const [price = noPrice, ...furtherPrices] = prices.length > 0 ? prices : others;
  const isChoice = furtherQuantities.length + furtherPrices.length > 0;
  return quantity === undefined || price === undefined || isChoice ? undefined : { quantity, price };
}

/** What follows the figures stays next to them, as it may be the rest of a price. The other columns stand apart. */
function withFiguresFirst(fields: string[], columns: FigureColumns): string[] {
  if (fields.length < FIELD_COUNT) {
    return fields;
  }
  // A row can end before a figure that was left empty.
  const { [columns.quantity]: quantity = '', [columns.price]: price = '' } = fields;
  const end = Math.max(columns.quantity, columns.price);
  const others = fields
    .slice(0, end)
    .filter((_field, column) => column > 1 && !Object.values(columns).includes(column));
  return [...fields.slice(0, 2), quantity, price, ...fields.slice(end + 1), '', ...others];
}

function problemOf(fields: readonly string[], mayBeSplit = false): string | undefined {
  const { sl, quantity, purchasePrice } = toBillLine(fields);
  if (fields.length < FIELD_COUNT) {
    return 'it has fewer than four fields';
  }
  if (fields.slice(0, 2).some((field) => TOTAL_ROW.test(field)) && !sl) {
    return 'it is a total';
  }
  if (!Number.isFinite(sl)) {
    return 'its SL is no number';
  }
  if (![quantity, purchasePrice].every((figure) => Number.isFinite(figure) && figure >= 0)) {
    return 'its quantity or price is no number of 0 or more';
  }
  const isLineTotal = numberIn(fields[FIELD_COUNT]) === roundMoney(quantity * purchasePrice);
  return mayBeSplit && hasSplitPrice(fields) && !isLineTotal ? 'its price may hold a comma' : undefined;
}

/** Unquoted, the price 1,100 falls into two fields. */
function hasSplitPrice(fields: readonly string[]): boolean {
  const [price = '', ...further] = fields.slice(FIELD_COUNT - 1);
  const joinedWith = (count: number) => [price.replace(RUPEE_MARKS, ''), ...further.slice(0, count)].join(',');
  return further.length > 0 && [1, 2].some((count) => GROUPED_DIGITS.test(joinedWith(count)));
}

function toBillLine([sl, description = '', quantity, price]: readonly string[]): BillLine {
  const pieces = numberIn(quantity?.replace(PIECES_MARK, ''));
  return { sl: numberIn(sl), description, quantity: pieces, purchasePrice: numberIn(price) };
}

/** An empty field is 0; a missing one is no number. */
function numberIn(field: string | undefined): number {
  if (field && field.length > LONGEST_NUMBER) {
    return Number.NaN;
  }
  const figure = field?.replace(RUPEE_MARKS, '') ?? '';
  const isNumber = field === '' || DECIMAL.test(figure) || GROUPED_DIGITS.test(figure);
  return isNumber ? Number(figure.replaceAll(',', '')) : Number.NaN;
}
