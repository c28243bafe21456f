import type { Migration } from './migration.ts';
import { addReceiptSettings } from './steps/receipt-settings.ts';

export const migration039ReceiptPaperFeed: Migration = {
  version: 39,
  name: 'receipt-paper-feed-pixels',
  up(database) {
    addReceiptSettings(database, {
      top_feed_px: 'INTEGER NOT NULL DEFAULT 0 CHECK (top_feed_px BETWEEN 0 AND 255)',
      bottom_feed_before_cut_px: 'INTEGER NOT NULL DEFAULT 24 CHECK (bottom_feed_before_cut_px BETWEEN 0 AND 255)',
    });
  },
};
