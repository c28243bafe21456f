import type { Migration } from './migration.ts';

export const migration033PosSales: Migration = {
  version: 33,
  name: 'pos-sales',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS sales_invoices (
        id TEXT PRIMARY KEY,
        invoice_number TEXT NOT NULL UNIQUE,
        status TEXT NOT NULL CHECK (status IN ('COMPLETED', 'VOID')),
        subtotal REAL NOT NULL,
        tax_amount REAL NOT NULL,
        round_off REAL NOT NULL,
        grand_total REAL NOT NULL,
        cashier TEXT NOT NULL,
        completed_at INTEGER NOT NULL,
        print_status TEXT NOT NULL DEFAULT 'PENDING',
        reprint_count INTEGER NOT NULL DEFAULT 0,
        created_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS ix_sales_invoice_completed ON sales_invoices (completed_at DESC);

      -- The product and the SKU have no foreign key: a manual line names neither.
      CREATE TABLE IF NOT EXISTS sales_invoice_items (
        id TEXT PRIMARY KEY,
        invoice_id TEXT NOT NULL REFERENCES sales_invoices (id) ON DELETE RESTRICT,
        line_number INTEGER NOT NULL,
        product_id TEXT NOT NULL,
        product_sku_id TEXT NOT NULL,
        product_name TEXT NOT NULL,
        variant_label TEXT NOT NULL,
        barcode TEXT,
        quantity INTEGER NOT NULL,
        unit_price REAL NOT NULL,
        tax_rate REAL NOT NULL,
        tax_mode TEXT NOT NULL,
        line_gross REAL NOT NULL,
        line_tax REAL NOT NULL,
        line_total REAL NOT NULL
      );
      CREATE INDEX IF NOT EXISTS ix_sales_items_invoice ON sales_invoice_items (invoice_id, line_number);

      CREATE TABLE IF NOT EXISTS sales_invoice_product_items (
        invoice_item_id TEXT NOT NULL REFERENCES sales_invoice_items (id) ON DELETE RESTRICT,
        product_item_id TEXT NOT NULL UNIQUE REFERENCES product_items (id) ON DELETE RESTRICT,
        PRIMARY KEY (invoice_item_id, product_item_id)
      );

      CREATE TABLE IF NOT EXISTS sales_payments (
        id TEXT PRIMARY KEY,
        payment_number TEXT NOT NULL UNIQUE,
        invoice_id TEXT NOT NULL UNIQUE REFERENCES sales_invoices (id) ON DELETE RESTRICT,
        payment_mode TEXT NOT NULL CHECK (payment_mode IN ('CASH', 'UPI', 'SPLIT')),
        cash_amount REAL NOT NULL DEFAULT 0,
        upi_amount REAL NOT NULL DEFAULT 0,
        received_amount REAL NOT NULL DEFAULT 0,
        balance_amount REAL NOT NULL DEFAULT 0,
        reference_number TEXT,
        cashier TEXT NOT NULL,
        paid_at INTEGER NOT NULL
      );

      CREATE TABLE IF NOT EXISTS sales_audit (
        id TEXT PRIMARY KEY,
        invoice_id TEXT NOT NULL REFERENCES sales_invoices (id) ON DELETE RESTRICT,
        event TEXT NOT NULL,
        payload TEXT,
        created_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS ix_sales_audit_invoice ON sales_audit (invoice_id, created_at);
    `);
  },
};
