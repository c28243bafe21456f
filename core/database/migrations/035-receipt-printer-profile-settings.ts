import type { Migration } from './migration.ts';
import { RECEIPT_SETTING_COLUMNS } from './steps/receipt-settings.ts';

const COPIED_COLUMNS = `
  printer_id, paper_width_mm, characters_per_line, encoding, auto_cut, cut_mode, print_logo, print_shop_header,
  print_tax_summary, print_payment_details, print_footer, footer_text, copies, open_cash_drawer, is_enabled,
  auto_print_after_payment, updated_at`;

export const migration035ReceiptPrinterProfileSettings: Migration = {
  version: 35,
  name: 'receipt-printer-profile-settings',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS receipt_printer_profile_settings (
        printer_id TEXT PRIMARY KEY REFERENCES printer_profiles (id) ON DELETE CASCADE,
        ${RECEIPT_SETTING_COLUMNS}
      );

      INSERT OR IGNORE INTO receipt_printer_profile_settings (${COPIED_COLUMNS})
      SELECT ${COPIED_COLUMNS} FROM receipt_printer_settings WHERE id = 1 AND printer_id IS NOT NULL;
    `);
  },
};
