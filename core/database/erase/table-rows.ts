import { getDatabase, queryValue } from '../connection.ts';
import { tableExists } from '../migrations/steps/columns.ts';

/** A whole table, or those of its rows that meet a condition. Both come from this folder, never from a request. */
export interface TableRows {
  table: string;
  where?: string;
}

export function hasTable(table: string): boolean {
  return tableExists(getDatabase(), table);
}

export function fromClause({ table, where }: TableRows): string {
  return where ? `FROM ${table} WHERE ${where}` : `FROM ${table}`;
}

export function countRows(rows: TableRows): number {
  return hasTable(rows.table) ? (queryValue<number>(`SELECT COUNT(*) ${fromClause(rows)}`) ?? 0) : 0;
}
