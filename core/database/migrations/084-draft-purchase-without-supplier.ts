/*
 * Rebuilds `purchases` so that a draft can be saved without a supplier. SQLite cannot drop a NOT
 * NULL rule from a column in place, hence the new table.
 */
import { migration050BusinessEntityOutbox } from './050-business-entity-outbox.ts';
import type { Migration } from './migration.ts';
import { PURCHASES_WITH_REQUIRED_SUPPLIER } from './steps/purchase-children.ts';
import { createPurchases, PURCHASE_INDEXES } from './steps/purchase-tables.ts';
import { rebuildOldTableFirst } from './steps/rebuild-table.ts';

/** Runs with `legacy_alter_table` on, or the child tables would follow the renamed table. */
export const migration084DraftPurchaseWithoutSupplier: Migration = {
  version: 84,
  name: 'allow incomplete purchase drafts',
  foreignKeysOff: true,
  up(database) {
    rebuildOldTableFirst(database, {
      table: 'purchases',
      legacyName: PURCHASES_WITH_REQUIRED_SUPPLIER,
      createTable: createPurchases({ supplierRequired: false }),
    });
    // Indexes go with the table they belong to, so they are created again on the new one.
    database.exec(PURCHASE_INDEXES);
    migration050BusinessEntityOutbox.up(database);
  },
};
