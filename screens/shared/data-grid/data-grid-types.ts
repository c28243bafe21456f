/*
 * Defines the contract between a data grid and its host: the configuration, the column
 * descriptions, the row actions and the events sent back. A host gives a partial configuration,
 * and resolveGridConfig completes it so that grid code can read an option without a fallback.
 * Column callbacks receive the cell's value, the row and its index; lookup columns carry their own
 * search and the rules for turning a chosen item into a value.
 */
import type { TemplateRef } from '@angular/core';
import type { Option } from '../ui/option';

/**
 * Typed as the resolved form, so a new required option does not compile until it has a default
 * here.
 */
const DEFAULT_GRID_CONFIG: ResolvedGridConfig = {
  gridKey: 'default-grid',
  mode: 'LIST',
  searchable: true,
  searchPlaceholder: 'Search…',
  sortable: true,
  paginator: true,
  rowsPerPage: 15,
  rowsPerPageOptions: [15, 30, 50, 100],
  showRowNumbers: false,
  showActions: true,
  emptyTitle: 'No records found',
  emptyDescription: 'There are no records to display.',
  emptyIcon: 'inbox',
  minTableWidth: '900px',
  stripedRows: false,
  hoverRows: true,
  allowAddRows: false,
  allowDeleteRows: false,
  autoAppendRow: false,
};

export interface ResolvedGridConfig {
  gridKey: string;
  mode: 'LIST' | 'ENTRY';
  searchable: boolean;
  searchPlaceholder: string;
  sortable: boolean;
  paginator: boolean;
  rowsPerPage: number;
  rowsPerPageOptions: readonly number[];
  showRowNumbers: boolean;
  showActions: boolean;
  emptyTitle: string;
  emptyDescription: string;
  emptyIcon: string;
  minTableWidth: string;
  stripedRows: boolean;
  hoverRows: boolean;
  allowAddRows: boolean;
  allowDeleteRows: boolean;
  autoAppendRow: boolean;
}

/** An option that is absent or null takes its default. */
export type DataGridConfig = { [Name in keyof ResolvedGridConfig]?: ResolvedGridConfig[Name] | null };

export function resolveGridConfig(config: DataGridConfig): ResolvedGridConfig {
  // Null and undefined are dropped before the spread, where they would overwrite the default. So {
  // rowsPerPage: 2, paginator: null } gives 2 rows and a paginator, while false, 0 and an empty
  // string are kept as given.
  const given = Object.entries<unknown>(config).filter(([, value]) => value !== null && value !== undefined);
  return { ...DEFAULT_GRID_CONFIG, ...Object.fromEntries(given) };
}

type CellFunction<Row, Result> = (value: unknown, row: Row, rowIndex: number) => Result;

export interface DataGridCellContext<Row> {
  $implicit: Row;
  value: unknown;
  rowIndex: number;
  column: DataGridColumn<Row>;
}

export interface DataGridColumn<Row> {
  /** A path into the row, such as "supplier.name" or "skus.0.sellingPrice". */
  field?: string;
  header: string;
  type?: 'TEXT' | 'NUMBER' | 'CURRENCY' | 'PERCENT' | 'BOOLEAN' | 'STATUS';
  alignment?: 'LEFT' | 'CENTER' | 'RIGHT';
  width?: string;
  minWidth?: string;
  maxWidth?: string;
  sortable?: boolean;
  searchable?: boolean;
  /** A hidden column is still searched. */
  hidden?: boolean;
  emptyText?: string;
  /** Gives both the shown text and the search text. */
  formatter?: CellFunction<Row, string>;
  tooltipFormatter?: CellFunction<Row, string>;
  currencyCode?: string;
  /**
   * A NUMBER column without it shows no decimals, so 2.5 reads as 3.
   */
  fractionDigits?: number;
  cellClass?: CellFunction<Row, string>;
  template?: TemplateRef<DataGridCellContext<Row>>;

  /**
   * Has effect only together with an editor; isEditable asks for both.
   */
  editable?: boolean;
  editor?: 'TEXT' | 'NUMBER' | 'CURRENCY' | 'DROPDOWN' | 'LOOKUP';
  placeholder?: string;
  options?: readonly Option<unknown>[];
  required?: boolean;
  /**
   * Inclusive, like max, and checked only when the value is a number.
   */
  min?: number;
  max?: number;
  step?: number;
  /**
   * Called after required, min and max have passed. A non-empty string refuses the value and
   * becomes the error.
   */
  validator?: CellFunction<Row, string | null | undefined>;
  lookup?: DataGridLookup<Row>;
}

/** Its functions are methods so that a lookup of any item type fits a column. */
export interface DataGridLookup<Row, Item = unknown> {
  search(query: string): Promise<readonly Item[]>;
  /**
   * Compared with the trimmed query; when absent, even an empty query is searched.
   */
  minimumQueryLength?: number;
  placeholder?: string;
  getValue(item: Item): unknown;
  getDisplayText(item: Item): string;
  getSecondaryText?(item: Item): string;
  /** May answer further fields to write into the row. */
  onSelected?(item: Item, row: Row, rowIndex: number): Partial<Row> | undefined;
  columns?: readonly DataGridLookupColumn<Item>[];
}

export interface DataGridLookupColumn<Item = unknown> {
  field: string;
  header: string;
  width?: string;
  formatter?(value: unknown, item: Item): string;
}

export type DataGridSeverity = 'PRIMARY' | 'SECONDARY' | 'SUCCESS' | 'INFO' | 'WARNING' | 'DANGER';

export interface DataGridRowAction<Row> {
  id: string;
  label: string;
  icon: string;
  severity?: DataGridSeverity;
  visible?: (row: Row, rowIndex: number) => boolean;
  disabled?: (row: Row, rowIndex: number) => boolean;
}

export interface DataGridRowEvent<Row> {
  row: Row;
  rowIndex: number;
}

export interface DataGridActionEvent<Row> extends DataGridRowEvent<Row> {
  actionId: string;
}

export interface DataGridEntryChange<Row> {
  rows: Row[];
  changedRow: Row;
  /** The position in the host's list, whatever the search and the sort show. */
  rowIndex: number;
  field: string;
  value: unknown;
}
