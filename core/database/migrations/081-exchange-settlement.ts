/*
 * Records whether an exchange was settled as store credit or as a cash refund. Existing exchanges
 * count as store credit.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration081ExchangeSettlement: Migration = {
  version: 81,
  name: 'exchange-settlement-method',
  up(database) {
    addMissingColumns(database, 'exchanges', {
      settlement_type: `TEXT NOT NULL DEFAULT 'STORE_CREDIT'
        CHECK (settlement_type IN ('STORE_CREDIT', 'CASH_REFUND'))`,
    });
  },
};
