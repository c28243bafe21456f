import { expect } from 'vitest';
import { queryAll } from '#core/database/connection';

/** The ledger does not sync, so a purchase that came from the cloud may lack its row. Any row it has must agree. */
export function checkSupplierInvariants(): void {
  const mispostedPurchases = queryAll(
    `SELECT purchase.purchase_number
       FROM purchases purchase
       JOIN supplier_ledger entry ON entry.reference_type = 'PURCHASE' AND entry.reference_id = purchase.id
      GROUP BY purchase.id
     HAVING purchase.status <> 'VERIFIED'
         OR ABS(SUM(entry.debit_amount - entry.credit_amount) - purchase.balance_amount) >= 0.01`,
  );
  expect(mispostedPurchases, 'purchases that the supplier ledger gets wrong').toEqual([]);

  const mispostedPayments = queryAll(
    `SELECT payment.payment_number
       FROM supplier_payments payment
       LEFT JOIN supplier_ledger entry ON entry.reference_type = 'SUPPLIER_PAYMENT' AND entry.reference_id = payment.id
      GROUP BY payment.id
     HAVING TOTAL(entry.credit_amount) <> payment.amount`,
  );
  expect(mispostedPayments, 'supplier payments that are not credited exactly once').toEqual([]);
}
