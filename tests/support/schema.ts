import fs from 'node:fs';
import path from 'node:path';
import Sqlite, { type Database } from 'better-sqlite3';
import { afterEach, beforeEach, expect } from 'vitest';
import { configureDatabase, createMigrationTable, runPendingMigrations } from '#core/database/migration-runner';
import { MIGRATIONS } from '#core/database/migrations/catalogue';
import { temporaryFolder } from './temporary-folder.ts';

type Row = Record<string, unknown>;

let fillerCount = 0;

/** Counted, not random: some migrations look for words in a text, and a random one can spell "a4". */
function nextFiller(): string {
  return `filler-${++fillerCount}`;
}

/** Inserts a row and answers its id. Required columns that the test does not care about get a filler. */
export function addRow(database: Database, table: string, values: Row = {}): string {
  const required = database
    .prepare<[string], { name: string; type: string }>(
      `SELECT name, type FROM pragma_table_info(?) WHERE ("notnull" OR pk) AND dflt_value IS NULL`,
    )
    .all(table);
  const fillers = Object.fromEntries(required.map(({ name, type }) => [name, type === 'TEXT' ? nextFiller() : 1]));
  const row: Row = { ...fillers, ...values };
  const columns = Object.keys(row);
  const placeholders = columns.map((column) => `@${column}`);
  database.prepare(`INSERT INTO ${table} (${columns.join()}) VALUES (${placeholders.join()})`).run(row);
  return String(row.id);
}

/** A database file without a core around it, which a test can stop at any schema version. */
class SchemaFixture {
  /** The columns with which a row names the product of `addProduct`. */
  readonly ofSku = { product_id: 'product', product_sku_id: 'sku' };
  private connection: Database | undefined;

  get database(): Database {
    if (!this.connection) {
      throw new Error('The database is open only inside a test.');
    }
    return this.connection;
  }

  open(file: string): void {
    this.connection = new Sqlite(file);
    configureDatabase(this.connection);
    createMigrationTable(this.connection);
  }

  migrateTo(version: number): void {
    runPendingMigrations(
      this.database,
      MIGRATIONS.filter((migration) => migration.version <= version),
    );
  }

  rows(sql: string): unknown[] {
    return this.database.prepare(sql).all();
  }

  /** The first column of every row. */
  values(sql: string): unknown[] {
    return this.database.prepare(sql).pluck().all();
  }

  json(sql: string): unknown[] {
    return this.values(sql).map((text): unknown => JSON.parse(String(text)));
  }

  add(table: string, values?: Row): string {
    return addRow(this.database, table, values);
  }

  /** Adds the product "product" with the SKU "sku". */
  addProduct(product?: Row, sku?: Row): void {
    const category_id = this.add('masters', { master_type: 'CATEGORY' });
    const unit_id = this.add('masters', { master_type: 'UNIT' });
    this.add('products', { id: 'product', product_type: 'SIMPLE', category_id, unit_id, ...product });
    this.add('product_skus', { id: 'sku', product_id: 'product', ...sku });
  }

  addItem(id: string, values?: Row): void {
    this.add('product_items', { id, ...this.ofSku, ...values });
  }
}

/** Gives each test of a file an empty database, and checks its references afterwards. */
export function useSchema(): SchemaFixture {
  const schema = new SchemaFixture();
  let folder = '';

  beforeEach(() => {
    folder = temporaryFolder();
    schema.open(path.join(folder, 'ormida.db'));
  });

  afterEach(() => {
    const orphans = schema.database.pragma('foreign_key_check');
    schema.database.close();
    fs.rmSync(folder, { recursive: true, force: true });
    expect(orphans, 'rows without their parent').toEqual([]);
  });

  return schema;
}
