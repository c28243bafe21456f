import { computed, signal } from '@angular/core';
import { Paging } from '../table/paging';
import { Sorting } from '../table/sorting';
import { rowSearchText } from './cell-text';
import type { DataGridColumn, ResolvedGridConfig } from './data-grid-types';
import { valueAt } from './field-path';

/** What the hosting screen gave the grid. */
export interface GridSource<Row> {
  rows(): readonly Row[];
  columns(): readonly DataGridColumn<Row>[];
  config(): ResolvedGridConfig;
}

/** The host's rows after search, sort and paging. Each keeps its position in the host's list. */
export class GridRows<Row> {
  readonly searchText = signal('');
  readonly sorting = new Sorting();

  private readonly placed = computed(() => this.source.rows().map((row, position) => ({ row, position })));
  private readonly searchTexts = computed(() =>
    this.source.rows().map((row, position) => rowSearchText(this.source.columns(), row, position)),
  );
  private readonly sorted = computed(() => this.sorting.apply(this.placed(), ({ row }, field) => valueAt(row, field)));

  readonly filtered = computed(() => {
    const terms = this.searchText().toLocaleLowerCase().split(/\s+/).filter(Boolean);
    if (terms.length === 0) {
      return this.sorted();
    }
    const texts = this.searchTexts();
    return this.sorted().filter(({ position }) => terms.every((term) => texts[position]?.includes(term)));
  });

  readonly paging = new Paging(this.filtered, () =>
    this.source.config().paginator ? this.source.config().rowsPerPage : Infinity,
  );

  constructor(private readonly source: GridSource<Row>) {}
}
