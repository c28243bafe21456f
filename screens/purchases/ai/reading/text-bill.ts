import { roundMoney } from '#common/money';
import type { BillLine } from '../rows/review-row';
import { readRecords, type TextRecord } from './text-records';

export const EXPECTED_COLUMNS = 'Expected: SL, description, quantity, purchase price.';

const FIELD_COUNT = 4;
const QUANTITY_NAME = /^(qty|quantity|pcs|pieces|nos|stock)\.?$/i;
/** As in "Rate" and "Purchase Price (₹)". */
const PRICE_NAME = /^((purchase|cost|unit) price|purchase( rate)?|cost|price|rate)( ?\(?(₹|rs\.?|inr)\)?)?$/i;
/** The patterns below take very long over an endless run of digits or blanks. */
const LONGEST_NUMBER = 40;
const RUPEE_MARKS = /^(₹|rs\.?|inr)\s*|\s*\/-$/gi;
/** As in "2 Pcs". A dozen or a pair is not one piece. */
const PIECES_MARK = /(?<=\d) ?(pcs|pieces|nos|units)\.?$/i;
const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;
/** As in 1,250.00 and 1,25,000. */
const GROUPED_DIGITS = /^\d{1,3}(,\d{2,3})*,\d{3}(\.\d+)?$/;
/** A sum may stand under its column without a word. */
const TOTAL_NAME = /^$|\btotal\b/i;

export interface TextBill {
  lines: BillLine[];
  /** One for each line that was not taken, and one on further columns. */
  remarks: string[];
}

/** Lines in the four expected columns. Only empty rows and the header are passed over without a remark. */
export function importText(text: string, fileName = 'the file'): TextBill {
  const records = withoutMargin(readRecords(text)).filter((record) => !isEmptyRow(record));
  const header = findHeader(records, fileName);
  const bill: TextBill = { lines: [], remarks: [] };
  let hasFurtherFields = false;
  for (const record of records.filter((other) => other.text !== header?.text)) {
    const problem = problemOf(record, header);
    if (problem) {
      bill.remarks.push(`Line ${record.lineNumber} was not taken, as ${problem}: ${record.text}`);
    } else {
      bill.lines.push(toBillLine(record));
      hasFurtherFields ||= record.fields.slice(FIELD_COUNT).some(Boolean);
    }
  }
  if (hasFurtherFields) {
    bill.remarks.unshift('Only the first four columns were read: SL, description, quantity, purchase price.');
  }
  return bill;
}

/** A table often begins in its sheet's second column. There stands the first SL then, and not an article's number. */
function withoutMargin(records: TextRecord[]): TextRecord[] {
  const hasMargin =
    records.every(({ fields }) => !fields[0]) &&
    records.some(({ fields }) => numberIn(fields[1]) === 1 && fields[FIELD_COUNT]);
  return hasMargin ? records.map((record) => ({ ...record, fields: record.fields.slice(1) })) : records;
}

/** A form may have its rows numbered in advance. */
function isEmptyRow({ fields: [first = '', ...others] }: TextRecord): boolean {
  return !others.some(Boolean) && (first === '' || (others.length > 0 && /^\d+$/.test(first)));
}

/** Where no row has the expected names, one with others in their place would leave a choice. A title has numbers too. */
function findHeader(records: readonly TextRecord[], fileName: string): TextRecord | undefined {
  const rows = records.filter(({ fields }) => fields.length >= FIELD_COUNT);
  const header = rows.find(
    ({ fields: [, , quantity = '', price = ''] }) => QUANTITY_NAME.test(quantity) && PRICE_NAME.test(price),
  );
  const first = rows.find(
    ({ fields: [sl, description = '', quantity, price] }) =>
      numberIn(sl) > 0 || (quantity && price && !/\d/.test(description)),
  );
  const [sl, , quantity = '', price = ''] = first?.fields ?? [];
  if (!header && /^\D+$/.test(sl || quantity)) {
    throw new Error(`The third and fourth column of ${fileName} are "${quantity}" and "${price}". ${EXPECTED_COLUMNS}`);
  }
  return header;
}

function problemOf(record: TextRecord, header: TextRecord | undefined): string | undefined {
  const { sl, quantity, purchasePrice } = toBillLine(record);
  if (record.fields.length < FIELD_COUNT) {
    return 'it has fewer than four fields';
  }
  if (!sl && TOTAL_NAME.test(record.fields.slice(0, 2).join(''))) {
    return 'it is a total';
  }
  if (!Number.isFinite(sl)) {
    return 'its SL is no number';
  }
  if (![quantity, purchasePrice].every((figure) => Number.isFinite(figure) && figure >= 0)) {
    return 'its quantity or price is no number of 0 or more';
  }
  return isSplit(record, header) ? 'a comma may have split its description or price' : undefined;
}

/** An unquoted comma gives its row more fields than the header, or the price 1,100 looks like two. */
function isSplit({ fields, separator }: TextRecord, header: TextRecord | undefined): boolean {
  const hasMoreFields = header !== undefined && fields.slice(header.fields.length).some(Boolean);
  const isLikeHeader = fields.length === header?.fields.length;
  return separator === ',' && (hasMoreFields || (!isLikeHeader && hasSplitPrice(fields)));
}

/** Not when the line's total follows its price. */
function hasSplitPrice([, , quantity, price = '', ...further]: readonly string[]): boolean {
  const joinedWith = (count: number) => [price.replace(RUPEE_MARKS, ''), ...further.slice(0, count)].join(',');
  const isTotal = numberIn(further[0]) === roundMoney(numberIn(quantity) * numberIn(price));
  return !isTotal && further.length > 0 && [1, 2].some((count) => GROUPED_DIGITS.test(joinedWith(count)));
}

function toBillLine({ fields: [sl, description = '', quantity, price] }: TextRecord): BillLine {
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
