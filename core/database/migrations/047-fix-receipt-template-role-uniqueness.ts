import type { Migration } from './migration.ts';
import { TEMPLATE_ROLE_INDEX } from './steps/bill-templates.ts';

/** An earlier release of version 46 allowed only one default template per role. */
export const migration047FixReceiptTemplateRoleUniqueness: Migration = {
  version: 47,
  name: 'fix-receipt-template-role-uniqueness',
  up(database) {
    database.exec(`
      DROP INDEX IF EXISTS ux_receipt_template_default_role;
      ${TEMPLATE_ROLE_INDEX}
    `);
  },
};
