/*
 * Keeps the state of a tree-shaped table: collapse flags by line key, and at most one open cell
 * with its value and message. The lines are derived from the review store's rows, and the shown
 * list leaves out what lies below a collapsed line. An edit runs from begin through set value to
 * commit, which checks the value and writes it to the review store's rows, so the lines are worked
 * out again from there. Beginning another cell commits the open one first, and a refusal keeps the
 * open cell where it is.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { ValueField } from '../../draft/variant-values';
import { PurchaseLists } from '../../purchase-lists';
import { ReviewStore } from '../review-store';
import { isValidValue, withCalculatedRow, withVariantEdit } from '../rows/row-edits';
import { type StructureLine, structureOf } from './structure-lines';

const REFUSALS: Record<ValueField, string> = {
  quantity: 'Enter a whole-number quantity of zero or more.',
  purchasePrice: 'Enter a valid purchase price of zero or more.',
  marginPercent: 'Enter a valid margin of zero or more.',
  sellingPrice: 'Enter a valid selling price of zero or more.',
};

export interface Cell {
  line: StructureLine;
  field: ValueField;
}

/**
 * The line is the one held when the cell was opened. Rows may be rebuilt meanwhile, so cells are
 * matched by line key and field, not by object.
 */
interface CellEdit extends Cell {
  /** Null while the field is empty. */
  value: number | null;
  /**
   * Set by the first change, even back to the same number. While it is false a commit writes
   * nothing, so merely opening a cell does not replace the stored figure with its rounded one.
   */
  dirty: boolean;
}

/** The table holds only which lines are collapsed and the one open cell. Its lines follow from the rows. */
@Injectable()
export class StructureTableStore {
  private readonly review = inject(ReviewStore);
  private readonly lists = inject(PurchaseLists);
  /** By line key. A line without an entry is expanded. */
  private readonly structureExpanded = signal<ReadonlyMap<string, boolean>>(new Map());
  private readonly structureSummary = computed(() =>
    this.review
      .rows()
      .map((row) => structureOf(row, this.lists.product(row.productId), !this.review.issues().has(row.id))),
  );

  readonly structureCellEdit = signal<CellEdit | null>(null);
  readonly structureCellError = signal('');
  /**
   * Read once as the store is created. The order matters too: neighbourOf walks the cells of a
   * line in it.
   */
  readonly structureTableFields: readonly ValueField[] = this.review.openingStockMode
    ? ['quantity', 'purchasePrice', 'marginPercent', 'sellingPrice']
    : ['quantity', 'purchasePrice', 'marginPercent'];
  readonly structureTableLines = computed(() => this.shownOf(this.structureSummary()));

  isExpanded(line: StructureLine): boolean {
    return this.structureExpanded().get(line.key) ?? true;
  }

  toggleStructureNode(line: StructureLine): void {
    // The map is copied because a signal compares by reference and would not notice a change
    // inside the old one. A line without an entry counts as expanded, so its first toggle stores
    // false.
    this.structureExpanded.update((flags) => new Map(flags).set(line.key, !this.isExpanded(line)));
  }

  expandRows(rowIds: readonly string[]): void {
    // Dropping an entry expands its line again. This relies on line keys beginning with the id of
    // their row. With no ids every flag stays, but the open edit is still cancelled.
    const ofOtherRows = [...this.structureExpanded()].filter(([key]) => !rowIds.some((id) => key.startsWith(id)));
    this.structureExpanded.set(new Map(ofOtherRows));
    this.cancelStructureCellEdit();
  }

  resetStructureTable(): void {
    this.structureExpanded.set(new Map());
    this.cancelStructureCellEdit();
  }

  structureCellEditable({ line, field }: Cell): boolean {
    return line.editable && this.structureTableFields.includes(field);
  }

  isOpen({ line, field }: Cell): boolean {
    const edit = this.structureCellEdit();
    return edit?.line.key === line.key && edit.field === field;
  }

  beginStructureCellEdit(cell: Cell): void {
    // The commit comes last because it has effects: a cell that may not open leaves the current
    // edit untouched.
    if (!this.structureCellEditable(cell) || this.review.productSaving.active() || !this.commitStructureCellEdit()) {
      return;
    }
    // The commit may have changed this very line.
    const line = this.structureTableLines().find(({ key }) => key === cell.line.key) ?? cell.line;
    this.structureCellError.set('');
    // At most four decimals are offered for editing: 33.333333 opens as 33.3333, and 12.5 stays
    // 12.5.
    this.structureCellEdit.set({ line, field: cell.field, value: Number(line[cell.field].toFixed(4)), dirty: false });
  }

  setStructureCellValue(value: number | null): void {
    // With no cell open the value stays null, so a late input event cannot open one.
    this.structureCellEdit.update((edit) => edit && { ...edit, value, dirty: true });
  }

  /** Answers false for a refused value, whose cell stays open. */
  commitStructureCellEdit(): boolean {
    const edit = this.structureCellEdit();
    if (edit?.dirty) {
      // An emptied field is refused like an invalid number, not stored as zero. An unchanged edit,
      // or none at all, skips this check and the method answers true.
      if (edit.value === null || !isValidValue(edit.field, edit.value)) {
        this.structureCellError.set(REFUSALS[edit.field]);
        return false;
      }
      this.updateStructureLine(edit, edit.value);
      this.structureCellError.set('');
    }
    this.structureCellEdit.set(null);
    return true;
  }

  cancelStructureCellEdit(): void {
    this.structureCellEdit.set(null);
    this.structureCellError.set('');
  }

  /** A refused value is dropped, and its message stays. */
  blurStructureCell(cell: Cell): void {
    // Enter or Tab may already have closed this cell or opened another by the time it loses focus.
    // Without this check its blur would commit the other cell.
    if (this.isOpen(cell) && !this.commitStructureCellEdit()) {
      this.structureCellEdit.set(null);
    }
  }

  /** The editable cell after or before another, line by line. */
  neighbourOf(cell: Cell, step: 1 | -1): Cell | undefined {
    const cells = this.structureTableLines()
      .filter((line) => line.editable)
      .flatMap((line) => this.structureTableFields.map((field) => ({ line, field })));
    // With three fields, the quantity of the second editable line is at 3, so a step of -1 gives
    // 2, the margin of the line before. Stepping past either end gives undefined, which callers
    // take as no neighbour.
    return cells[cells.findIndex(({ line, field }) => line.key === cell.line.key && field === cell.field) + step];
  }

  private updateStructureLine({ line, field }: Cell, value: number): void {
    const edit = { field, value, mode: this.review.mode };
    this.review.updateRows([line.row.id], (row) => {
      const product = this.lists.product(row.productId);
      // A line at level 0 changes the row as a whole, and a deeper one only the variants of its
      // skuIds. The row comes from the callback, not from the line, which may be older.
      return line.level === 0
        ? withCalculatedRow(row, product, edit)
        : withVariantEdit(row, product, line.skuIds, edit);
    });
  }

  private shownOf(lines: readonly StructureLine[]): StructureLine[] {
    // A parent comes right before its children. Collapsing it hides the whole branch but keeps the
    // flags of deeper lines, so they return as they were.
    return lines.flatMap((line) => [line, ...(this.isExpanded(line) ? this.shownOf(line.children) : [])]);
  }
}
