import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration032TemplateTimestampsPrintAudit: Migration = {
  version: 32,
  name: 'template-timestamps-print-audit',
  up(database) {
    addMissingColumns(database, 'barcode_templates', { created_at: 'INTEGER', updated_at: 'INTEGER' });
    database
      .prepare(
        `UPDATE barcode_templates
         SET created_at = COALESCE(created_at, @now), updated_at = COALESCE(updated_at, created_at, @now)`,
      )
      .run({ now: Date.now() });

    addMissingColumns(database, 'print_history', {
      barcode: 'TEXT',
      product_item_id: 'TEXT',
      is_reprint: 'INTEGER NOT NULL DEFAULT 0',
    });
    database.exec(`
      UPDATE print_history AS history
      SET barcode = COALESCE(history.barcode, printed.barcode),
          product_item_id = COALESCE(history.product_item_id, printed.product_item_id)
      FROM barcodes printed
      WHERE printed.id = history.barcode_id;

      UPDATE print_history SET is_reprint = 1 WHERE source = 'REPRINT';
    `);
  },
};
