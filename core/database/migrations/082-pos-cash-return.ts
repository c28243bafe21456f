/*
 * Adds the amount of cash returned to the customer to each bill, zero for existing bills.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration082PosCashReturn: Migration = {
  version: 82,
  name: 'pos-customer-cash-return',
  up(database) {
    addMissingColumns(database, 'sales_invoices', { cash_return_amount: 'REAL NOT NULL DEFAULT 0' });
  },
};
