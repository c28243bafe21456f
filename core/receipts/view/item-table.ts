/*
 * Prints the items of a receipt as a table on the sheet. The constructor turns the items into
 * texts and settles one set of column widths from all of them, so headings and values line up.
 * Adding the table then writes the headings and one block per item: the name beside its figures
 * where they fit, otherwise the name on full lines with the figures below. Trial fits on the sheet
 * decide this before a line is written.
 */
import { sum, trimmedText } from '#common/plain-values';
import { DEFAULT_ITEM_COLUMN_WIDTHS, type ReceiptElementId } from '#common/receipts/bill-design';
import { resolveStyle } from '#common/receipts/element-style';
import { characterPitch } from '#common/receipts/printer-font';
import { DOTS_PER_CHARACTER } from '#common/receipts/receipt-view';
import type { ReceiptItem } from '../receipt-document.ts';
import type { ReceiptSheet } from './receipt-sheet.ts';
import { wrap, wrapWhole, type MoneyText } from './receipt-texts.ts';
import { capacity, sharesOf, withoutPrefix, type Column } from './row-segments.ts';

/**
 * The order is that of the columns on paper, and the destructuring of the roomy widths relies on
 * it.
 */
const FIGURE_COLUMNS = ['price', 'qty', 'total'] as const;
const HEADINGS = { name: 'NAME', price: 'PRICE', qty: 'QTY', total: 'TOTAL' };
/**
 * For the second and later lines of a wrapped name, so the figures print once.
 */
const NO_FIGURES = { price: '', qty: '', total: '' };

/** The least paper between two columns, in dots. */
const CLEARANCE = DOTS_PER_CHARACTER / 2;

type FigureColumn = (typeof FIGURE_COLUMNS)[number];
type Cells = typeof HEADINGS;
type Widths = Record<keyof Cells, number>;

/** The items of a receipt under their headings. No figure is cut, and none is parted from the others of its item. */
export class ItemTable {
  private readonly sheet: ReceiptSheet;
  private readonly rows: Cells[];
  private readonly designed: Widths;
  /**
   * What the rows are printed with: the designed widths, or those with wider figure columns and a
   * narrower name.
   */
  private readonly widths: Widths;

  constructor(sheet: ReceiptSheet, items: ReceiptItem[], money: MoneyText) {
    this.sheet = sheet;
    this.rows = items.map((item) => ({
      name: trimmedText(item.product_name),
      price: money(item.unit_price),
      qty: trimmedText(item.quantity),
      total: money(item.line_total),
    }));
    const stored = sheet.design.itemColumnWidths ?? DEFAULT_ITEM_COLUMN_WIDTHS;
    // Widths that add up to more than 100 shrink in proportion: 50, 30, 20 and 25 make 125 and
    // become 40, 24, 16 and 20.
    const [name = 0, price = 0, qty = 0, total = 0] = sharesOf([stored.name, stored.price, stored.qty, stored.total]);
    this.designed = { name, price, qty, total };
    // Has to come last, since it measures the rows and compares them with the designed widths.
    this.widths = this.roomyWidths();
  }

  add(): void {
    const { sheet } = this;
    sheet.addRow('itemHeader', columnsOf('Header', HEADINGS, this.widths));
    sheet.addSeparator('separatorAfterItemHeader');
    for (const row of this.alikeRows()) {
      const lines = this.besideItsFigures(row) ?? this.aboveItsFigures(row);
      // As one block, the lines of an item have no margins between them.
      sheet.addBlock('itemValue', () => {
        for (const columns of lines) sheet.addRow('itemValue', columns);
      });
    }
    sheet.addSeparator('separatorAfterItems');
  }

  /** In a column where one amount has no room for its currency, none shows it. */
  private alikeRows(): Cells[] {
    // A trial fit shows whether the currency survives. A figure that found no room comes back as
    // an empty text and counts as bare too.
    const isBare = (row: Cells, column: FigureColumn) => {
      const cell = columnsOf('Value', row, this.widths).find(({ role }) => role === `${column}Value`);
      const { text } = cell ? this.sheet.fit(cell).segment : { text: '' };
      return text === withoutPrefix(text);
    };
    const bareColumns = FIGURE_COLUMNS.filter((column) => this.rows.some((row) => isBare(row, column)));
    // Works on copies, so the stored rows keep their currency. If 12,000.00 has room only without
    // its sign, 120.00 in the same column loses its sign as well.
    return this.rows.map((row) =>
      bareColumns.reduce((cells, column) => ({ ...cells, [column]: withoutPrefix(cells[column]) }), row),
    );
  }

