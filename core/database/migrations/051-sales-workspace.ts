/*
 * Turns finished sales into bills that move through a workflow. Bills and their lines gain columns
 * that are filled from existing data, payments are rebuilt into a table that can also describe
 * pending and failed attempts, and new tables hold stock reservations, deliveries and events.
 * Capture triggers for the sales tables follow at the end.
 */
import type { Database } from 'better-sqlite3';
import type { Migration } from './migration.ts';
import { createCaptureTriggers } from './steps/capture-triggers.ts';
import { addMissingColumns } from './steps/columns.ts';
import { rebuildOldTableFirst, unchangedColumns } from './steps/rebuild-table.ts';

export const migration051SalesWorkspace: Migration = {
  version: 51,
  name: 'phase-6-unified-sales-workspace',
  up(database) {
    giveBillsAWorkflow(database);
    extendBillLines(database);
    rebuildPayments(database);
    // Has to precede the triggers, because three of the tables they are attached to are created
    // here.
    createWorkflowTables(database);
    // Last, so that the repairs above are not sent to the cloud as changes.
    createCaptureTriggers(database, ['insert', 'update'], {
      sales_invoices: 'version',
      sales_invoice_items: 'created_at',
      sales_payments: 'version',
      sales_stock_reservations: 'version',
      sales_deliveries: 'version',
      sales_events: 'occurred_at',
    });
  },
};

/**
 * Existing bills take COMPLETED from the column default, and the update then gives them timestamps
 * that fit that status.
 */
function giveBillsAWorkflow(database: Database): void {
  addMissingColumns(database, 'sales_invoices', {
    workflow_status: `TEXT NOT NULL DEFAULT 'COMPLETED' CHECK (
      workflow_status IN ('DRAFT', 'HELD', 'AWAITING_PAYMENT', 'PAID', 'READY_FOR_DELIVERY', 'COMPLETED', 'CANCELLED')
    )`,
    customer_id: 'TEXT',
    shop_id: 'TEXT',
    device_id: 'TEXT',
    user_id: 'TEXT',
    submitted_at: 'INTEGER',
    paid_at: 'INTEGER',
    delivered_at: 'INTEGER',
    cancelled_at: 'INTEGER',
    updated_at: 'INTEGER',
    version: 'INTEGER NOT NULL DEFAULT 1',
    pending_print_copies: 'INTEGER NOT NULL DEFAULT 1 CHECK (pending_print_copies BETWEEN 1 AND 3)',
  });
  // COALESCE keeps a value that is already there. A bill created at 100 and completed at 160 gets
  // 100 for updated_at and submitted_at, and 160 for paid_at and delivered_at. Without a
  // completion time the last two stay null. The queue indexes put the status first, so the bills
  // in one status can be read in time order.
  database.exec(`
    UPDATE sales_invoices
    SET updated_at = COALESCE(updated_at, created_at),
        submitted_at = COALESCE(submitted_at, created_at),
        paid_at = COALESCE(paid_at, completed_at),
        delivered_at = COALESCE(delivered_at, completed_at);

    CREATE INDEX ix_sales_payment_queue ON sales_invoices (workflow_status, submitted_at);
    CREATE INDEX ix_sales_delivery_queue ON sales_invoices (workflow_status, paid_at);
  `);
}

/**
 * created_at is added as nullable, because SQLite refuses a new NOT NULL column without a default
 * and no constant would be right for every line. The update then fills it.
 */
function extendBillLines(database: Database): void {
  addMissingColumns(database, 'sales_invoice_items', {
    line_discount: 'REAL NOT NULL DEFAULT 0',
    is_returnable_at_sale: 'INTEGER NOT NULL DEFAULT 1 CHECK (is_returnable_at_sale IN (0, 1))',
    created_at: 'INTEGER',
  });
  // Inside the subquery the bare created_at is the bill's column, since SQLite looks in the
  // innermost table first. The outer WHERE refers to the line, so lines that already have a time
  // keep it.
  database.exec(`
    UPDATE sales_invoice_items AS line
    SET created_at = (SELECT created_at FROM sales_invoices WHERE id = line.invoice_id)
    WHERE created_at IS NULL;
  `);
}

/**
 * Copies old payments into a wider table and derives the columns they lacked. In cash payments the
 * amount is what was kept: 500 received with 80 given back yields 420. Other modes add the two
 * parts, so 200 cash and 300 UPI yield 500. The key 'legacy- plus id' is as unique as the id
 * itself, which the UNIQUE constraint requires. As the old row has one time, paid_at serves as
 * both creation and completion.
 */
