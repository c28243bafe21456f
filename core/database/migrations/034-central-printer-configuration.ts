import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';
import { RECEIPT_SETTING_COLUMNS } from './steps/receipt-settings.ts';

const STANDARD_DESIGN = {
  shopName: true,
  address: true,
  phone: true,
  gstNumber: true,
  invoiceNumber: true,
  dateTime: true,
  cashier: true,
  itemTable: true,
  subtotal: true,
  discount: true,
  tax: true,
  roundOff: true,
  total: true,
  paymentMethod: true,
  cashReceived: true,
  balance: true,
  upiReference: true,
  footerText: true,
};

export const migration034CentralPrinterConfiguration: Migration = {
  version: 34,
  name: 'central-printer-configuration',
  up(database) {
    addMissingColumns(database, 'printer_profiles', {
      printer_usage: `TEXT NOT NULL DEFAULT 'LABEL' CHECK (printer_usage IN ('LABEL', 'RECEIPT', 'BOTH'))`,
    });
    database.exec(`
      UPDATE printer_profiles SET printer_usage = 'RECEIPT'
      WHERE printer_usage = 'LABEL' AND compatible_profiles = '[]';

      CREATE TABLE IF NOT EXISTS central_print_settings (
        id INTEGER PRIMARY KEY CHECK (id = 1),
        default_label_printer_id TEXT REFERENCES printer_profiles (id),
        default_receipt_printer_id TEXT REFERENCES printer_profiles (id),
        updated_at INTEGER NOT NULL
      );

      CREATE TABLE IF NOT EXISTS receipt_printer_settings (
        id INTEGER PRIMARY KEY CHECK (id = 1),
        printer_id TEXT REFERENCES printer_profiles (id),
        ${RECEIPT_SETTING_COLUMNS}
      );

      CREATE TABLE IF NOT EXISTS receipt_template_settings (
        id INTEGER PRIMARY KEY CHECK (id = 1),
        settings_json TEXT NOT NULL,
        updated_at INTEGER NOT NULL
      );
    `);

    const now = Date.now();
    database
      .prepare(
        `INSERT OR IGNORE INTO central_print_settings (id, default_label_printer_id, updated_at)
         VALUES (1, (SELECT printer_id FROM printer_profile_defaults ORDER BY updated_at DESC LIMIT 1), ?)`,
      )
      .run(now);
    database.prepare('INSERT OR IGNORE INTO receipt_printer_settings (id, updated_at) VALUES (1, ?)').run(now);
    database
      .prepare('INSERT OR IGNORE INTO receipt_template_settings (id, settings_json, updated_at) VALUES (1, ?, ?)')
      .run(JSON.stringify(STANDARD_DESIGN), now);
  },
};
