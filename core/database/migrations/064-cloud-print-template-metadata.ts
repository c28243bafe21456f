/*
 * Gives receipt and barcode templates the same set of columns for linking a row to a cloud
 * template, its version and its role.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration064CloudPrintTemplateMetadata: Migration = {
  version: 64,
  name: 'cloud-print-template-metadata',
  up(database) {
    // Both tables must keep the same column names, since the index statements are built from one
    // text. Existing rows become 'SHOP' templates that are not system templates.
    for (const table of ['receipt_templates', 'barcode_templates']) {
      addMissingColumns(database, table, {
        template_source: `TEXT NOT NULL DEFAULT 'SHOP'`,
        cloud_template_id: 'TEXT',
        cloud_version: 'INTEGER',
        cloud_template_role: 'TEXT',
        is_system_template: 'INTEGER NOT NULL DEFAULT 0',
      });
      database.exec(`
        CREATE INDEX IF NOT EXISTS ix_${table}_cloud_identity ON ${table} (cloud_template_id, cloud_version);
        CREATE INDEX IF NOT EXISTS ix_${table}_cloud_role ON ${table} (cloud_template_role, is_active);
      `);
    }
  },
};
