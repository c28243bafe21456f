import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

/** The index is not unique: after a restore, the cloud may bring back a bill whose key has been used again. */
export const migration087BillKeys: Migration = {
  version: 87,
  name: 'bill-keys',
  up(database) {
    addMissingColumns(database, 'sales_invoices', { bill_key: 'TEXT' });
    database.exec(`
      CREATE INDEX IF NOT EXISTS ix_sales_invoices_bill_key ON sales_invoices (bill_key) WHERE bill_key IS NOT NULL
    `);
  },
};
