/*
 * Keeps the supplier's line number and wording, and a confidence value, beside each purchase line.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration077AiPurchaseLineAudit: Migration = {
  version: 77,
  name: 'ai-purchase-line-audit',
  up(database) {
    addMissingColumns(database, 'purchase_items', {
      supplier_line_number: 'INTEGER',
      supplier_description: 'TEXT',
      ai_confidence: 'REAL',
    });
    // The order of the index columns serves reading one purchase's lines by supplier number, then
    // display order.
    database.exec(`
      CREATE INDEX IF NOT EXISTS ix_purchase_items_supplier_line
        ON purchase_items (purchase_id, supplier_line_number, display_order);
    `);
  },
};
