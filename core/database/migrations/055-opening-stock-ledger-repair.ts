/*
 * Adds an opening movement for stock entries that have physical items but no ledger quantity.
 */
import type { Migration } from './migration.ts';
import { addOpeningMovement, openingStockEntries } from './steps/opening-stock.ts';

const NOTES = 'Opening stock ledger repaired from existing physical ProductItems';

export const migration055OpeningStockLedgerRepair: Migration = {
  version: 55,
  name: 'opening-stock-ledger-repair',
  up(database) {
    for (const entry of openingStockEntries(database)) {
      // Null means no ledger quantity at all; a quantity of 0 is skipped here and handled by
      // version 56.
      if (entry.ledgerQuantity === null) {
        addOpeningMovement(database, entry, entry.itemCount, NOTES);
      }
    }
  },
};
