/*
 * Gives receipt templates a role and a copy configuration, then seeds one supplied template for
 * each of four roles, using the designs read from the database beforehand. It also adds delivery
 * and print tracking to invoices, and a settings row that holds the billing workflow.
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
import { addMissingColumns } from './steps/columns.ts';

export const migration046BillTemplateRoles: Migration = {
  version: 46,
  name: 'bill-template-roles',
  up(database) {
    // SQLite adds a NOT NULL column to a filled table only with a non-null default, which existing
    // rows then take.
    addMissingColumns(database, 'receipt_templates', {
      template_role: `TEXT NOT NULL DEFAULT 'BILL_PAID'`,
      copy_config_json: `TEXT NOT NULL DEFAULT '${singleCopy('CUSTOMER COPY')}'`,
    });
    // Read while the old defaults are still marked, because the update below clears is_default on
    // every row.
    const designs = designsInUse(database);
    // The role follows from the purpose: EXCHANGE becomes EXCHANGE_RECEIPT and everything else
    // becomes BILL_PAID.
    database.exec(`
      DROP INDEX IF EXISTS ux_receipt_template_default_purpose;

      UPDATE receipt_templates
      SET template_role = CASE purpose WHEN 'EXCHANGE' THEN 'EXCHANGE_RECEIPT' ELSE 'BILL_PAID' END, is_default = 0;
    `);
    seedBillTemplates(database, suppliedTemplates(designs.bill, designs.exchange), ['is_default', 'copy_config_json']);
    database.exec(TEMPLATE_ROLE_INDEX);

    addMissingColumns(database, 'sales_invoices', {
      delivery_status: `TEXT NOT NULL DEFAULT 'NOT_REQUIRED'`,
      paid_bill_printed_at: 'INTEGER',
      delivery_slip_printed_at: 'INTEGER',
    });
    // The CHECK on id limits the table to one row, and OR IGNORE keeps a workflow that is already
    // stored.
    database.exec(`
      CREATE TABLE IF NOT EXISTS pos_workflow_settings (
        id INTEGER PRIMARY KEY CHECK (id = 1),
        billing_workflow TEXT NOT NULL CHECK (billing_workflow IN ('SINGLE_COUNTER', 'SEPARATE_COUNTERS')),
        updated_at INTEGER NOT NULL
      );
      INSERT OR IGNORE INTO pos_workflow_settings (id, billing_workflow, updated_at) VALUES (1, 'SINGLE_COUNTER', 0);
    `);
  },
};

/**
 * The three sales templates share one design and differ in role and copies; the exchange receipt
 * has its own design.
 */
function suppliedTemplates(billDesign: string, exchangeDesign: string): BillTemplateSeed[] {
  const bill = { purpose: 'SALES_BILL', design: billDesign } as const;
  return [
    {
      ...bill,
      id: 'BILL_80MM_PAID',
      name: '80mm Paid Bill',
      role: 'BILL_PAID',
      copyConfig: singleCopy('CUSTOMER COPY'),
    },
    {
      ...bill,
      id: 'BILL_80MM_UNPAID',
      name: '80mm Sales Slip',
      role: 'BILL_UNPAID',
      copyConfig: CUSTOMER_AND_GOODS_COPIES,
    },
    {
      ...bill,
      id: 'BILL_80MM_DELIVERY',
      name: '80mm Paid Delivery Slip',
      role: 'PAID_DELIVERY',
      copyConfig: singleCopy('DELIVERY COPY'),
    },
    {
      id: 'BILL_80MM_EXCHANGE',
      name: '80mm Exchange Receipt',
      purpose: 'EXCHANGE',
      role: 'EXCHANGE_RECEIPT',
      design: exchangeDesign,
      copyConfig: singleCopy('CUSTOMER COPY'),
    },
  ];
}
