/*
 * Turns logo printing on for enabled printer profiles if an active shop profile has a logo path; a
 * null or blank path does not count.
 */
import type { Migration } from './migration.ts';

export const migration080ReceiptLogo: Migration = {
  version: 80,
  name: 'enable-configured-receipt-logo',
  up(database) {
    database.exec(`
      UPDATE receipt_printer_profile_settings SET print_logo = 1
      WHERE is_enabled = 1
        AND EXISTS (SELECT 1 FROM shop_profiles WHERE is_active = 1 AND is_deleted = 0 AND TRIM(logo_path) <> '');
    `);
  },
};
