/*
 * Adds discount columns to invoices and fills the taxable amount of existing ones.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration052SalesDiscounts: Migration = {
  version: 52,
  name: 'phase-6-sales-discounts',
  up(database) {
    addMissingColumns(database, 'sales_invoices', {
      discount_type: `TEXT CHECK (discount_type IN ('PERCENTAGE', 'FIXED_AMOUNT'))`,
      discount_value: 'REAL NOT NULL DEFAULT 0',
      discount_total: 'REAL NOT NULL DEFAULT 0',
      taxable_amount: 'REAL NOT NULL DEFAULT 0',
    });
    // MAX with two arguments takes the larger, so the result is never negative: 500 less 40 gives
    // 460, and 30 less 40 gives 0.
    database.exec('UPDATE sales_invoices SET taxable_amount = MAX(0, subtotal - discount_total)');
  },
};
