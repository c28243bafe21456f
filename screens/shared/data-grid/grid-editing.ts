/*
 * Drives entry into a grid one cell at a time: start opens a cell, change or searchLookup alters
 * its draft, and commit or chooseResult writes it. Both end in finish, which sends the host a new
 * list, reports the change, closes the cell and moves to the next editable one. The host owns the
 * rows, and its rowsChanged has to lead to the new list being stored, since the next commit reads
 * the row from the host again.
 */
import { signal } from '@angular/core';
import { LatestRequest } from '../state/latest-request';
import { isEmptyValue } from './cell-text';
import type { DataGridColumn, DataGridEntryChange } from './data-grid-types';
import { valueAt, withValueAt } from './field-path';

export interface EditingHost<Row> {
  rows(): readonly Row[];
  visibleColumns(): readonly DataGridColumn<Row>[];
  /** The row to append when editing moves past the last cell, if the grid does that. */
  rowToAppend(): Row | undefined;
  rowsChanged(rows: Row[]): void;
  entryChanged(change: DataGridEntryChange<Row>): void;
}

export interface EditingCell<Row> {
  /** The position in the host's list. */
  rowIndex: number;
  columnIndex: number;
  column: DataGridColumn<Row>;
}

/** Forward or backward. */
type Direction = 1 | -1;

export function isEditable<Row>(column: DataGridColumn<Row>): boolean {
  return column.editable === true && column.editor !== undefined;
}

/** The one cell that an entry grid is editing, and the way from it to the next. */
export class GridEditing<Row extends object> {
  readonly cell = signal<EditingCell<Row> | null>(null);
  readonly value = signal<unknown>(null);
  readonly error = signal('');
  readonly lookupResults = signal<readonly unknown[]>([]);
  readonly highlighted = signal(0);
  readonly lookupSearch = new LatestRequest();

  constructor(private readonly host: EditingHost<Row>) {}

  isEditing(rowIndex: number, columnIndex: number): boolean {
    const cell = this.cell();
    return cell?.rowIndex === rowIndex && cell.columnIndex === columnIndex;
  }

  /**
   * Rows can be passed in because the host may not yet return a list it has just been sent. Asking
   * for the cell already open does nothing, so its draft survives.
   */
  start(rowIndex: number, columnIndex: number, rows = this.host.rows()): void {
    const column = this.host.visibleColumns()[columnIndex];
    if (column && isEditable(column) && !this.isEditing(rowIndex, columnIndex)) {
      this.cancel();
      this.cell.set({ rowIndex, columnIndex, column });
      this.value.set(valueAt(rows[rowIndex], column.field));
    }
  }

  cancel(): void {
    this.cell.set(null);
    this.change(null);
    this.showResults([]);
    this.lookupSearch.cancel();
  }

  change(value: unknown): void {
    this.value.set(value);
    this.error.set('');
  }

  commit(direction: Direction): void {
    const cell = this.cell();
    const row = cell && this.host.rows()[cell.rowIndex];
    if (!cell || !row) {
      return;
    }
    const value = this.value();
    // A refusal leaves the cell open with its draft; an empty text means the value is accepted.
    this.error.set(refusalOf(cell, value, row));
    if (!this.error()) {
      this.finish(cell, withValueAt(row, cell.column.field ?? '', value), value, direction);
    }
  }

  async searchLookup(text: string): Promise<void> {
    this.change(text);
    const lookup = this.cell()?.column.lookup;
    const query = text.trim();
    if (!lookup || query.length < (lookup.minimumQueryLength ?? 0)) {
      // A search under way was for other text, so it must not fill the list now.
      this.lookupSearch.cancel();
      this.showResults([]);
      return;
    }
    await this.lookupSearch.run(
      () => lookup.search(query),
      (items) => {
        this.showResults(items);
      },
      (failure) => {
        console.error('[OmDataGrid] Lookup search failed.', failure);
        this.showResults([]);
      },
    );
  }

  moveHighlight(direction: Direction): void {
    // Stays within the results: with two of them, a step on from 1 gives 1. An empty list gives -1
    // from the inner bound, which the outer one lifts to 0.
    this.highlighted.update((index) => Math.max(0, Math.min(index + direction, this.lookupResults().length - 1)));
  }

  chooseResult(index = this.highlighted()): void {
    const cell = this.cell();
    const lookup = cell?.column.lookup;
    const row = cell && this.host.rows()[cell.rowIndex];
    const item = this.lookupResults()[index];
    if (!cell || !lookup || !row || item === undefined) {
      return;
    }
    const value = lookup.getValue(item);
    const changedRow = withValueAt(row, cell.column.field ?? '', value);
    // Sees the row with the chosen value already in it. Its fields are spread last, so they win
    // over that value if they name the same field.
    const furtherFields = lookup.onSelected?.(item, changedRow, cell.rowIndex);
    this.finish(cell, { ...changedRow, ...furtherFields }, value, 1);
  }

  private showResults(items: readonly unknown[]): void {
    this.lookupResults.set(items);
    this.highlighted.set(0);
  }

  private finish(cell: EditingCell<Row>, changedRow: Row, value: unknown, direction: Direction): void {
    const rows = this.host.rows().with(cell.rowIndex, changedRow);
    this.host.rowsChanged(rows);
    this.host.entryChanged({ rows, changedRow, rowIndex: cell.rowIndex, field: cell.column.field ?? '', value });
    this.cancel();
    this.moveOn(cell, rows, direction);
  }

  private moveOn(from: EditingCell<Row>, rows: Row[], direction: Direction): void {
    // Indexes into the visible columns. With columns 0 and 2 editable, a step on from 0 finds 2; a
    // step on from 2 finds nothing and goes to column 0 of the next row.
    const editable = this.host.visibleColumns().flatMap((column, index) => (isEditable(column) ? [index] : []));
    const inSameRow = editable[editable.indexOf(from.columnIndex) + direction];
    if (inSameRow !== undefined) {
      this.start(from.rowIndex, inSameRow, rows);
      return;
    }
    const rowIndex = from.rowIndex + direction;
    const columnIndex = editable.at(direction === 1 ? 0 : -1) ?? from.columnIndex;
    // Only a step forward from the last row can equal the length; a step back from row 0 gives -1,
    // finds no row and ends editing.
    const appended = rowIndex === rows.length ? this.host.rowToAppend() : undefined;
    const allRows = appended ? [...rows, appended] : rows;
    if (appended) {
      // A second list for the host, holding the change just sent plus the new row. No entryChanged
      // follows for the new row.
      this.host.rowsChanged(allRows);
    }
    if (allRows[rowIndex]) {
      this.start(rowIndex, columnIndex, allRows);
    }
  }
}

/**
 * Gives the first refusal found, or an empty string. An optional column left null skips the range
 * checks and still reaches the validator.
 */
function refusalOf<Row>({ column, rowIndex }: EditingCell<Row>, value: unknown, row: Row): string {
  const { header, min, max } = column;
  if (column.required && isEmptyValue(value)) {
    return `${header} is required.`;
  }
  if (typeof value === 'number' && min !== undefined && value < min) {
    return `${header} must be at least ${min}.`;
  }
  if (typeof value === 'number' && max !== undefined && value > max) {
    return `${header} cannot exceed ${max}.`;
  }
  return column.validator?.(value, row, rowIndex) ?? '';
}
