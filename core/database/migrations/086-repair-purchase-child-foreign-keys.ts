/*
 * Widens the repair of version 85 from one known name to any table name that contains 'purchases'.
 * It asks SQLite for the actual parents of each child table instead of searching the definition
 * text.
 */
import { migration050BusinessEntityOutbox } from './050-business-entity-outbox.ts';
import type { Migration } from './migration.ts';
import { pointBackAtPurchases, PURCHASE_CHILD_TABLES } from './steps/purchase-children.ts';

/** For databases whose child tables point at any other former copy of `purchases`. */
export const migration086RepairPurchaseChildForeignKeys: Migration = {
  version: 86,
  name: 'repair retargeted purchase child foreign keys',
  foreignKeysOff: true,
  up(database) {
    const parentsOf = database
      .prepare<[string], string>('SELECT DISTINCT "table" FROM pragma_foreign_key_list(?)')
      .pluck();
    for (const table of PURCHASE_CHILD_TABLES) {
      // Parents 'purchases', 'suppliers' and 'purchases_old' leave just 'purchases_old'. Other
      // parents are kept as they are.
      const copies = parentsOf.all(table).filter((parent) => parent !== 'purchases' && parent.includes('purchases'));
      if (copies.length > 0) {
        pointBackAtPurchases(database, table, copies, '_fkfix_086');
      }
    }
    migration050BusinessEntityOutbox.up(database);
  },
};