  /** Nothing when a figure is too long for its column, or the widened columns have left the name too little room. */
  private besideItsFigures(row: Cells): Column[][] | undefined {
    const { sheet, widths } = this;
    const nameWidth = capacity(resolveStyle(sheet.design, 'nameValue'), (sheet.printableWidth * widths.name) / 100);
    const names = wrap(row.name, nameWidth);
    // An empty name still gives one line, which carries the figures.
    const lines = names.map((name, index) => columnsOf('Value', { ...(index ? NO_FIGURES : row), name }, widths));
    // Only a column narrower than designed counts as squeezed. At the designed width, a word that
    // is too long stays here and is cut or drawn smaller by the fitting.
    const isSqueezed = widths.name < this.designed.name && names.some((name) => name.length > nameWidth);
    return isSqueezed || lines.flat().some((column) => sheet.fit(column).isDisplaced) ? undefined : lines;
  }

  /** The price takes the name's room too, so each figure still ends under its heading. */
  private aboveItsFigures(row: Cells): Column[][] {
    const { sheet, widths } = this;
    const lineWidth = capacity(resolveStyle(sheet.design, 'nameValue'), sheet.printableWidth);
    const names = wrapWhole(row.name, lineWidth).map((text): Column[] => [
      { role: 'nameValue', text, widthPercent: 100 },
    ]);
    const figures = { ...row, price: withoutPrefix(row.price), total: withoutPrefix(row.total) };
    // The name's column is dropped and its share goes to the price. With widths of 40, 20, 15 and
    // 25 the price gets 60 and still ends at 60 percent of the paper.
    return [...names, columnsOf('Value', figures, { ...widths, price: widths.name + widths.price }).slice(1)];
  }

  /** The design's widths, unless headings, quantities or totals would run together. The name then gives way. */
  private roomyWidths(): Widths {
    const [price = 0, qty = 0, total = 0] = FIGURE_COLUMNS.map((column) => this.roomyWidth(column));
    // What the figure columns gain over the design, never less than 0. If the quantity grows from
    // 15 to 18, the name goes from 40 to 37. A gain larger than the name's whole share leaves the
    // design as it is.
    const taken = price + qty + total - sum([...FIGURE_COLUMNS], (column) => this.designed[column]);
    return taken <= this.designed.name ? { name: this.designed.name - taken, price, qty, total } : this.designed;
  }

  private roomyWidth(column: FigureColumn): number {
    const designed = this.designed[column];
    // Prices are left out because one that is too long can move below the name and use its room.
    // The others are measured without currency, which they may drop.
    const figures = column === 'price' ? [] : this.rows.map((row) => withoutPrefix(row[column]));
    const needed = Math.max(
      designed > 0 ? this.dotsOf(`${column}Header`, HEADINGS[column]) : 0,
      ...figures.map((figure) => this.dotsOf(`${column}Value`, figure)),
    );
    const percentOf = (dots: number): number => (100 * dots) / this.sheet.printableWidth;
    // One clearance is enough to keep the designed width, but a column that has to grow gets two.
    // Nothing to measure, as in a hidden column, also keeps the design.
    return needed === 0 || percentOf(needed + CLEARANCE) <= designed ? designed : percentOf(needed + 2 * CLEARANCE);
  }

  private dotsOf(role: ReceiptElementId, text: string): number {
    const style = resolveStyle(this.sheet.design, role);
    return style.visible ? text.length * characterPitch(style) : 0;
  }
}

function columnsOf(kind: 'Header' | 'Value', cells: Cells, widths: Widths): Column[] {
  const figures = FIGURE_COLUMNS.map((column): Column => ({
    role: `${column}${kind}`,
    text: cells[column],
    widthPercent: widths[column],
    isFigure: kind === 'Value' && cells[column] !== '',
    clearance: CLEARANCE,
  }));
  // The name has to stay first, because the layout with figures below removes it by position.
  return [{ role: `name${kind}`, text: cells.name, widthPercent: widths.name }, ...figures];
}
