/*
 * Creates the table of payments made to suppliers, with an index that lists one supplier's
 * payments newest first.
 */
import type { Migration } from './migration.ts';

export const migration063SupplierPayments: Migration = {
  version: 63,
  name: 'supplier-payments',
  up(database) {
    // The database itself refuses a zero or negative amount, a repeated payment number and a
    // missing supplier reference. Rows start with sync status 'PENDING' unless the insert says
    // otherwise.
    database.exec(`
      CREATE TABLE IF NOT EXISTS supplier_payments (
        id TEXT PRIMARY KEY,
        payment_number TEXT NOT NULL UNIQUE,
        supplier_id TEXT NOT NULL REFERENCES suppliers (id),
        amount REAL NOT NULL CHECK (amount > 0),
        payment_mode TEXT NOT NULL,
        payment_date INTEGER NOT NULL,
        reference_number TEXT,
        attachment_name TEXT,
        attachment_path TEXT,
        notes TEXT,
        created_at INTEGER NOT NULL,
        created_by TEXT,
        sync_status TEXT NOT NULL DEFAULT 'PENDING'
      );
      CREATE INDEX IF NOT EXISTS idx_supplier_payments_supplier_date
        ON supplier_payments (supplier_id, payment_date DESC, created_at DESC);
    `);
  },
};
