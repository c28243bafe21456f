/*
 * Renders the host's rows as a table and reports what the user does with them. The inputs feed
 * GridRows, which searches, sorts and pages, and GridEditing, which handles the open cell in ENTRY
 * mode. The grid keeps no copy of the rows: an edit, an added row or a deletion is emitted through
 * rowsChange as a new list, and it shows only once the host passes that list back in. Both helpers
 * identify a row by its position in the host's list, which sorting does not alter.
 */
import { Component, computed, effect, input, output, type OutputEmitterRef, untracked, viewChild } from '@angular/core';
import type { ParamMap, Params } from '@angular/router';
import { goToPlace, placeIn } from '../table/list-place';
import { SearchBox } from '../ui/search-box';
import type { Tone } from '../ui/tone';
import { UI_KIT } from '../ui-kit';
import { CellEditor } from './cell-editor';
import {
  type DataGridActionEvent,
  type DataGridColumn,
  type DataGridConfig,
  type DataGridEntryChange,
  type DataGridRowAction,
  type DataGridRowEvent,
  type DataGridSeverity,
  resolveGridConfig,
} from './data-grid-types';
import { valueAt } from './field-path';
import { GridCell } from './grid-cell';
import { GridEditing, isEditable } from './grid-editing';
import { GridRows } from './grid-rows';

const TONES: Record<DataGridSeverity, Tone> = {
  PRIMARY: 'info',
  SECONDARY: 'neutral',
  SUCCESS: 'success',
  INFO: 'info',
  WARNING: 'warning',
  DANGER: 'danger',
};
const ALIGNMENT_CLASSES = { LEFT: '', CENTER: 'om-center', RIGHT: 'om-num' };
const TYPE_ALIGNMENTS = {
  TEXT: 'LEFT',
  NUMBER: 'RIGHT',
  CURRENCY: 'RIGHT',
  PERCENT: 'RIGHT',
  BOOLEAN: 'CENTER',
  STATUS: 'CENTER',
} as const;

/** A searchable, sortable, paged table of the host's rows. Content marked `gridFilters` follows the search box. */
@Component({
  selector: 'app-data-grid',
  imports: [UI_KIT, CellEditor, GridCell],
  templateUrl: './data-grid.html',
  styleUrl: './data-grid.css',
  host: { class: 'om-card' },
})
export class DataGrid<Row extends object> {
  readonly columns = input.required<readonly DataGridColumn<Row>[]>();
  readonly rows = input.required<readonly Row[]>();
  readonly config = input<DataGridConfig>({});
  readonly loading = input(false);
  /** The rows could not be read, so having none means nothing. */
  readonly failed = input(false);
  /** The rows are only the first of all. */
  readonly moreExist = input(false);
  readonly rowActions = input<readonly DataGridRowAction<Row>[]>([]);
  readonly rowFactory = input<() => Row>();

  readonly rowClicked = output<DataGridRowEvent<Row>>();
  readonly rowDoubleClicked = output<DataGridRowEvent<Row>>();
  readonly rowAction = output<DataGridActionEvent<Row>>();
  readonly searchChanged = output<string>();
  readonly refreshRequested = output();
  readonly createRequested = output();
  readonly rowsChange = output<Row[]>();
  readonly entryChanged = output<DataGridEntryChange<Row>>();

