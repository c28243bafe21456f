/*
 * Turns a row's value into text, for display in cellText and for matching in rowSearchText. Both
 * read the value by the column's path and let a formatter decide first; without one, only the
 * shown text is formatted by type.
 */
import { formatMoney, formatNumber, NO_VALUE } from '../format/numbers';
import type { DataGridColumn } from './data-grid-types';
import { valueAt } from './field-path';

export function isEmptyValue(value: unknown): boolean {
  // Zero and false count as values, so they are shown and satisfy a required column.
  return value === undefined || value === null || value === '';
}

/** A record or a list reads as its JSON text. */
export function plainText(value: unknown): string {
  if (typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean') {
    return String(value);
  }
  // JSON.stringify throws on circular references and on BigInt values; such a value reads as empty
  // text.
  try {
    return isEmptyValue(value) ? '' : JSON.stringify(value);
  } catch {
    return '';
  }
}

export function cellText<Row>(column: DataGridColumn<Row>, row: Row, rowIndex: number): string {
  const value = valueAt(row, column.field);
  // The formatter comes before the empty check, so it also receives null and undefined, and
  // emptyText is then unused.
  if (column.formatter) {
    return column.formatter(value, row, rowIndex);
  }
  if (isEmptyValue(value)) {
    return column.emptyText ?? NO_VALUE;
  }
  if (column.type === 'CURRENCY') {
    return formatMoney(Number(value), column.fractionDigits, column.currencyCode);
  }
  if (column.type === 'NUMBER') {
    return formatNumber(Number(value), column.fractionDigits ?? 0);
  }
  return column.type === 'PERCENT' ? `${plainText(value)}%` : plainText(value);
}

/** An amount is found by its raw number, not by its grouped form. */
export function rowSearchText<Row>(columns: readonly DataGridColumn<Row>[], row: Row, rowIndex: number): string {
  return columns
    .filter((column) => column.searchable !== false)
    .map((column) => (column.formatter ? cellText(column, row, rowIndex) : plainText(valueAt(row, column.field))))
    .join(' ')
    .toLocaleLowerCase();
}
