/*
 * Adds a place to explain the variance of a cash session, and a table of money received. A finance
 * transaction can point to both the cash movement and the session it came from, and its inserts
 * and updates are captured by triggers.
 */
import type { Migration } from './migration.ts';
import { createCaptureTriggers } from './steps/capture-triggers.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration059FinanceCashInAndShiftVariance: Migration = {
  version: 59,
  name: 'finance-cash-in-and-shift-variance-reason',
  up(database) {
    // Nullable, so existing sessions simply have no reason.
    addMissingColumns(database, 'pos_cash_sessions', { variance_reason: 'TEXT' });
    // CASH_IN is the one transaction type the CHECK accepts. SQLite cannot alter a CHECK in place,
    // so a further type means rebuilding the table, as version 43 does for item states. Both links
    // are optional, which leaves room for MANUAL entries without a session.
    database.exec(`
      CREATE TABLE IF NOT EXISTS finance_transactions (
        id TEXT PRIMARY KEY NOT NULL,
        finance_number TEXT NOT NULL UNIQUE,
        transaction_type TEXT NOT NULL DEFAULT 'CASH_IN' CHECK (transaction_type IN ('CASH_IN')),
        source_master_id TEXT REFERENCES masters (id) ON DELETE RESTRICT,
        source_name TEXT NOT NULL,
        amount REAL NOT NULL CHECK (amount > 0),
        payment_mode TEXT NOT NULL DEFAULT 'CASH',
        notes TEXT,
        source TEXT NOT NULL DEFAULT 'POS_CASH_IN' CHECK (source IN ('MANUAL', 'POS_CASH_IN')),
        cash_movement_id TEXT REFERENCES pos_cash_movements (id) ON DELETE RESTRICT,
        cash_session_id TEXT REFERENCES pos_cash_sessions (id) ON DELETE RESTRICT,
        shop_id TEXT,
        device_id TEXT,
        user_id TEXT,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL,
        version INTEGER NOT NULL DEFAULT 1
      );
      CREATE INDEX IF NOT EXISTS ix_finance_transactions_created ON finance_transactions (created_at DESC);
      CREATE INDEX IF NOT EXISTS ix_finance_transactions_session
        ON finance_transactions (cash_session_id, created_at DESC);
    `);
    createCaptureTriggers(database, ['insert', 'update'], { finance_transactions: 'version' });
  },
};
