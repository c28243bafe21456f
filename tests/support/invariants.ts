/*
 * Inspects the database connection before the domain rules. A failed expectation throws, so the
 * checks after it do not run.
 */
import { expect } from 'vitest';
import { getDatabase } from '#core/database/connection';
import { checkMoneyInvariants } from './money-invariants.ts';
import { checkLabelInvariants } from './label-invariants.ts';
import { checkStockInvariants } from './stock-invariants.ts';
import { checkSupplierInvariants } from './supplier-invariants.ts';

/** What must hold in every shop, whatever was done to it. */
export function checkInvariants(): void {
  expect(getDatabase().inTransaction, 'a transaction was left open').toBe(false);
  // SQLite lists here even rows written while foreign keys were not enforced.
  expect(getDatabase().pragma('foreign_key_check'), 'rows without their parent').toEqual([]);
  checkStockInvariants();
  checkLabelInvariants();
  checkMoneyInvariants();
  checkSupplierInvariants();
}
