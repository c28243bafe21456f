import type { Database } from 'better-sqlite3';

/** For each column of the new table, the SQL expression over the old row that fills it. */
export type ColumnValues = Record<string, string>;

/** Copies every row; without `values`, column for column. */
export function copyRows(database: Database, from: string, to: string, values?: ColumnValues): void {
  if (values === undefined) {
    database.exec(`INSERT INTO ${to} SELECT * FROM ${from}`);
    return;
  }
  const columns = Object.keys(values).join(', ');
  const expressions = Object.values(values).join(', ');
  database.exec(`INSERT INTO ${to} (${columns}) SELECT ${expressions} FROM ${from}`);
}

export function unchangedColumns(...columns: string[]): ColumnValues {
  return Object.fromEntries(columns.map((column) => [column, column]));
}

/**
 * Builds the new table under a temporary name and then gives it the old one's name, so that tables which refer to
 * it by name follow. The old table's indexes and triggers go with it: create them again afterwards.
 */
export function rebuildNewTableFirst(
  database: Database,
  rebuild: { table: string; version: number; columns: string; values?: ColumnValues },
): void {
  const { table, version, columns, values } = rebuild;
  requireNoCascade(database, table);
  const temporaryName = `${table}_v${version}`;
  database.exec(`CREATE TABLE ${temporaryName} (${columns})`);
  copyRows(database, table, temporaryName, values);
  database.exec(`DROP TABLE ${table}`);
  database.exec(`ALTER TABLE ${temporaryName} RENAME TO ${table}`);
}

/**
 * Moves the old table aside and creates the new one under its own name. The renamed table keeps the names of its
 * indexes and triggers until it is dropped, so they can be created again only after this returns.
 */
export function rebuildOldTableFirst(
  database: Database,
  rebuild: { table: string; legacyName: string; createTable: string; values?: ColumnValues },
): void {
  const { table, legacyName, createTable, values } = rebuild;
  requireNoCascade(database, table);
  database.exec(`ALTER TABLE ${table} RENAME TO ${legacyName}`);
  database.exec(createTable);
  copyRows(database, legacyName, table, values);
  database.exec(`DROP TABLE ${legacyName}`);
}

function requireNoCascade(database: Database, table: string): void {
  const references = database.prepare(
    `SELECT 1 FROM sqlite_master, pragma_foreign_key_list(name) key WHERE key."table" = ? COLLATE NOCASE`,
  );
  if (database.pragma('foreign_keys', { simple: true }) && references.get(table)) {
    throw new Error(`Other tables refer to ${table}: set "foreignKeysOff" on the migration that rebuilds it.`);
  }
}
