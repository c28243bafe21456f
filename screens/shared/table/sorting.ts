/*
 * Holds a table's sort order in a signal and applies it to rows through keys that the caller
 * supplies, leaving the given array as it was.
 */
import { signal } from '@angular/core';

export type SortDirection = 'ASC' | 'DESC';

const collator = new Intl.Collator();

/** The one column by which a table is sorted; `th[appSortHeader]` changes it. */
export class Sorting<Field extends string = string> {
  readonly order = signal<{ field: Field; direction: SortDirection } | null>(null);

  /** A new column starts ascending; the same column again turns round. */
  toggle(field: Field): void {
    this.order.update((order) => ({
      field,
      direction: order?.field === field && order.direction === 'ASC' ? 'DESC' : 'ASC',
    }));
  }

  apply<Row>(rows: readonly Row[], valueOf: (row: Row, field: Field) => unknown): readonly Row[] {
    const order = this.order();
    if (!order) {
      return rows;
    }
    // Each key is read once per row, and undefined becomes null so that `compareKeys` has one
    // empty value to handle.
    const ascending = rows
      .map((row) => ({ row, key: valueOf(row, order.field) ?? null }))
      .sort((left, right) => compareKeys(left.key, right.key))
      .map(({ row }) => row);
    // Reversing moves the nulls too: first when ascending, last when descending.
    return order.direction === 'ASC' ? ascending : ascending.reverse();
  }
}

function compareKeys(left: unknown, right: unknown): number {
  if (left === null || right === null) {
    // Null against 5 gives 0 - 1 = -1; two nulls give 0.
    return Number(left !== null) - Number(right !== null);
  }
  if (typeof left === 'string' && typeof right === 'string') {
    return collator.compare(left, right);
  }
  // A NaN difference becomes 0, so such a pair counts as equal.
  return Number(left) - Number(right) || 0;
}
