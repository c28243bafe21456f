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

/** A host renews its list far more often than the rows in it, and writing their texts is most of a search. */
function rememberedSearchText<Row extends object>(columns: readonly DataGridColumn<Row>[]) {
  const written = new WeakMap<Row, { position: number; text: string }>();
  return (row: Row, position: number): string => {
    const known = written.get(row);
    if (known?.position === position) {
      return known.text;
    }
    const text = rowSearchText(columns, row, position);
    written.set(row, { position, text });
    return text;
  };
}

/** The host's rows after search, sort and paging. Each keeps its position in the host's list. */
export class GridRows<Row extends object> {
  readonly searchText = signal('');
  readonly sorting = new Sorting();

  private readonly placed = computed(() => this.source.rows().map((row, position) => ({ row, position })));
  private readonly searchTextOf = computed(() => rememberedSearchText(this.source.columns()));
  private readonly searchTexts = computed(() => this.source.rows().map(this.searchTextOf()));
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
