import type { Migration } from './migration.ts';

/** A replacement computer once overlooked the shift that was open in its backup. That shift ended with the next one. */
export const migration090CloseAbandonedShifts: Migration = {
  version: 90,
  name: 'close-abandoned-shifts',
  up(database) {
    database.exec(`
      UPDATE pos_cash_sessions AS abandoned
      SET status = 'CLOSED',
          closed_at = (SELECT MIN(opened_at) FROM pos_cash_sessions WHERE opened_at > abandoned.opened_at),
          variance_reason = 'Left open on a replaced computer, and closed without a count.',
          version = version + 1
      WHERE status = 'OPEN' AND EXISTS (
        SELECT 1 FROM pos_cash_sessions later
        WHERE later.opened_at > abandoned.opened_at AND later.shop_id IS NOT abandoned.shop_id
      );
    `);
  },
};
