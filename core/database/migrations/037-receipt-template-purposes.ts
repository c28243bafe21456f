import { randomUUID } from 'node:crypto';
import type { Migration } from './migration.ts';

export const migration037ReceiptTemplatePurposes: Migration = {
  version: 37,
  name: 'receipt-template-purposes',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS receipt_templates (
        id TEXT PRIMARY KEY NOT NULL,
        name TEXT NOT NULL,
        purpose TEXT NOT NULL CHECK (purpose IN ('SALES_BILL', 'EXCHANGE')),
        is_default INTEGER NOT NULL DEFAULT 0,
        is_active INTEGER NOT NULL DEFAULT 1,
        settings_json TEXT NOT NULL,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL
      );
      CREATE UNIQUE INDEX IF NOT EXISTS ux_receipt_template_default_purpose
        ON receipt_templates (purpose) WHERE is_default = 1 AND is_active = 1;
    `);

    const now = Date.now();
    const seed = database.prepare(`
      INSERT INTO receipt_templates (id, name, purpose, is_default, is_active, settings_json, created_at, updated_at)
      SELECT @id, @name, @purpose, 1, 1,
             COALESCE((SELECT settings_json FROM receipt_template_settings WHERE id = 1), '{}'), @now, @now
      WHERE NOT EXISTS (SELECT 1 FROM receipt_templates WHERE purpose = @purpose)
    `);
    seed.run({ id: randomUUID(), name: 'Standard Sales Bill', purpose: 'SALES_BILL', now });
    seed.run({ id: randomUUID(), name: 'Standard Exchange Receipt', purpose: 'EXCHANGE', now });
  },
};
