/*
 * Loosens two uniqueness rules so that a unit can appear in several sales and several exchanges.
 * The link table between sale lines and units is rebuilt if it still carries the old key, and the
 * index on returned units is replaced.
 */
import type { Database } from 'better-sqlite3';
import type { Migration } from './migration.ts';
import { tableExists } from './steps/columns.ts';
import { rebuildNewTableFirst } from './steps/rebuild-table.ts';

/** A unit that came back in an exchange may be sold, and returned, again. */
export const migration057ResoldProductItemHistory: Migration = {
  version: 57,
  name: 'allow-resold-product-item-history',
  up(database) {
    if (!tableExists(database, 'sales_invoice_product_items')) {
      return;
    }
    if (allowsOneSalePerItem(database)) {
      rebuildNewTableFirst(database, {
        table: 'sales_invoice_product_items',
        version: 57,
        columns: `
          invoice_item_id TEXT NOT NULL REFERENCES sales_invoice_items (id) ON DELETE RESTRICT,
          product_item_id TEXT NOT NULL REFERENCES product_items (id) ON DELETE RESTRICT,
          PRIMARY KEY (invoice_item_id, product_item_id)`,
      });
    }
    // The sale line is now part of the key. A unit returned from line A and sold again on line B
    // can be returned from B, but not a second time from A.
    database.exec(`
      CREATE INDEX IF NOT EXISTS ix_sales_invoice_product_items_product_item
        ON sales_invoice_product_items (product_item_id);

      DROP INDEX IF EXISTS ux_exchange_returned_product_item;
      CREATE UNIQUE INDEX IF NOT EXISTS ux_exchange_returned_sale_item_product_item
        ON exchange_items (original_sale_item_id, original_product_item_id) WHERE original_product_item_id IS NOT NULL;
    `);
  },
};

/**
 * Tells whether product_item_id alone is a unique key. Each unique index yields its column names
 * joined by commas, so the composite key reads 'invoice_item_id,product_item_id' and does not
 * equal the single name. This keeps an already converted table from being rebuilt.
 */
function allowsOneSalePerItem(database: Database): boolean {
  const uniqueKeys = database
    .prepare<[], string>(
      `SELECT (SELECT group_concat(name) FROM pragma_index_info(candidate.name))
       FROM pragma_index_list('sales_invoice_product_items') candidate
       WHERE candidate."unique" = 1`,
    )
    .pluck()
    .all();
  return uniqueKeys.includes('product_item_id');
}
