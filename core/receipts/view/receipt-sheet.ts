import type { BillDesign, ReceiptElementId, ReceiptRowId, ReceiptSeparatorId } from '#common/receipts/bill-design';
import {
  DOTS_PER_CHARACTER,
  type PrintedText,
  type ReceiptLine,
  type ReceiptSegment,
} from '#common/receipts/receipt-view';
import { printerFont } from '#common/receipts/printer-font';
import { boundedNumber, resolveStyle, type StyleDefaults } from './element-style.ts';
import { wrap } from './receipt-texts.ts';
import { fitColumn, underItsColumn, type Column } from './row-segments.ts';

const NO_INSETS = {
  spacingAfter: 0,
  leftMargin: 0,
  rightMargin: 0,
  topPadding: 0,
  bottomPadding: 0,
  leftPadding: 0,
  rightPadding: 0,
} as const;

/** The lines of one receipt as they are added. It styles them by the design and leaves out what that hides. */
export class ReceiptSheet {
  readonly lines: ReceiptLine[] = [];
  readonly warnings: string[] = [];
  readonly design: BillDesign;
  readonly charactersPerLine: number;
  /** In dots. */
  readonly printableWidth: number;

  constructor(design: BillDesign, charactersPerLine: number) {
    this.design = design;
    this.charactersPerLine = charactersPerLine;
    this.printableWidth = charactersPerLine * DOTS_PER_CHARACTER;
  }

  addText(role: ReceiptElementId, text: string, defaults: StyleDefaults, extras?: Partial<ReceiptLine>): void {
    const { visible, ...style } = resolveStyle(this.design, role, defaults);
    if (visible) this.lines.push({ ...NO_INSETS, ...style, role, text, ...extras });
  }

  addSeparator(role: ReceiptSeparatorId): void {
    this.addText(role, '-'.repeat(this.charactersPerLine), { size: 10 });
  }

  /** One block, wrapped to the paper at the default size even where the element's style sets another. */
  addParagraphs(role: ReceiptElementId, paragraphs: string[], defaults: StyleDefaults & { size: number }): void {
    const width = this.regionCharacters(100, defaults.size);
    this.addBlock(role, () => {
      for (const text of paragraphs.flatMap((paragraph) => wrap(paragraph, width))) this.addText(role, text, defaults);
    });
  }

  /** The lines that the function adds share their margins: the first keeps its top one, the last its bottom one. */
  addBlock(name: string, addLines: () => void): void {
    const start = this.lines.length;
    addLines();
    const block = this.lines.slice(start);
    for (const [index, line] of block.entries()) {
      line.blockId = `${name}:${start}`;
      line.blockFirst = index === 0;
      line.blockLast = index === block.length - 1;
      if (!line.blockFirst) line.topMargin = 0;
      if (!line.blockLast) line.bottomMargin = 0;
    }
  }

  addRow(rowId: ReceiptRowId, columns: Column[]): void {
    const fitted = columns.map((column) => ({
      column,
      ...fitColumn(column, resolveStyle(this.design, column.role, column), this.printableWidth),
    }));
    const segments = fitted.map(({ segment }) => segment);
    const shown = segments.filter((segment) => segment.visible);
    if (shown.length === 0) return;

    const { lineSpacing, topMargin, bottomMargin } = this.rowSpacing(rowId, shown);
    this.lines.push(rowLine(rowId, segments, { lineSpacing, topMargin }));
    for (const [index, { column, segment, isDisplaced }] of fitted.entries()) {
      if (!isDisplaced) continue;
      const figure = underItsColumn({ ...segment, text: column.text }, segments.slice(0, index), this.printableWidth);
      if (figure) {
        this.lines.push(rowLine(rowId, [figure], { lineSpacing, topMargin: 0 }));
      } else {
        this.addText(column.role, column.text, column, { topMargin: 0, bottomMargin: 0 });
      }
    }
    // A displaced figure stays directly under its row, so the row's margin follows it.
    const last = this.lines.at(-1);
    if (last) last.bottomMargin = bottomMargin;
  }

  regionCharacters(widthPercent: number, sizePx: number): number {
    const regionWidth = (this.printableWidth * boundedNumber(widthPercent, 0, 0, 100)) / 100;
    return Math.max(1, Math.floor(regionWidth / printerFont(sizePx).cellWidth));
  }

  private rowSpacing(rowId: ReceiptRowId, shown: PrintedText[]) {
    const rowStyle = this.design.rowStyles?.[rowId];
    const largest = (spacing: 'lineSpacing' | 'topMargin' | 'bottomMargin'): number =>
      Math.max(...shown.map((segment) => segment[spacing]));
    return {
      lineSpacing: boundedNumber(rowStyle?.lineSpacing, largest('lineSpacing'), 1, 3),
      topMargin: boundedNumber(rowStyle?.spaceBefore, largest('topMargin'), 0, 40),
      bottomMargin: boundedNumber(rowStyle?.spaceAfter, largest('bottomMargin'), 0, 40),
    };
  }
}

function rowLine(
  rowId: ReceiptRowId,
  segments: ReceiptSegment[],
  spacing: Pick<PrintedText, 'lineSpacing' | 'topMargin'>,
): ReceiptLine {
  const shown = segments.filter((segment) => segment.visible);
  return {
    ...NO_INSETS,
    ...spacing,
    bottomMargin: 0,
    role: `row:${rowId}`,
    text: '',
    align: 'LEFT',
    size: Math.max(11, ...shown.map((segment) => segment.size)),
    bold: false,
    letterSpacing: 0,
    rasterText: false,
    segments,
  };
}
