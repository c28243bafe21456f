import type { Database } from 'better-sqlite3';
import type { Migration } from './migration.ts';
import { addMissingColumns, columnsOf } from './steps/columns.ts';
import {
  CREATE_ATTACHMENTS_AND_AUDIT,
  createUntypedCharges,
  PURCHASE_INDEXES,
  PURCHASE_LINE_HEAD,
} from './steps/purchase-tables.ts';

export const migration010PurchaseCore: Migration = {
  version: 10,
  name: 'purchase-core',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS purchases (
        id TEXT PRIMARY KEY NOT NULL,
        purchase_number TEXT NOT NULL UNIQUE,
        supplier_id TEXT NOT NULL REFERENCES suppliers (id) ON DELETE RESTRICT,
        supplier_name TEXT NOT NULL DEFAULT '',
        supplier_invoice_number TEXT,
        purchase_date TEXT NOT NULL,
        due_date TEXT,
        payment_status TEXT NOT NULL DEFAULT 'UNPAID',
        status TEXT NOT NULL DEFAULT 'DRAFT',
        notes TEXT,
        transport_charge REAL NOT NULL DEFAULT 0,
        labour_charge REAL NOT NULL DEFAULT 0,
        other_charge REAL NOT NULL DEFAULT 0,
        discount REAL NOT NULL DEFAULT 0,
        paid_amount REAL NOT NULL DEFAULT 0,
        purchase_total REAL NOT NULL DEFAULT 0,
        grand_total REAL NOT NULL DEFAULT 0,
        balance_amount REAL NOT NULL DEFAULT 0,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL,
        created_by TEXT,
        updated_by TEXT,
        version INTEGER NOT NULL DEFAULT 1,
        sync_status TEXT NOT NULL DEFAULT 'PENDING',
        is_deleted INTEGER NOT NULL DEFAULT 0,
        deleted_at INTEGER,
        deleted_by TEXT
      );
    `);
    adaptEarlierPurchases(database);
    database.exec(`
      ${PURCHASE_INDEXES}

      CREATE TABLE IF NOT EXISTS purchase_items (
        ${PURCHASE_LINE_HEAD},
        margin_percent REAL NOT NULL DEFAULT 0,
        selling_price REAL NOT NULL DEFAULT 0,
        mrp REAL NOT NULL DEFAULT 0,
        line_total REAL NOT NULL DEFAULT 0,
        display_order INTEGER NOT NULL DEFAULT 0,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL
      );

      ${createUntypedCharges({ amountChecked: false })}
      ${CREATE_ATTACHMENTS_AND_AUDIT}
    `);
  },
};

/** An earlier purchase module may have left a `purchases` table with other column names. */
function adaptEarlierPurchases(database: Database): void {
  const amount = 'REAL NOT NULL DEFAULT 0';
  addMissingColumns(database, 'purchases', {
    purchase_number: 'TEXT',
    supplier_name: `TEXT NOT NULL DEFAULT ''`,
    supplier_invoice_number: 'TEXT',
    due_date: 'TEXT',
    notes: 'TEXT',
    transport_charge: amount,
    labour_charge: amount,
    other_charge: amount,
    discount: amount,
    purchase_total: amount,
  });
  const columns = columnsOf(database, 'purchases');
  if (columns.has('purchase_code')) {
    database.exec(`UPDATE purchases SET purchase_number = purchase_code WHERE TRIM(IFNULL(purchase_number, '')) = ''`);
  }
  if (columns.has('invoice_number')) {
    database.exec(
      'UPDATE purchases SET supplier_invoice_number = invoice_number WHERE supplier_invoice_number IS NULL',
    );
  }
}
