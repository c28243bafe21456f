/*
 * Repairs foreign keys in the purchase child tables that still name the table replaced by version
 * 84. Migration 050 runs again after the repairs, as it does in 84, so its steps must stay
 * repeatable.
 */
import { migration050BusinessEntityOutbox } from './050-business-entity-outbox.ts';
import type { Migration } from './migration.ts';
import {
  pointBackAtPurchases,
  PURCHASE_CHILD_TABLES,
  PURCHASES_WITH_REQUIRED_SUPPLIER,
  tableDefinition,
} from './steps/purchase-children.ts';

/** For databases on which version 84 left the child tables pointing at the table it dropped. */
export const migration085RepairPurchaseDraftForeignKeys: Migration = {
  version: 85,
  name: 'repair purchase draft foreign keys',
  foreignKeysOff: true,
  up(database) {
    for (const table of PURCHASE_CHILD_TABLES) {
      // Only a table whose stored definition holds the old name is touched; a missing definition
      // is skipped.
      if (tableDefinition(database, table)?.includes(PURCHASES_WITH_REQUIRED_SUPPLIER)) {
        pointBackAtPurchases(database, table, [PURCHASES_WITH_REQUIRED_SUPPLIER], '_fkfix_085');
      }
    }
    migration050BusinessEntityOutbox.up(database);
  },
};
