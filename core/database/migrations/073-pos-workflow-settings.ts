/*
 * Prepares the database for bill lines typed in by hand, bills tied to a cash session, bill
 * revisions and shop-wide counter settings. The new columns on existing tables come first,
 * followed by the new tables and the indexes.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns, SQL_NOW } from './steps/columns.ts';

export const migration073PosWorkflowSettings: Migration = {
  version: 73,
  name: 'pos-workflow-settings',
  up(database) {
    // Lines already sold become 'INVENTORY', since that is the default.
    addMissingColumns(database, 'sales_invoice_items', {
      line_type: `TEXT NOT NULL DEFAULT 'INVENTORY' CHECK (line_type IN ('INVENTORY', 'MANUAL'))`,
      manual_item_id: 'TEXT',
    });
    addMissingColumns(database, 'sales_invoices', {
      cash_session_id: 'TEXT',
      revision_number: 'INTEGER NOT NULL DEFAULT 1',
      edited_at: 'INTEGER',
      edited_by: 'TEXT',
    });
    // This must follow the column additions, because two of the indexes cover columns added above.
    // The CHECK on `id` allows only 'default', so `pos_settings` can hold a single row, and INSERT
    // OR IGNORE keeps that row if it exists. Manual item names are unique regardless of ASCII
    // case, so 'Bag' and 'BAG' are one item.
    database.exec(`
      CREATE TABLE IF NOT EXISTS manual_pos_items (
        id TEXT PRIMARY KEY NOT NULL,
        name TEXT NOT NULL COLLATE NOCASE UNIQUE,
        use_count INTEGER NOT NULL DEFAULT 1,
        last_used_at INTEGER NOT NULL,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL
      );

      CREATE TABLE IF NOT EXISTS pos_settings (
        id TEXT PRIMARY KEY NOT NULL DEFAULT 'default' CHECK (id = 'default'),
        cash_collection_mode TEXT NOT NULL DEFAULT 'SIMPLE' CHECK (cash_collection_mode IN ('SIMPLE', 'DENOMINATION')),
        show_opening_cash INTEGER NOT NULL DEFAULT 1,
        show_cash_sales INTEGER NOT NULL DEFAULT 1,
        show_cash_in INTEGER NOT NULL DEFAULT 1,
        show_cash_out INTEGER NOT NULL DEFAULT 1,
        show_expected_cash INTEGER NOT NULL DEFAULT 0,
        show_cash_difference INTEGER NOT NULL DEFAULT 0,
        updated_at INTEGER NOT NULL
      );
      INSERT OR IGNORE INTO pos_settings (id, updated_at) VALUES ('default', ${SQL_NOW});

      CREATE INDEX IF NOT EXISTS idx_sales_invoices_cash_session ON sales_invoices (cash_session_id);
      CREATE INDEX IF NOT EXISTS idx_sales_invoice_items_line_type ON sales_invoice_items (line_type);
    `);
  },
};
