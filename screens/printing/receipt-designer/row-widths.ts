/*
 * Reads, changes and checks the percentages by which the columns of a receipt row share the paper.
 * Tables tell for a row where its widths are stored, what applies when none are, and how its
 * columns are labelled. Money rows take a separate path, because their widths are nested by row
 * and may lack a half. Nothing here alters the design that is passed in: a change gives a new one.
 */
import { sum } from '#common/plain-values';
import {
  type BillDesign,
  DEFAULT_BILL_ROW_WIDTHS,
  DEFAULT_ITEM_COLUMN_WIDTHS,
  moneyRowWidthsOf,
} from '#common/receipts/bill-design';
import { type DesignRowId, isMoneyRow } from './receipt-elements';

/**
 * Absorbs the rounding of decimal fractions such as 33.3 + 33.4 + 33.3, while 99.9 still fails.
 */
const TOLERANCE = 0.001;

/**
 * Used by the header row and the value row alike, so a width changed in one moves the column in
 * both.
 */
const ITEM_TABLE = {
  member: 'itemColumnWidths',
  heading: 'Item column widths',
  defaults: DEFAULT_ITEM_COLUMN_WIDTHS,
  labels: { name: 'Name', price: 'Price', qty: 'Qty', total: 'Total' },
} as const;

/**
 * The member is the design's field that stores the row's widths. It has to stay a literal type, or
 * the design could not be indexed with it.
 */
const TABLES = {
  bill: {
    member: 'billRowWidths',
    heading: 'Bill row widths',
    defaults: DEFAULT_BILL_ROW_WIDTHS,
    labels: { billNumber: 'Bill number', date: 'Date', time: 'Time' },
  },
  itemHeader: ITEM_TABLE,
  itemValue: ITEM_TABLE,
  exchangeValid: {
    member: 'exchangeValidRowWidths',
    heading: 'Exchange Valid Until widths',
    defaults: { label: 65, date: 35 },
    labels: { label: 'Label Width', date: 'Date Width' },
  },
} as const;

const MONEY_TABLE = { heading: 'Label and value widths', labels: { label: 'Label', value: 'Value' } };

/** The shares of a row's columns, in percent. A money row may lack a half; any other gap spoils the total. */
export function widthTableOf(design: BillDesign, row: DesignRowId) {
  const { heading, labels } = isMoneyRow(row) ? MONEY_TABLE : TABLES[row];
  const widths = widthsOf(design, row);
  // The labels decide the columns, so a stray key among the stored widths is neither listed nor
  // counted.
  const columns = Object.entries<string>(labels).map(([key, label]) => ({ key, label, width: widths[key] }));
  // One missing width turns the sum into NaN, and no comparison with NaN holds, so the row counts
  // as invalid.
  const total = sum(columns, ({ width }) => width ?? (isMoneyRow(row) ? 0 : Number.NaN));
  return { heading, columns, total, isValid: isFull(total) };
}

/**
 * Starts from the widths in force, so the first edit stores the complete set. With no stored
 * exchange widths, a label of 60 gives 60 and 35, which is 95 and invalid until the date is raised
 * to 40.
 */
export function withWidth(design: BillDesign, row: DesignRowId, column: string, width: number): BillDesign {
  const widths = { ...widthsOf(design, row), [column]: width };
  return isMoneyRow(row)
    ? { ...design, moneyRowWidths: { ...design.moneyRowWidths, [row]: widths } }
    : { ...design, [TABLES[row].member]: widths };
}

/** Whether every row fills the paper, also a stored money row that no control shows. */
export function widthsValid(design: BillDesign): boolean {
  // The item header is left out because it shares its widths with the item values.
  const rows: DesignRowId[] = ['bill', 'itemValue', 'exchangeValid'];
  return (
    rows.every((row) => widthTableOf(design, row).isValid) &&
    Object.values(design.moneyRowWidths ?? {}).every((pair) => isFull((pair?.label ?? 0) + (pair?.value ?? 0)))
  );
}

/**
 * Stored widths replace the defaults as a whole and are not merged with them, so a column missing
 * there stays missing. The result is a copy that callers may change.
 */
function widthsOf(design: BillDesign, row: DesignRowId): Partial<Record<string, number>> {
  if (isMoneyRow(row)) {
    return { ...moneyRowWidthsOf(design, row) };
  }
  return { ...(design[TABLES[row].member] ?? TABLES[row].defaults) };
}

function isFull(total: number): boolean {
  return Math.abs(total - 100) < TOLERANCE;
}
