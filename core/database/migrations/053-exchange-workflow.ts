/*
 * Introduces exchanges, in which returned goods become a credit that a later sale can use. An
 * exchange points to the original sale, its items point to the sold lines, and a credit carries
 * the value forward. Invoices gain the credit applied and the amount still payable, and a settings
 * row holds the exchange period.
 */
import type { Migration } from './migration.ts';
import { createCaptureTriggers } from './steps/capture-triggers.ts';
import { addMissingColumns, SQL_NOW } from './steps/columns.ts';

/**
 * A credit belongs to exactly one exchange, and exchange_id is unique there, so an exchange cannot
 * issue a second one. The credit names the sale that reserved it and the sale that consumed it in
 * separate columns, both null until then. The amount left is stored beside the original amount,
 * and neither may be negative.
 */
export const migration053ExchangeWorkflow: Migration = {
  version: 53,
  name: 'phase-7-exchange-credit-workflow',
  up(database) {
    // amount_payable has no default, so null marks the invoices that the update below still has to
    // fill.
    addMissingColumns(database, 'sales_invoices', {
      exchange_credit_id: 'TEXT',
      exchange_credit_amount: 'REAL NOT NULL DEFAULT 0',
      amount_payable: 'REAL',
    });
    // An invoice of 1200 without a credit gets 1200 as payable, and a value already present is
    // kept. The settings table allows one row, starting at 7 days within a range of 0 to 365. The
    // unique index on returned units skips lines that name no unit; version 57 replaces it with
    // one that also includes the sale line. Command keys map an idempotency key to its exchange,
    // so a repeated command can be matched to the earlier result.
    database.exec(`
      UPDATE sales_invoices SET amount_payable = COALESCE(amount_payable, grand_total - exchange_credit_amount);

      CREATE TABLE IF NOT EXISTS sales_exchange_settings (
        id INTEGER PRIMARY KEY CHECK (id = 1),
        exchange_period_days INTEGER NOT NULL DEFAULT 7 CHECK (exchange_period_days BETWEEN 0 AND 365),
        updated_at INTEGER NOT NULL
      );
      INSERT OR IGNORE INTO sales_exchange_settings (id, exchange_period_days, updated_at) VALUES (1, 7, ${SQL_NOW});

      CREATE TABLE exchanges (
        id TEXT PRIMARY KEY,
        exchange_number TEXT NOT NULL UNIQUE,
        shop_id TEXT,
        original_sale_id TEXT NOT NULL REFERENCES sales_invoices (id) ON DELETE RESTRICT,
        original_invoice_number TEXT NOT NULL,
        status TEXT NOT NULL CHECK (status IN ('DRAFT', 'CONFIRMED', 'CREDIT_ISSUED', 'CONSUMED', 'CANCELLED')),
        total_credit_amount REAL NOT NULL CHECK (total_credit_amount >= 0),
        created_by_user_id TEXT,
        created_by_device_id TEXT,
        created_at INTEGER NOT NULL,
        completed_at INTEGER,
        version INTEGER NOT NULL DEFAULT 1
      );
      CREATE INDEX ix_exchanges_original_sale ON exchanges (original_sale_id, created_at DESC);

      CREATE TABLE exchange_items (
        id TEXT PRIMARY KEY,
        exchange_id TEXT NOT NULL REFERENCES exchanges (id) ON DELETE RESTRICT,
        original_sale_item_id TEXT NOT NULL REFERENCES sales_invoice_items (id) ON DELETE RESTRICT,
        original_product_item_id TEXT REFERENCES product_items (id) ON DELETE RESTRICT,
        product_id TEXT NOT NULL,
        product_sku_id TEXT NOT NULL,
        quantity INTEGER NOT NULL CHECK (quantity > 0),
        original_unit_value REAL NOT NULL,
        exchange_value REAL NOT NULL,
        inventory_disposition TEXT NOT NULL DEFAULT 'SELLABLE'
          CHECK (inventory_disposition IN ('SELLABLE', 'DAMAGED', 'QUARANTINE')),
        created_at INTEGER NOT NULL
      );
      CREATE UNIQUE INDEX ux_exchange_returned_product_item
        ON exchange_items (original_product_item_id) WHERE original_product_item_id IS NOT NULL;
      CREATE INDEX ix_exchange_items_original_line ON exchange_items (original_sale_item_id, created_at);

      CREATE TABLE exchange_credits (
        id TEXT PRIMARY KEY,
        credit_number TEXT NOT NULL UNIQUE,
        exchange_id TEXT NOT NULL UNIQUE REFERENCES exchanges (id) ON DELETE RESTRICT,
        shop_id TEXT,
        original_sale_id TEXT NOT NULL REFERENCES sales_invoices (id) ON DELETE RESTRICT,
        amount REAL NOT NULL CHECK (amount >= 0),
        available_amount REAL NOT NULL CHECK (available_amount >= 0),
        status TEXT NOT NULL CHECK (status IN ('ISSUED', 'RESERVED', 'CONSUMED', 'CANCELLED')),
        reservation_token TEXT,
        reserved_by_sale_id TEXT REFERENCES sales_invoices (id) ON DELETE RESTRICT,
        consumed_by_sale_id TEXT REFERENCES sales_invoices (id) ON DELETE RESTRICT,
        issued_at INTEGER NOT NULL,
        reserved_at INTEGER,
        consumed_at INTEGER,
        cancelled_at INTEGER,
        version INTEGER NOT NULL DEFAULT 1
      );
      CREATE INDEX ix_exchange_credits_status ON exchange_credits (status, issued_at);
      CREATE INDEX ix_exchange_credits_consumed_sale ON exchange_credits (consumed_by_sale_id);

      CREATE TABLE exchange_command_keys (
        idempotency_key TEXT PRIMARY KEY,
        exchange_id TEXT NOT NULL REFERENCES exchanges (id) ON DELETE RESTRICT,
        created_at INTEGER NOT NULL
      );
    `);
    // Placed after the tables exist, as a trigger needs its table. Deletes are not captured for
    // these three.
    createCaptureTriggers(database, ['insert', 'update'], {
      exchanges: 'version',
      exchange_items: 'created_at',
      exchange_credits: 'version',
    });
  },
};