function rebuildPayments(database: Database): void {
  rebuildOldTableFirst(database, {
    table: 'sales_payments',
    legacyName: 'sales_payments_legacy_51',
    createTable: `
      CREATE TABLE sales_payments (
        id TEXT PRIMARY KEY,
        payment_number TEXT NOT NULL UNIQUE,
        invoice_id TEXT NOT NULL REFERENCES sales_invoices (id) ON DELETE RESTRICT,
        idempotency_key TEXT NOT NULL UNIQUE,
        payment_mode TEXT NOT NULL CHECK (payment_mode IN ('CASH', 'UPI', 'CARD', 'SPLIT')),
        amount REAL NOT NULL,
        status TEXT NOT NULL CHECK (status IN ('PENDING', 'PROCESSING', 'COMPLETED', 'FAILED', 'CANCELLED')),
        provider TEXT,
        provider_reference TEXT,
        cash_amount REAL NOT NULL DEFAULT 0,
        upi_amount REAL NOT NULL DEFAULT 0,
        received_amount REAL NOT NULL DEFAULT 0,
        balance_amount REAL NOT NULL DEFAULT 0,
        reference_number TEXT,
        cashier TEXT NOT NULL,
        shop_id TEXT,
        device_id TEXT,
        user_id TEXT,
        created_at INTEGER NOT NULL,
        completed_at INTEGER,
        version INTEGER NOT NULL DEFAULT 1
      );`,
    values: {
      ...unchangedColumns('id', 'payment_number', 'invoice_id', 'payment_mode', 'reference_number', 'cashier'),
      ...unchangedColumns('cash_amount', 'upi_amount', 'received_amount', 'balance_amount'),
      idempotency_key: `'legacy-' || id`,
      amount: `CASE payment_mode WHEN 'CASH' THEN received_amount - balance_amount ELSE cash_amount + upi_amount END`,
      status: `'COMPLETED'`,
      provider: `'MANUAL'`,
      provider_reference: 'reference_number',
      created_at: 'paid_at',
      completed_at: 'paid_at',
    },
  });
  // Created after the rebuild, so that it belongs to the new table and not to the legacy one.
  database.exec(`
    CREATE INDEX ix_sales_payments_invoice ON sales_payments (invoice_id, created_at);
  `);
}

/**
 * The partial unique index lets a unit have one ACTIVE reservation at a time, while consumed,
 * released and expired rows remain as history and do not block a new one. A bill can have one
 * delivery, and its status can only be COMPLETED, so a delivery is written when it is done and not
 * when it is planned. The unique idempotency key makes a repeated insert of the same delivery
 * fail.
 */
function createWorkflowTables(database: Database): void {
  database.exec(`
    CREATE TABLE sales_stock_reservations (
      id TEXT PRIMARY KEY,
      invoice_id TEXT NOT NULL REFERENCES sales_invoices (id) ON DELETE RESTRICT,
      invoice_item_id TEXT NOT NULL REFERENCES sales_invoice_items (id) ON DELETE RESTRICT,
      product_item_id TEXT NOT NULL REFERENCES product_items (id) ON DELETE RESTRICT,
      status TEXT NOT NULL CHECK (status IN ('ACTIVE', 'CONSUMED', 'RELEASED', 'EXPIRED')),
      reserved_at INTEGER NOT NULL,
      released_at INTEGER,
      release_reason TEXT,
      version INTEGER NOT NULL DEFAULT 1,
      updated_at INTEGER NOT NULL
    );
    CREATE UNIQUE INDEX ux_sales_active_reservation
      ON sales_stock_reservations (product_item_id) WHERE status = 'ACTIVE';
    CREATE INDEX ix_sales_reservation_invoice ON sales_stock_reservations (invoice_id, status);

    CREATE TABLE sales_deliveries (
      id TEXT PRIMARY KEY,
      invoice_id TEXT NOT NULL UNIQUE REFERENCES sales_invoices (id) ON DELETE RESTRICT,
      idempotency_key TEXT NOT NULL UNIQUE,
      status TEXT NOT NULL CHECK (status IN ('COMPLETED')),
      shop_id TEXT,
      device_id TEXT,
      user_id TEXT,
      completed_at INTEGER NOT NULL,
      version INTEGER NOT NULL DEFAULT 1
    );

    CREATE TABLE sales_events (
      id TEXT PRIMARY KEY,
      event_type TEXT NOT NULL,
      invoice_id TEXT NOT NULL REFERENCES sales_invoices (id) ON DELETE RESTRICT,
      shop_id TEXT,
      source_device_id TEXT,
      user_id TEXT,
      entity_version INTEGER NOT NULL,
      occurred_at INTEGER NOT NULL,
      payload_json TEXT NOT NULL DEFAULT '{}'
    );
    CREATE INDEX ix_sales_events_invoice ON sales_events (invoice_id, occurred_at);
  `);
}
