import type { Database } from 'better-sqlite3';
import type { Migration } from './migration.ts';
import { columnsOf, RECORD_ENVELOPE, SQL_NOW } from './steps/columns.ts';
import {
  CREATE_ATTACHMENTS_AND_AUDIT,
  createPurchases,
  createUntypedCharges,
  PURCHASE_INDEXES,
  PURCHASE_LINE_HEAD,
} from './steps/purchase-tables.ts';
import { copyRows, unchangedColumns, type ColumnValues } from './steps/rebuild-table.ts';

const CHILDREN_FIRST = ['purchase_audit', 'purchase_attachments', 'purchase_expenses', 'purchase_items', 'purchases'];

/** Answers the first of the candidate columns that the old table has, else the fallback expression. */
type OldColumn = (candidates: string[], fallback: string) => string;

export const migration011NormalizePurchaseSchema: Migration = {
  version: 11,
  name: 'Normalize purchase schema',
  up(database) {
    const purchaseValues = purchaseColumnValues(oldColumnsOf(database, 'purchases'));
    const lineValues = lineColumnValues(oldColumnsOf(database, 'purchase_items'));

    // Foreign keys are enforced here, so the five old tables move aside together and keep pointing at each other.
    for (const table of CHILDREN_FIRST) {
      database.exec(`ALTER TABLE ${table} RENAME TO ${legacyName(table)}`);
    }
    database.exec(`
      ${createPurchases({ supplierRequired: true })}

      CREATE TABLE purchase_items (
        ${PURCHASE_LINE_HEAD},
        margin_percent REAL NOT NULL DEFAULT 0 CHECK (margin_percent >= 0),
        selling_price REAL NOT NULL DEFAULT 0 CHECK (selling_price >= 0),
        mrp REAL NOT NULL DEFAULT 0 CHECK (mrp >= 0),
        gst_rate REAL NOT NULL DEFAULT 0 CHECK (gst_rate >= 0),
        taxable_amount REAL NOT NULL DEFAULT 0 CHECK (taxable_amount >= 0),
        gst_amount REAL NOT NULL DEFAULT 0 CHECK (gst_amount >= 0),
        line_total REAL NOT NULL DEFAULT 0 CHECK (line_total >= 0),
        print_labels INTEGER NOT NULL DEFAULT 1 CHECK (print_labels IN (0, 1)),
        printed_quantity INTEGER NOT NULL DEFAULT 0 CHECK (printed_quantity >= 0),
        display_order INTEGER NOT NULL DEFAULT 0,
        ${RECORD_ENVELOPE}
      );

      ${createUntypedCharges({ amountChecked: true })}
      ${CREATE_ATTACHMENTS_AND_AUDIT}
    `);

    copyRows(database, legacyName('purchases'), 'purchases', purchaseValues);
    copyRows(database, legacyName('purchase_items'), 'purchase_items', lineValues);
    for (const table of ['purchase_expenses', 'purchase_attachments', 'purchase_audit']) {
      copyRows(database, legacyName(table), table);
    }
    for (const table of CHILDREN_FIRST) {
      database.exec(`DROP TABLE ${legacyName(table)}`);
    }

    database.exec(`
      ${PURCHASE_INDEXES}
      CREATE INDEX ix_purchase_items_purchase ON purchase_items (purchase_id, is_deleted, display_order);
      CREATE INDEX ix_purchase_items_sku ON purchase_items (product_sku_id, is_deleted);
      CREATE INDEX ix_purchase_expenses_purchase ON purchase_expenses (purchase_id);
      CREATE INDEX ix_purchase_attachments_purchase ON purchase_attachments (purchase_id);
      CREATE INDEX ix_purchase_audit_purchase ON purchase_audit (purchase_id, created_at);
    `);
  },
};

function legacyName(table: string): string {
  return `${table}_legacy_011`;
}

function oldColumnsOf(database: Database, table: string): OldColumn {
  const columns = columnsOf(database, table);
  return (candidates, fallback) => candidates.find((column) => columns.has(column)) ?? fallback;
}

function sameColumnsOr(old: OldColumn, fallback: string, columns: string[]): ColumnValues {
  return Object.fromEntries(columns.map((column) => [column, old([column], fallback)]));
}

