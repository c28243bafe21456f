import { randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import type { Migration } from './migration.ts';
import { FIRST_MASTER_TYPES, MASTER_INDEXES, masterColumns } from './steps/master-tables.ts';
import { rebuildNewTableFirst, unchangedColumns } from './steps/rebuild-table.ts';

const EXPENSE_TYPES = [
  'Transport',
  'Labour',
  'Packing',
  'Courier',
  'Loading',
  'Unloading',
  'Commission',
  'Insurance',
  'Discount',
  'Miscellaneous',
];

export const migration012ExpenseTypeMasters: Migration = {
  version: 12,
  name: 'Add expense type masters and detailed purchase expenses',
  foreignKeysOff: true,
  up(database) {
    rebuildNewTableFirst(database, {
      table: 'masters',
      version: 12,
      columns: masterColumns([...FIRST_MASTER_TYPES, 'EXPENSE_TYPE']),
    });
    database.exec(MASTER_INDEXES);
    giveChargesAType(database);
    seedExpenseTypes(database);
  },
};

function giveChargesAType(database: Database): void {
  rebuildNewTableFirst(database, {
    table: 'purchase_expenses',
    version: 12,
    columns: `
      id TEXT PRIMARY KEY NOT NULL,
      purchase_id TEXT NOT NULL REFERENCES purchases (id) ON DELETE CASCADE,
      expense_type TEXT NOT NULL,
      expense_type_master_id TEXT REFERENCES masters (id) ON DELETE RESTRICT,
      expense_type_name TEXT NOT NULL,
      payment_mode TEXT,
      discount_mode TEXT,
      amount REAL NOT NULL DEFAULT 0,
      attachment_name TEXT,
      notes TEXT,
      created_at INTEGER NOT NULL,
      updated_at INTEGER NOT NULL`,
    values: {
      ...unchangedColumns('id', 'purchase_id', 'expense_type', 'amount', 'notes', 'created_at', 'updated_at'),
      expense_type_name: `
        CASE expense_type WHEN 'TRANSPORT' THEN 'Transport' WHEN 'LABOUR' THEN 'Labour' ELSE 'Miscellaneous' END`,
    },
  });
  database.exec(`
    CREATE INDEX idx_purchase_expenses_purchase ON purchase_expenses (purchase_id);
    CREATE INDEX idx_purchase_expenses_master ON purchase_expenses (expense_type_master_id);
  `);
}

function seedExpenseTypes(database: Database): void {
  const now = Date.now();
  const insert = database.prepare(`
    INSERT OR IGNORE INTO masters (id, master_type, code, name, display_order, created_at, updated_at)
    VALUES (@id, 'EXPENSE_TYPE', @code, @name, @position, @now, @now)
  `);
  for (const [position, name] of EXPENSE_TYPES.entries()) {
    insert.run({ id: randomUUID(), code: `EXT${String(position + 1).padStart(6, '0')}`, name, position, now });
  }
  database
    .prepare(
      `INSERT INTO identity_counters (id, entity_type, prefix, current_number, padding, created_at, updated_at)
       VALUES (@id, 'EXPENSE_TYPE', 'EXT', @issued, 6, @now, @now)
       ON CONFLICT (entity_type) DO UPDATE
       SET prefix = 'EXT', current_number = MAX(current_number, @issued), padding = 6, updated_at = @now`,
    )
    .run({ id: randomUUID(), issued: EXPENSE_TYPES.length, now });
}
