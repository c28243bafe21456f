/*
 * Retires five older 80 mm bill templates and leaves the standard one to serve in their place. The
 * deletion comes first, then a check that the standard template exists, and last its promotion to
 * active default.
 */
import type { Migration } from './migration.ts';

export const migration060SingleStandardReceiptTemplate: Migration = {
  version: 60,
  name: 'single-standard-receipt-template',
  up(database) {
    database.exec(`
      DELETE FROM receipt_templates
      WHERE id IN (
        'BILL_80MM_PAID', 'BILL_80MM_UNPAID', 'BILL_80MM_PAYMENT', 'BILL_80MM_DELIVERY', 'BILL_80MM_EXCHANGE'
      );
    `);
    // Stops before the promotion, because an UPDATE on a missing row would change nothing and
    // raise no error.
    if (database.prepare(`SELECT 1 FROM receipt_templates WHERE id = 'BILL_80MM_STANDARD'`).get() === undefined) {
      throw new Error('Standard receipt template is missing.');
    }
    // Nothing changes if some active default already holds the combined role, so a shop's own
    // choice of default survives.
    database.exec(`
      UPDATE receipt_templates
      SET is_default = 1, template_role = 'STANDARD_COMBINED', purpose = 'SALES_BILL', is_active = 1
      WHERE id = 'BILL_80MM_STANDARD' AND NOT EXISTS (
        SELECT 1 FROM receipt_templates WHERE template_role = 'STANDARD_COMBINED' AND is_default = 1 AND is_active = 1
      );
    `);
  },
};
