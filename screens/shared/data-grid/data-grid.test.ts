/*
 * Tests the grid's logic without rendering a component: cellText for what a cell shows, GridRows
 * for search, sort and paging, and GridEditing for entry. Small factories wire GridRows and
 * GridEditing to plain functions in place of a host, and the assertions read row positions,
 * reported changes and signals.
 */
import { signal } from '@angular/core';
import { describe, expect, test } from 'vitest';
import { cellText } from './cell-text';
import { type DataGridColumn, resolveGridConfig } from './data-grid-types';
import { GridEditing } from './grid-editing';
import { GridRows } from './grid-rows';

interface Line {
  name?: string;
  note?: string;
  price?: { amount: number | null };
}

// The field goes through an array index, so each case also covers reading a nested path. The
// number cases show that 2.5 rounds to 3, a percent keeps its decimals and 0 is not taken as
// empty.
test.each<[Partial<DataGridColumn<object>>, unknown, string]>([
  [{ type: 'CURRENCY' }, 123456.5, '₹1,23,456.50'],
  [{ type: 'NUMBER' }, 2.5, '3'],
  [{ type: 'PERCENT' }, 12.345, '12.345%'],
  [{ type: 'NUMBER' }, 0, '0'],
  [{ emptyText: 'None' }, '', 'None'],
  [{ formatter: () => 'Own' }, null, 'Own'],
])('the column %j shows %j as %s', (column, value, text) => {
  expect(cellText({ field: 'skus.0.value', header: '', ...column }, { skus: [{ value }] }, 0)).toBe(text);
});

describe('listing', () => {
  const lines: Line[] = [
    { name: 'Red Shirt', note: 'cotton', price: { amount: 1234.5 } },
    { name: 'blue shirt', price: { amount: 200 } },
    { name: 'Cap' },
  ];
  const columns: DataGridColumn<Line>[] = [
    { field: 'name', header: 'Name' },
    { field: 'note', header: 'Note', hidden: true },
    { field: 'price.amount', header: 'Price', type: 'CURRENCY' },
    { header: 'Unsearched', searchable: false, formatter: () => 'secret' },
  ];

  // Two rows to a page, with the null paginator falling back to its default of true, so shown()
  // gives at most two positions.
  function listOf(rows: () => Line[]) {
    const list = new GridRows({
      rows,
      columns: () => columns,
      config: () => resolveGridConfig({ rowsPerPage: 2, paginator: null }),
    });
    return { list, shown: () => list.paging.visible().map(({ position }) => position) };
  }

  // Terms are split at white space and must each occur somewhere in the row: hir and red both
  // match Red Shirt. Blank text has no terms, so the first page of the whole list is shown.
  test.each([
    ['hir  RED', [0]],
    ['cotton', [0]],
    ['1234.5', [0]],
    ['1,234', []],
    ['secret', []],
    ['  ', [0, 1]],
  ])('the search %j finds %j', (text, positions) => {
    const { list, shown } = listOf(() => lines);
    list.searchText.set(text);
    expect(shown()).toEqual(positions);
  });

  test('sorts by the raw value with missing ones first, and leaves a page that no longer exists', () => {
    const rows = signal(lines);
    const { list, shown } = listOf(rows);

    list.sorting.toggle('price.amount');
    expect(shown()).toEqual([2, 1]);
    list.sorting.toggle('price.amount');
    // Descending gives positions 0, 1, 2, so the second page holds only 2.
    list.paging.goTo(1);
    expect(shown()).toEqual([2]);

    // Two rows remain and fit one page, so the second page is gone and the list falls back to the
    // first.
    rows.set(lines.slice(1));
    expect([shown(), list.paging.needed()]).toEqual([[0, 1], false]);
  });
});

describe('editing', () => {
  const columns: DataGridColumn<Line>[] = [
    {
      field: 'name',
      header: 'Item',
      editable: true,
      editor: 'LOOKUP',
      lookup: {
        minimumQueryLength: 2,
        search: async (query) => [`${query} S`, `${query} M`],
        getValue: String,
        getDisplayText: String,
        onSelected: () => ({ note: 'from stock' }),
      },
    },
    { field: 'note', header: 'Note' },
    { field: 'price.amount', header: 'Price', editable: true, editor: 'CURRENCY', required: true, min: 1, max: 9 },
  ];

  function editorOf(rows: Line[]) {
    const host = { rows, changes: [] as unknown[] };
    const editing = new GridEditing<Line>({
      rows: () => host.rows,
      visibleColumns: () => columns,
      rowToAppend: () => ({ name: 'new' }),
      rowsChanged: (changed) => (host.rows = changed),
      entryChanged: ({ rowIndex, field, value }) => host.changes.push([rowIndex, field, value]),
    });
    return { host, editing };
  }

  test('a line is entered cell by cell, and a new one follows the last', async () => {
    // Frozen at both levels, so a write into the host's row instead of a copy would throw.
    const { host, editing } = editorOf([Object.freeze({ price: Object.freeze({ amount: 1 }) })]);
    editing.start(0, 0);
    // One character is below the minimum of two, so no search is made.
    await editing.searchLookup('C');
    expect(editing.lookupResults()).toEqual([]);
    await editing.searchLookup(' Cap ');
    editing.moveHighlight(1);
    // The second step stays on the last of the two results.
    editing.moveHighlight(1);
    editing.chooseResult();
    // Choosing the item has moved editing to the price, past the note, which is not editable.
    editing.change(9);
    editing.commit(1);

    expect(host.rows).toEqual([{ name: 'Cap M', note: 'from stock', price: { amount: 9 } }, { name: 'new' }]);
    expect(host.changes).toEqual([
      [0, 'name', 'Cap M'],
      [0, 'price.amount', 9],
    ]);
    expect(editing.cell()).toMatchObject({ rowIndex: 1, columnIndex: 0 });
  });

  test.each([
    [null, 'Price is required.'],
    [0, 'Price must be at least 1.'],
    [10, 'Price cannot exceed 9.'],
  ])('the value %j is refused and changes nothing', (value, message) => {
    const { host, editing } = editorOf([{}]);
    editing.start(0, 2);
    editing.change(value);
    editing.commit(1);

    expect([editing.error(), editing.isEditing(0, 2)]).toEqual([message, true]);
    expect(host).toEqual({ rows: [{}], changes: [] });
  });
});
