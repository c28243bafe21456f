/*
 * Tops up opening stock whose ledger shows fewer units than physically exist.
 */
import type { Migration } from './migration.ts';
import { addOpeningMovement, openingStockEntries } from './steps/opening-stock.ts';

export const migration056OpeningStockPartialLedgerRepair: Migration = {
  version: 56,
  name: 'opening-stock-partial-ledger-repair',
  up(database) {
    for (const entry of openingStockEntries(database)) {
      const { itemCount, ledgerQuantity } = entry;
      // With 10 items, a ledger of 7 gives 3, and null or -2 gives 10. A ledger of 12 gives -2, so
      // nothing is added.
      const missing = itemCount - Math.max(0, Math.trunc(ledgerQuantity ?? 0));
      if (missing > 0) {
        const notes = `Opening stock partial ledger repair: +${missing} to match ${itemCount} physical ProductItems`;
        addOpeningMovement(database, entry, missing, notes);
      }
    }
  },
};