  protected readonly tones = TONES;
  protected readonly options = computed(() => resolveGridConfig(this.config()));
  protected readonly isEntry = computed(() => this.options().mode === 'ENTRY');
  protected readonly visibleColumns = computed(() => this.columns().filter((column) => !column.hidden));
  protected readonly canDeleteRows = computed(() => this.isEntry() && this.options().allowDeleteRows);
  protected readonly showsActions = computed(
    () => this.options().showActions && (this.rowActions().length > 0 || this.canDeleteRows()),
  );
  /**
   * Each flag counts as 0 or 1: five visible columns with row numbers but no actions make 6.
   */
  protected readonly columnCount = computed(
    () => this.visibleColumns().length + Number(this.options().showRowNumbers) + Number(this.showsActions()),
  );
  protected readonly list = new GridRows({ rows: this.rows, columns: this.columns, config: this.options });
  protected readonly editing = new GridEditing<Row>({
    rows: this.rows,
    visibleColumns: this.visibleColumns,
    // Both options and a factory are needed; otherwise the answer is undefined and editing ends
    // after the last cell.
    rowToAppend: () =>
      this.options().autoAppendRow && this.options().allowAddRows ? this.rowFactory()?.() : undefined,
    rowsChanged: (rows) => {
      this.rowsChange.emit(rows);
    },
    entryChanged: (change) => {
      this.entryChanged.emit(change);
    },
  });
  protected readonly searchBox = viewChild(SearchBox);

  constructor() {
    // Turns to the page of the cell being edited, which may lie elsewhere after moving on or
    // appending a row. The index is the place in the filtered list, not in the host's; -1 means no
    // cell is open or the search hides its row.
    effect(() => {
      const cell = this.editing.cell();
      const index = cell ? this.list.filtered().findIndex(({ position }) => position === cell.rowIndex) : -1;
      if (index >= 0) {
        // Signals read inside reveal must not become dependencies, or a change of page could run
        // the effect again.
        untracked(() => {
          this.list.paging.reveal(index);
        });
      }
    });
  }

  /** What the user searched, sorted and turned to, for the address of the record being opened. */
  place(): Params {
    const { searchText, sorting, paging } = this.list;
    return { search: searchText() || null, ...placeIn(sorting, paging) };
  }

  /** Takes a place that the address brings back. */
  restore(place: ParamMap): void {
    const text = place.get('search');
    if (text) {
      this.search(text);
    }
    // Comes after the search, which goes back to the first page and would undo the restored one.
    goToPlace(place, this.list.sorting, this.list.paging);
  }

  protected search(text: string): void {
    // The new search may hide the row being edited, so the unsaved value is dropped first.
    this.editing.cancel();
    this.list.searchText.set(text);
    this.list.paging.goTo(0);
    this.searchChanged.emit(text);
  }

  protected alignmentClass(column: DataGridColumn<Row>): string {
    // A CURRENCY column without alignment resolves to RIGHT and so to om-num; an untyped one
    // counts as TEXT and gets no class.
    return ALIGNMENT_CLASSES[column.alignment ?? TYPE_ALIGNMENTS[column.type ?? 'TEXT']];
  }

  protected cellClasses(column: DataGridColumn<Row>, row: Row, rowIndex: number): string {
    const ownClasses = column.cellClass?.(valueAt(row, column.field), row, rowIndex) ?? '';
    return `${this.alignmentClass(column)} ${ownClasses} ${this.isEntry() && isEditable(column) ? 'editable' : ''}`;
  }

  protected clickCell(event: Event, position: number, columnIndex: number): void {
    if (this.isEntry()) {
      event.stopPropagation();
      this.editing.start(position, columnIndex);
    }
  }

  /** The row's buttons, enabled or not, never count as the row. */
  protected reportRowEvent(
    event: Event,
    report: OutputEmitterRef<DataGridRowEvent<Row>>,
    payload: DataGridRowEvent<Row>,
  ): void {
    if (!(event.target instanceof Element && event.target.closest('button'))) {
      report.emit(payload);
    }
  }

  protected addRow(): void {
    const row = this.rowFactory()?.();
    if (row) {
      this.rowsChange.emit([...this.rows(), row]);
    }
  }

  protected deleteRow(row: Row, position: number): void {
    // Deleting shifts the rows below up by one, so an open cell could point at another row.
    this.editing.cancel();
    this.rowsChange.emit(this.rows().toSpliced(position, 1));
    // Sent after the new list, so rowIndex is where the row stood before it was removed.
    this.rowAction.emit({ actionId: 'DELETE_ROW', row, rowIndex: position });
  }
}
