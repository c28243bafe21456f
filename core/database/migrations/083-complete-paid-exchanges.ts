import type { Migration } from './migration.ts';

/** A replacement bill is handed over when it is paid; earlier releases left it waiting for delivery. */
export const migration083CompletePaidExchanges: Migration = {
  version: 83,
  name: 'complete-paid-exchange-replacements',
  up(database) {
    database
      .prepare(
        `UPDATE sales_invoices SET workflow_status = 'COMPLETED', updated_at = ?, version = version + 1
         WHERE exchange_credit_id IS NOT NULL AND workflow_status IN ('PAID', 'READY_FOR_DELIVERY')`,
      )
      .run(Date.now());
  },
};
