/*
 * Collects the lines of a receipt in the order they are added, each already styled and fitted to
 * the paper. Plain texts, separators and paragraphs go through one method that drops hidden
 * elements and shrinks wide ones. Rows take another path: their columns are fitted one by one and
 * become segments of a single line, followed by lines for figures that found no room. Blocks
 * adjust lines after they were added, so they depend on the order of the list.
 */
import type { BillDesign, ReceiptElementId, ReceiptRowId, ReceiptSeparatorId } from '#common/receipts/bill-design';
import { resolveRowStyle, resolveStyle } from '#common/receipts/element-style';
import {
  DOTS_PER_CHARACTER,
  type PrintedText,
  type ReceiptLine,
  type ReceiptSegment,
} from '#common/receipts/receipt-view';
import { wrap, wrapWhole } from './receipt-texts.ts';
import { capacity, sizedToFit, fitColumn, sharesOf, withoutPrefix, type Column } from './row-segments.ts';

/**
 * Spread first into each line, so that whatever follows can override it.
 */
const NO_INSETS = {
  spacingAfter: 0,
  leftMargin: 0,
  rightMargin: 0,
  topPadding: 0,
  bottomPadding: 0,
  leftPadding: 0,
  rightPadding: 0,
} as const;

const NOTICE_SIZE = 24;

/** The lines of one receipt as they are added. It styles them by the design and leaves out what that hides. */
export class ReceiptSheet {
  readonly lines: ReceiptLine[] = [];
  /**
   * Other modules add to this list directly.
   */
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

  addText(role: ReceiptElementId, text: string, extras?: Partial<ReceiptLine>, isAlwaysShown = false): void {
    const { visible, ...style } = resolveStyle(this.design, role);
    if (!visible && !isAlwaysShown) return;
    // The extras come last and can replace style and text. The fitting below then works with the
    // final size.
    const line = { ...NO_INSETS, ...style, role, text, ...extras };
    this.lines.push(sizedToFit(line, this.printableWidth));
  }

  /** What the reader must not miss. No design can hide or restyle it. */
  addNotice(text: string): void {
    const spacing = { letterSpacing: 0, lineSpacing: 1.2, topMargin: 8, bottomMargin: 8 };
    const font = { size: NOTICE_SIZE, bold: true, rasterText: false };
    // Wrapping leaves a word that is longer than the line whole, and the fitting below then draws
    // it smaller.
    for (const line of wrap(text, capacity({ ...font, ...spacing }, this.printableWidth))) {
      const notice = { ...NO_INSETS, ...spacing, ...font, role: 'notice', text: line, align: 'CENTER' } as const;
      this.lines.push(sizedToFit(notice, this.printableWidth));
    }
  }

  addSeparator(role: ReceiptSeparatorId): void {
    const room = capacity(resolveStyle(this.design, role), this.printableWidth);
    // A large font holds fewer dashes than the line has characters. Without the limit, the fitting
    // would shrink the separator's font instead.
    this.addText(role, '-'.repeat(Math.min(this.charactersPerLine, room)));
  }

  /** One block, wrapped to the paper. */
  addParagraphs(role: ReceiptElementId, paragraphs: string[]): void {
    const width = capacity(resolveStyle(this.design, role), this.printableWidth);
    this.addBlock(role, () => {
      for (const text of paragraphs.flatMap((paragraph) => wrapWhole(paragraph, width))) this.addText(role, text);
    });
  }

  /** The lines that the function adds share their margins: the first keeps its top one, the last its bottom one. */
  addBlock(name: string, addLines: () => void): void {
    const start = this.lines.length;
    addLines();
    // The slice holds the same line objects as the list, so the changes below reach the receipt.
    const block = this.lines.slice(start);
    for (const [index, line] of block.entries()) {
      // The start position tells apart blocks of the same name, such as those of two items.
      line.blockId = `${name}:${start}`;
      line.blockFirst = index === 0;
      line.blockLast = index === block.length - 1;
      if (!line.blockFirst) line.topMargin = 0;
      if (!line.blockLast) line.bottomMargin = 0;
    }
  }

  addRow(rowId: ReceiptRowId, columns: Column[]): void {
    const shares = sharesOf(columns.map((column) => column.widthPercent));
    const fitted = columns.map((column, index) => ({
      column,
      ...this.fit({ ...column, widthPercent: shares[index] ?? 0 }),
    }));
    const segments = fitted.map(({ segment }) => segment);
    // Leaves before anything is added, so a fully hidden row takes no space either.
    if (!segments.some((segment) => segment.visible)) return;

    const { lineSpacing, spaceBefore, spaceAfter } = resolveRowStyle(this.design.rowStyles?.[rowId], segments);
    this.lines.push(rowLine(rowId, segments, { lineSpacing, topMargin: spaceBefore }));
    // Each figure without room gets its own line, in the order of the columns.
    for (const { column, isDisplaced } of fitted) {
      if (isDisplaced) {
        const text =
          this.fit({ ...column, widthPercent: 100, clearance: 0 }).segment.text || withoutPrefix(column.text);
        this.addText(column.role, text, { topMargin: 0, bottomMargin: 0 }, column.isAlwaysShown);
      }
    }
    // A displaced figure stays directly under its row, so the row's margin follows it.
    const last = this.lines.at(-1);
    // When no figure was displaced, the last line is the row itself.
    if (last) last.bottomMargin = spaceAfter;
  }

  /**
   * Adds nothing to the sheet, so it also serves to test whether a column has room.
   */
  fit(column: Column) {
    const style = resolveStyle(this.design, column.role);
    return fitColumn(
      column,
      { ...style, visible: style.visible || column.isAlwaysShown === true },
      this.printableWidth,
    );
  }
}

function rowLine(
  rowId: ReceiptRowId,
  segments: ReceiptSegment[],
  spacing: Pick<PrintedText, 'lineSpacing' | 'topMargin'>,
): ReceiptLine {
  // Hidden segments stay in the row but have no say in its size: visible ones of 11 and 16 give
  // 16, whatever a hidden one has.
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
