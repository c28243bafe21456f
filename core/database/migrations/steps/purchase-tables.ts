/*
 * Supplies the SQL text for purchases, their lines, charges, attachments and audit trail; nothing
 * is executed here. Flags select between forms of a table that differ in one constraint. The child
 * rows go when their purchase is deleted, whereas a supplier, product or SKU cannot be deleted
 * while a purchase uses it. Both rules hold only while SQLite's foreign key enforcement is on.
 */
import { RECORD_ENVELOPE } from './columns.ts';

/**
 * There is no IF NOT EXISTS here, so the statement fails while a table named `purchases` is still
 * present; a rebuild has to move or drop the old one first. Without `supplierRequired` the
 * supplier id may be null, and the name then falls back to an empty string unless one is given.
 */
export function createPurchases({ supplierRequired }: { supplierRequired: boolean }): string {
  return `
    CREATE TABLE purchases (
      id TEXT PRIMARY KEY NOT NULL,
      purchase_code TEXT NOT NULL UNIQUE,
      purchase_number TEXT NOT NULL UNIQUE,
      supplier_id TEXT ${supplierRequired ? 'NOT NULL ' : ''}REFERENCES suppliers (id) ON DELETE RESTRICT,
      supplier_name TEXT NOT NULL DEFAULT '',
      supplier_invoice_number TEXT,
      purchase_date TEXT NOT NULL,
      due_date TEXT,
      payment_status TEXT NOT NULL DEFAULT 'UNPAID' CHECK (payment_status IN ('UNPAID', 'PARTIALLY_PAID', 'PAID')),
      status TEXT NOT NULL DEFAULT 'DRAFT' CHECK (status IN ('DRAFT', 'VERIFIED', 'POSTED', 'CANCELLED')),
      notes TEXT,
      transport_charge REAL NOT NULL DEFAULT 0 CHECK (transport_charge >= 0),
      labour_charge REAL NOT NULL DEFAULT 0 CHECK (labour_charge >= 0),
      other_charge REAL NOT NULL DEFAULT 0 CHECK (other_charge >= 0),
      discount REAL NOT NULL DEFAULT 0 CHECK (discount >= 0),
      paid_amount REAL NOT NULL DEFAULT 0 CHECK (paid_amount >= 0),
      purchase_total REAL NOT NULL DEFAULT 0 CHECK (purchase_total >= 0),
      grand_total REAL NOT NULL DEFAULT 0 CHECK (grand_total >= 0),
      balance_amount REAL NOT NULL DEFAULT 0 CHECK (balance_amount >= 0),
      ${RECORD_ENVELOPE}
    );`;
}

/**
 * The invoice index is not unique: it speeds up the search for a supplier's invoice number but
 * lets duplicates in. Blank numbers and deleted purchases are left out of it.
 */
export const PURCHASE_INDEXES = `
  CREATE INDEX IF NOT EXISTS ix_purchases_supplier_invoice ON purchases (supplier_id, supplier_invoice_number)
    WHERE supplier_invoice_number IS NOT NULL AND TRIM(supplier_invoice_number) <> '' AND is_deleted = 0;
  CREATE INDEX IF NOT EXISTS ix_purchases_date ON purchases (purchase_date DESC);
  CREATE INDEX IF NOT EXISTS ix_purchases_supplier ON purchases (supplier_id);
  CREATE INDEX IF NOT EXISTS ix_purchases_status ON purchases (status);`;

/** The columns with which every form of `purchase_items` begins. */
export const PURCHASE_LINE_HEAD = `
  id TEXT PRIMARY KEY NOT NULL,
  purchase_id TEXT NOT NULL REFERENCES purchases (id) ON DELETE CASCADE,
  product_id TEXT NOT NULL REFERENCES products (id) ON DELETE RESTRICT,
  product_code TEXT NOT NULL DEFAULT '',
  product_name TEXT NOT NULL DEFAULT '',
  product_sku_id TEXT NOT NULL REFERENCES product_skus (id) ON DELETE RESTRICT,
  sku_code TEXT NOT NULL DEFAULT '',
  sku_label TEXT NOT NULL DEFAULT '',
  color_name TEXT,
  size_name TEXT,
  quantity REAL NOT NULL CHECK (quantity > 0),
  purchase_price REAL NOT NULL DEFAULT 0 CHECK (purchase_price >= 0)`;

/** The charges table from before charges named an expense type. */
export function createUntypedCharges({ amountChecked }: { amountChecked: boolean }): string {
  // The flag matters only when the table is created now. A table that exists keeps its own
  // definition, with or without the check on the amount.
  return `
    CREATE TABLE IF NOT EXISTS purchase_expenses (
      id TEXT PRIMARY KEY NOT NULL,
      purchase_id TEXT NOT NULL REFERENCES purchases (id) ON DELETE CASCADE,
      expense_type TEXT NOT NULL CHECK (expense_type IN ('TRANSPORT', 'LABOUR', 'OTHER')),
      amount REAL NOT NULL DEFAULT 0${amountChecked ? ' CHECK (amount >= 0)' : ''},
      notes TEXT,
      created_at INTEGER NOT NULL,
      updated_at INTEGER NOT NULL
    );`;
}

/**
 * The audit statuses are free text, without the CHECK that `purchases` puts on its own status.
 */
export const CREATE_ATTACHMENTS_AND_AUDIT = `
  CREATE TABLE IF NOT EXISTS purchase_attachments (
    id TEXT PRIMARY KEY NOT NULL,
    purchase_id TEXT NOT NULL REFERENCES purchases (id) ON DELETE CASCADE,
    attachment_type TEXT NOT NULL DEFAULT 'OTHER',
    file_name TEXT NOT NULL,
    file_path TEXT NOT NULL,
    mime_type TEXT,
    file_size INTEGER,
    created_at INTEGER NOT NULL
  );

  CREATE TABLE IF NOT EXISTS purchase_audit (
    id TEXT PRIMARY KEY NOT NULL,
    purchase_id TEXT NOT NULL REFERENCES purchases (id) ON DELETE CASCADE,
    action TEXT NOT NULL,
    old_status TEXT,
    new_status TEXT,
    details_json TEXT,
    created_at INTEGER NOT NULL,
    created_by TEXT
  );`;
