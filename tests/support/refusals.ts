/*
 * Checks that a refused operation left the database alone, by comparing the rows of its tables
 * before and after.
 */
import { expect } from 'vitest';
import { assertSafeIdentifier, queryAll, queryValue } from '#core/database/connection';

/** The operation must fail with exactly this message and leave every table, but those named, as it was. */
export function expectRefusal(operation: () => unknown, message: string, mayChange: string[] = []): void {
  const before = databaseContent(mayChange);
  // Compares the whole message, where a plain string given to `toThrow` would also accept a part
  // of it.
  expect(operation).toThrow(expect.objectContaining({ message }));
  expect(databaseContent(mayChange)).toEqual(before);
}

export function countRows(table: string): number {
  // A table name cannot be a bound parameter, so it is checked before it enters the SQL.
  return queryValue<number>(`SELECT COUNT(*) FROM ${assertSafeIdentifier(table)}`) ?? 0;
}

export function databaseContent(skippedTables: string[] = []): Record<string, unknown[]> {
  const tables = queryAll<{ name: string }>(`SELECT name FROM sqlite_schema WHERE type = 'table'`)
    .map((table) => table.name)
    .filter((name) => !skippedTables.includes(name));
  return Object.fromEntries(tables.map((name) => [name, queryAll(`SELECT * FROM ${name}`)]));
}
