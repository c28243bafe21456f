/*
 * Rebuilds tables from the SQL that SQLite keeps in `sqlite_master`, edited as text, so a table
 * keeps whatever columns its own database gave it.
 */
import type { Database } from 'better-sqlite3';
import { rebuildOldTableFirst } from './rebuild-table.ts';

export const PURCHASE_CHILD_TABLES = ['purchase_items', 'purchase_expenses', 'purchase_attachments', 'purchase_audit'];

export const PURCHASES_WITH_REQUIRED_SUPPLIER = 'purchases_required_supplier_084';

/**
 * The automatic indexes behind UNIQUE and PRIMARY KEY have no SQL and are left out; they return
 * with the table itself.
 */
function storedDefinitions(database: Database, type: 'table' | 'index', table: string): string[] {
  return database
    .prepare<[string, string], string>(
      'SELECT sql FROM sqlite_master WHERE type = ? AND tbl_name = ? AND sql IS NOT NULL',
    )
    .pluck()
    .all(type, table);
}

export function tableDefinition(database: Database, table: string): string | undefined {
  return storedDefinitions(database, 'table', table)[0];
}

/** Rebuilds a child table, with its rows and indexes, so that its keys name `purchases` instead of a dropped copy. */
export function pointBackAtPurchases(database: Database, table: string, copies: string[], legacySuffix: string): void {
  const definition = tableDefinition(database, table);
  if (definition === undefined) {
    return;
  }
  // Read before the rebuild, while the table name still leads to the old indexes.
  const indexes = storedDefinitions(database, 'index', table);
  const createTable = copies.reduce((sql, copy) => sql.replace(referenceTo(copy), 'REFERENCES purchases'), definition);
  rebuildOldTableFirst(database, { table, legacyName: table + legacySuffix, createTable });
  for (const index of indexes) {
    database.exec(index);
  }
}

/**
 * Matches the name in double quotes, in backticks or bare. The closing word boundary keeps
 * `purchases_old` from matching inside `purchases_old_2`.
 */
function referenceTo(table: string): RegExp {
  const name = table.replace(/[^\w\s]/g, '\\$&');
  return new RegExp(`REFERENCES\\s+(?:"${name}"|\`${name}\`|${name}\\b)`, 'gi');
}
