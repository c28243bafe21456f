/*
 * Creates the cash drawer records of the point of sale. A session runs from opening to closing on
 * one device, movements record cash put in or taken out during it, and expenses can point to the
 * movement that paid them. Triggers then capture the changes to all three tables.
 */
import type { Migration } from './migration.ts';
import { createCaptureTriggers } from './steps/capture-triggers.ts';

export const migration058PosCashSessions: Migration = {
  version: 58,
  name: 'pos-cash-sessions-and-movements',
  up(database) {
    // The partial unique index allows one OPEN session per device, with no limit on closed ones,
    // so a session must be closed before the next is opened. The closing columns are nullable
    // because they are unknown until then. Movement amounts must be above zero and the direction
    // carries the sign: taking out 50 is stored as OUT and 50. Reasons and expense types are kept
    // as a name beside an optional master id, so a row can be written without a master.
    database.exec(`
      CREATE TABLE IF NOT EXISTS pos_cash_sessions (
        id TEXT PRIMARY KEY NOT NULL,
        session_number TEXT NOT NULL UNIQUE,
        shop_id TEXT,
        device_id TEXT NOT NULL,
        opened_by TEXT,
        status TEXT NOT NULL CHECK (status IN ('OPEN', 'CLOSED')),
        opening_cash REAL NOT NULL DEFAULT 0,
        opening_denominations_json TEXT NOT NULL DEFAULT '{}',
        opened_at INTEGER NOT NULL,
        expected_closing REAL,
        counted_closing REAL,
        closing_denominations_json TEXT,
        variance REAL,
        closed_by TEXT,
        closed_at INTEGER,
        version INTEGER NOT NULL DEFAULT 1
      );
      CREATE UNIQUE INDEX IF NOT EXISTS ux_pos_cash_session_open_device
        ON pos_cash_sessions (device_id) WHERE status = 'OPEN';
      CREATE INDEX IF NOT EXISTS ix_pos_cash_sessions_device_date ON pos_cash_sessions (device_id, opened_at DESC);

      CREATE TABLE IF NOT EXISTS pos_cash_movements (
        id TEXT PRIMARY KEY NOT NULL,
        session_id TEXT NOT NULL REFERENCES pos_cash_sessions (id) ON DELETE RESTRICT,
        direction TEXT NOT NULL CHECK (direction IN ('IN', 'OUT')),
        reason_master_id TEXT REFERENCES masters (id) ON DELETE RESTRICT,
        reason_name TEXT NOT NULL,
        amount REAL NOT NULL CHECK (amount > 0),
        notes TEXT,
        created_by TEXT,
        created_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS ix_pos_cash_movements_session ON pos_cash_movements (session_id, created_at);

      CREATE TABLE IF NOT EXISTS expenses (
        id TEXT PRIMARY KEY NOT NULL,
        expense_number TEXT NOT NULL UNIQUE,
        expense_type_master_id TEXT REFERENCES masters (id) ON DELETE RESTRICT,
        expense_type_name TEXT NOT NULL,
        amount REAL NOT NULL CHECK (amount > 0),
        payment_mode TEXT NOT NULL DEFAULT 'CASH',
        notes TEXT,
        source TEXT NOT NULL DEFAULT 'MANUAL' CHECK (source IN ('MANUAL', 'POS_CASH_OUT')),
        cash_movement_id TEXT REFERENCES pos_cash_movements (id) ON DELETE RESTRICT,
        shop_id TEXT,
        device_id TEXT,
        user_id TEXT,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL,
        version INTEGER NOT NULL DEFAULT 1
      );
      CREATE INDEX IF NOT EXISTS ix_expenses_created ON expenses (created_at DESC);
      CREATE INDEX IF NOT EXISTS ix_expenses_type ON expenses (expense_type_master_id, created_at DESC);
    `);
    createCaptureTriggers(database, ['insert', 'update'], { pos_cash_sessions: 'version', expenses: 'version' });
    // Movements are captured on insert alone, so an edit to an existing movement would not be
    // picked up by these triggers. Unlike the other two tables, this one has no version or
    // updated_at column.
    createCaptureTriggers(database, ['insert'], { pos_cash_movements: 'created_at' });
  },
};
