import type { Migration } from './migration.ts';

export const migration040PosDailyBillSequence: Migration = {
  version: 40,
  name: 'pos-daily-bill-sequence',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS pos_daily_bill_sequences (
        date_key TEXT PRIMARY KEY NOT NULL CHECK (length(date_key) = 6),
        current_number INTEGER NOT NULL CHECK (current_number BETWEEN 1 AND 999999),
        updated_at INTEGER NOT NULL
      );
    `);
  },
};
