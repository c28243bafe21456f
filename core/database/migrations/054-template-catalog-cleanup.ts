/*
 * Reduces the receipt templates to a fixed catalogue of five and removes one standard barcode
 * label. The designs in use are read first and carried into the new templates, with flags that
 * decide which payment details appear. Templates outside the catalogue are then deleted, and the
 * catalogue is seeded and indexed.
 */
import type { Migration } from './migration.ts';
import {
  CUSTOMER_AND_GOODS_COPIES,
  designsInUse,
  seedBillTemplates,
  singleCopy,
  TEMPLATE_ROLE_INDEX,
  type BillTemplateSeed,
} from './steps/bill-templates.ts';
import { storedObject, type JsonObject } from './steps/stored-json.ts';

/**
 * Both flag sets name the same four keys, so whichever is applied overrides every payment flag in
 * the stored design.
 */
const WITH_PAYMENT = { paymentMethod: true, cashReceived: true, balance: true, upiReference: true };
const WITHOUT_PAYMENT = { paymentMethod: false, cashReceived: false, balance: false, upiReference: false };

export const migration054TemplateCatalogCleanup: Migration = {
  version: 54,
  name: 'template-catalog-cleanup',
  up(database) {
    // Must come before the deletion, which may remove the very templates whose designs are carried
    // over.
    const designs = designsInUse(database);
    const templates = suppliedTemplates(designs.bill, designs.exchange);

    // The literal is compared with both columns, so a match on either the id or the code deletes
    // the row.
    database.exec(`DELETE FROM barcode_templates WHERE 'LABEL_35X22_STANDARD' IN (id, template_code)`);
    // json_each turns one bound JSON array into rows, so the list of ids needs no placeholder per
    // entry. BILL_80MM_PAID from version 46 is not in the list and goes, while BILL_80MM_UNPAID
    // keeps its row for the seeding.
    database
      .prepare('DELETE FROM receipt_templates WHERE id NOT IN (SELECT value FROM json_each(?))')
      .run(JSON.stringify(templates.map((template) => template.id)));
    seedBillTemplates(database, templates, ['is_default', 'settings_json', 'updated_at', 'copy_config_json']);
    database.exec(`
      DROP INDEX IF EXISTS ux_receipt_template_default_purpose;
      ${TEMPLATE_ROLE_INDEX}
    `);
  },
};

/**
 * Later keys win: the payment flags replace those of the design, and the barcode and footer are
 * switched on whatever it says.
 */
function showing(design: string, paymentFlags: JsonObject): string {
  return JSON.stringify({ ...storedObject(design), ...paymentFlags, barcode: true, footerText: true });
}

/**
 * The delivery template starts from the set without payment details and turns paymentMethod back
 * on, so it names the method but no amounts.
 */
function suppliedTemplates(billDesign: string, exchangeDesign: string): BillTemplateSeed[] {
  return [
    {
      id: 'BILL_80MM_STANDARD',
      name: 'Standard Template',
      purpose: 'SALES_BILL',
      role: 'STANDARD_COMBINED',
      design: showing(billDesign, WITH_PAYMENT),
      copyConfig: singleCopy('CUSTOMER COPY'),
    },
    {
      id: 'BILL_80MM_UNPAID',
      name: 'Bill Template',
      purpose: 'SALES_BILL',
      role: 'BILL_UNPAID',
      design: showing(billDesign, WITHOUT_PAYMENT),
      copyConfig: CUSTOMER_AND_GOODS_COPIES,
    },
    {
      id: 'BILL_80MM_PAYMENT',
      name: 'Payment Template',
      purpose: 'SALES_BILL',
      role: 'PAYMENT_RECEIPT',
      design: showing(billDesign, WITH_PAYMENT),
      copyConfig: singleCopy('PAYMENT COPY'),
    },
    {
      id: 'BILL_80MM_DELIVERY',
      name: 'Delivery Template',
      purpose: 'SALES_BILL',
      role: 'PAID_DELIVERY',
      design: showing(billDesign, { ...WITHOUT_PAYMENT, paymentMethod: true }),
      copyConfig: singleCopy('DELIVERY COPY'),
    },
    {
      id: 'BILL_80MM_EXCHANGE',
      name: 'Exchange Template',
      purpose: 'EXCHANGE',
      role: 'EXCHANGE_RECEIPT',
      design: showing(exchangeDesign, WITHOUT_PAYMENT),
      copyConfig: singleCopy('EXCHANGE COPY'),
    },
  ];
}
