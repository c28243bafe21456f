/*
 * Posts the missing supplier ledger entry for each verified, undeleted purchase that has none. The
 * purchases are collected first, then one prepared insert copies the amounts from each purchase
 * row.
 */
import { randomUUID } from 'node:crypto';
import type { Migration } from './migration.ts';

export const migration062SupplierPurchaseLedgerRepair: Migration = {
  version: 62,
  name: 'supplier-purchase-ledger-repair',
  up(database) {
    // The NOT EXISTS test keeps a purchase that is already in the ledger from being posted twice.
    const unposted = database
      .prepare<[], { id: string; purchase_date: string; created_at: number }>(
        `SELECT id, purchase_date, created_at FROM purchases purchase
         WHERE is_deleted = 0 AND status = 'VERIFIED' AND NOT EXISTS (
           SELECT 1 FROM supplier_ledger
           WHERE transaction_type = 'PURCHASE' AND reference_type = 'PURCHASE' AND reference_id = purchase.id
         )`,
      )
      .all();
    // The credit is capped at the bill's total: with a total of 1000 and 1200 paid, the entry has
    // debit 1000 and credit 1000.
    const post = database.prepare(`
      INSERT INTO supplier_ledger (
        id, supplier_id, transaction_type, reference_type, reference_id, reference_code, transaction_date,
        debit_amount, credit_amount, description, created_at
      )
      SELECT @id, supplier_id, 'PURCHASE', 'PURCHASE', id, purchase_number, @date,
             grand_total, MIN(paid_amount, grand_total), 'Purchase ' || purchase_number, created_at
      FROM purchases WHERE id = @purchaseId
    `);
    for (const purchase of unposted) {
      // Without a zone suffix the text is read as local time, so the entry falls on the shop's own
      // calendar day. A purchase date that does not parse gives NaN, and the creation time is used
      // instead.
      const localMidnight = new Date(`${purchase.purchase_date}T00:00:00`).getTime();
      const date = Number.isNaN(localMidnight) ? purchase.created_at : localMidnight;
      post.run({ id: randomUUID(), purchaseId: purchase.id, date });
    }
  },
};
