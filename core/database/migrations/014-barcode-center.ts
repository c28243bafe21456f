import type { Migration } from './migration.ts';

export const migration014BarcodeCenter: Migration = {
  version: 14,
  name: 'barcode-center',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS barcodes (
        id TEXT PRIMARY KEY,
        barcode TEXT NOT NULL UNIQUE,
        product_item_id TEXT NOT NULL,
        barcode_type TEXT NOT NULL,
        is_primary INTEGER NOT NULL DEFAULT 1,
        status TEXT NOT NULL DEFAULT 'ACTIVE',
        created_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS ix_barcodes_value ON barcodes (barcode);
      CREATE INDEX IF NOT EXISTS ix_barcodes_item ON barcodes (product_item_id);

      CREATE TABLE IF NOT EXISTS barcode_templates (
        id TEXT PRIMARY KEY,
        template_code TEXT NOT NULL UNIQUE,
        template_name TEXT NOT NULL,
        label_width REAL NOT NULL,
        label_height REAL NOT NULL,
        paper_type TEXT NOT NULL,
        dpi INTEGER NOT NULL,
        layout_json TEXT NOT NULL,
        is_default INTEGER NOT NULL DEFAULT 0
      );
      INSERT OR IGNORE INTO barcode_templates (
        id, template_code, template_name, label_width, label_height, paper_type, dpi, layout_json, is_default
      ) VALUES
        ('template-apparel', 'APPAREL_35X22', 'Apparel 35 x 22 mm', 35, 22, 'THERMAL', 203, '{}', 1),
        ('template-accessories', 'ACCESSORIES_60X12', 'Accessories 60 x 12 mm', 60, 12, 'THERMAL', 203, '{}', 0);

      CREATE TABLE IF NOT EXISTS printer_profiles (
        id TEXT PRIMARY KEY,
        printer_name TEXT NOT NULL UNIQUE,
        printer_type TEXT NOT NULL,
        connection_type TEXT NOT NULL,
        paper_width REAL NOT NULL,
        paper_height REAL NOT NULL,
        dpi INTEGER NOT NULL,
        is_default INTEGER NOT NULL DEFAULT 0,
        is_active INTEGER NOT NULL DEFAULT 1
      );

      CREATE TABLE IF NOT EXISTS barcode_print_jobs (
        id TEXT PRIMARY KEY,
        job_code TEXT NOT NULL UNIQUE,
        barcode_id TEXT NOT NULL,
        product_item_id TEXT NOT NULL,
        template_id TEXT NOT NULL,
        printer_id TEXT NOT NULL,
        requested_copies INTEGER NOT NULL,
        printed_copies INTEGER NOT NULL DEFAULT 0,
        remaining_copies INTEGER NOT NULL,
        status TEXT NOT NULL,
        requested_by TEXT,
        requested_at INTEGER NOT NULL,
        printed_at INTEGER,
        last_attempt_at INTEGER,
        failure_message TEXT
      );
      CREATE INDEX IF NOT EXISTS ix_print_jobs_status ON barcode_print_jobs (status);
      CREATE INDEX IF NOT EXISTS ix_print_jobs_printer ON barcode_print_jobs (printer_id);

      CREATE TABLE IF NOT EXISTS print_history (
        id TEXT PRIMARY KEY,
        print_job_id TEXT NOT NULL,
        barcode_id TEXT NOT NULL,
        template_id TEXT NOT NULL,
        printer_id TEXT NOT NULL,
        copies INTEGER NOT NULL,
        printed_by TEXT,
        printed_at INTEGER NOT NULL,
        source TEXT,
        reason TEXT
      );
      CREATE INDEX IF NOT EXISTS ix_print_history_printed ON print_history (printed_at);
    `);
  },
};
