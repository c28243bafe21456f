import type { Migration } from './migration.ts';
import { addReceiptSettings } from './steps/receipt-settings.ts';

export const migration036ReceiptBottomFeed: Migration = {
  version: 36,
  name: 'receipt-bottom-feed-before-cut',
  up(database) {
    addReceiptSettings(database, {
      bottom_feed_before_cut_lines: 'INTEGER NOT NULL DEFAULT 4 CHECK (bottom_feed_before_cut_lines BETWEEN 0 AND 10)',
    });
  },
};