function floored(old: OldColumn, ...candidates: string[]): string {
  return `MAX(0, ${old(candidates, '0')})`;
}

function purchaseCode(old: OldColumn, ...candidates: string[]): string {
  const code = `TRIM(CAST(${old(candidates, 'NULL')} AS TEXT))`;
  return `COALESCE(NULLIF(${code}, ''), 'PUR-LEGACY-' || substr(id, 1, 8))`;
}

function envelopeValues(old: OldColumn): ColumnValues {
  return {
    ...sameColumnsOr(old, SQL_NOW, ['created_at', 'updated_at']),
    ...sameColumnsOr(old, 'NULL', ['created_by', 'updated_by', 'deleted_at', 'deleted_by']),
    version: old(['version'], '1'),
    sync_status: `
      CASE ${old(['sync_status'], 'NULL')} WHEN 'SYNCED' THEN 'SYNCED' WHEN 'FAILED' THEN 'FAILED' ELSE 'PENDING' END`,
    is_deleted: `CASE ${old(['is_deleted'], '0')} WHEN 1 THEN 1 ELSE 0 END`,
  };
}

function purchaseColumnValues(old: OldColumn): ColumnValues {
  return {
    ...unchangedColumns('id', 'supplier_id'),
    purchase_code: purchaseCode(old, 'purchase_code', 'purchase_number'),
    purchase_number: purchaseCode(old, 'purchase_number', 'purchase_code'),
    supplier_name: old(['supplier_name'], `''`),
    supplier_invoice_number: old(['supplier_invoice_number', 'invoice_number'], 'NULL'),
    purchase_date: `CAST(${old(['purchase_date'], `date('now')`)} AS TEXT)`,
    due_date: old(['due_date'], 'NULL'),
    payment_status: `
      CASE ${old(['payment_status'], 'NULL')}
        WHEN 'PAID' THEN 'PAID'
        WHEN 'PARTIAL' THEN 'PARTIALLY_PAID'
        WHEN 'PARTIALLY_PAID' THEN 'PARTIALLY_PAID'
        ELSE 'UNPAID'
      END`,
    status: `
      CASE ${old(['status'], 'NULL')}
        WHEN 'COMPLETED' THEN 'POSTED'
        WHEN 'POSTED' THEN 'POSTED'
        WHEN 'VERIFIED' THEN 'VERIFIED'
        WHEN 'CANCELLED' THEN 'CANCELLED'
        ELSE 'DRAFT'
      END`,
    notes: old(['notes', 'remarks'], 'NULL'),
    transport_charge: floored(old, 'transport_charge', 'transport_amount'),
    labour_charge: floored(old, 'labour_charge'),
    other_charge: floored(old, 'other_charge', 'other_charges'),
    discount: floored(old, 'discount', 'discount_amount'),
    paid_amount: floored(old, 'paid_amount'),
    purchase_total: floored(old, 'purchase_total', 'subtotal'),
    grand_total: floored(old, 'grand_total'),
    balance_amount: floored(old, 'balance_amount'),
    ...envelopeValues(old),
  };
}

function lineColumnValues(old: OldColumn): ColumnValues {
  const quantity = old(['quantity'], '1');
  return {
    ...unchangedColumns('id', 'purchase_id', 'product_id', 'product_sku_id'),
    ...sameColumnsOr(old, `''`, ['product_code', 'product_name', 'sku_code', 'sku_label']),
    ...sameColumnsOr(old, 'NULL', ['color_name', 'size_name']),
    quantity: `CASE WHEN ${quantity} > 0 THEN ${quantity} ELSE 1 END`,
    purchase_price: floored(old, 'purchase_price'),
    margin_percent: floored(old, 'margin_percent'),
    selling_price: floored(old, 'selling_price'),
    mrp: floored(old, 'mrp'),
    gst_rate: floored(old, 'gst_rate'),
    taxable_amount: floored(old, 'taxable_amount'),
    gst_amount: floored(old, 'gst_amount'),
    line_total: floored(old, 'line_total'),
    print_labels: `CASE ${old(['print_labels'], '1')} WHEN 0 THEN 0 ELSE 1 END`,
    printed_quantity: floored(old, 'printed_quantity'),
    display_order: old(['display_order'], '0'),
    ...envelopeValues(old),
  };
}
