/*
 * Lets a counter work as billing only, cashier only or both, and seeds the three bill templates
 * that the split needs. The templates start from the shop's active standard design, so they keep
 * its look; the payment token alone replaces parts of it. Without a standard design only the
 * settings column is added.
 */
import type { Migration } from './migration.ts';
import { seedBillTemplates, singleCopy, type BillTemplateSeed } from './steps/bill-templates.ts';
import { addMissingColumns } from './steps/columns.ts';
import { objectOrEmpty } from './steps/stored-json.ts';

/**
 * These switches are laid over the standard design, so any setting not named here keeps the shop's
 * value. The token shows the total and a barcode, and leaves out the item table and payment
 * details.
 */
const TOKEN_SETTINGS = {
  address: false,
  phone: false,
  gstNumber: false,
  cashier: false,
  itemTable: false,
  subtotal: false,
  discount: false,
  tax: false,
  roundOff: false,
  paymentMethod: false,
  cashReceived: false,
  balance: false,
  upiReference: false,
  footerText: false,
  total: true,
  barcode: true,
  policyText: 'PAY AT CASH COUNTER',
  policyFontSize: 13,
  policyTopMargin: 4,
  policyBottomMargin: 3,
};

const BOLD = { visible: true, fontWeight: 'BOLD' };
/**
 * Each entry replaces the standard style of the same element as a whole. A property that the shop
 * set on `barcode` but that is not listed here is lost on the token.
 */
const TOKEN_STYLES = {
  shopName: { ...BOLD, fontSize: 16, alignment: 'CENTER', topMargin: 2, bottomMargin: 4 },
  billNumber: { ...BOLD, fontSize: 14, alignment: 'CENTER', topMargin: 3, bottomMargin: 3 },
  grandTotalLabel: { ...BOLD, fontSize: 13, alignment: 'LEFT' },
  grandTotalAmount: { ...BOLD, fontSize: 20, alignment: 'RIGHT', topMargin: 4, bottomMargin: 5 },
  barcode: {
    visible: true,
    barcodeType: 'CODE128',
    barcodeWidth: 94,
    barcodeHeight: 70,
    barcodeShowHumanReadable: true,
    barcodeTextFontSize: 12,
    barcodeTextWeight: 'BOLD',
    barcodeTextGap: 4,
    topMargin: 4,
    bottomMargin: 3,
  },
};

export const migration076SeparateBillingCashier: Migration = {
  version: 76,
  name: 'separate-billing-cashier-workflow',
  up(database) {
    addMissingColumns(database, 'pos_settings', {
      counter_mode: `TEXT NOT NULL DEFAULT 'STANDARD' CHECK (counter_mode IN ('STANDARD', 'BILLING', 'CASHIER'))`,
    });

    // The default template wins, and the latest update decides among the rest.
    const standardDesign = database
      .prepare<[], string>(
        `SELECT settings_json FROM receipt_templates
         WHERE template_role = 'STANDARD_COMBINED' AND is_active = 1
         ORDER BY is_default DESC, updated_at DESC LIMIT 1`,
      )
      .pluck()
      .get();
    if (standardDesign !== undefined) {
      seedBillTemplates(database, counterTemplates(standardDesign), ['updated_at']);
    }
  },
};

function counterTemplates(standardDesign: string): BillTemplateSeed[] {
  // Shared by all three templates; the token's own `design`, written after the spread, overrides
  // this one.
  const slip = { purpose: 'SALES_BILL', design: standardDesign, copyConfig: singleCopy('COPY') } as const;
  return [
    { ...slip, id: 'BILL_80MM_UNPAID', name: 'Pending Item Slip', role: 'BILL_UNPAID' },
    {
      ...slip,
      id: 'BILL_80MM_PAYMENT_TOKEN',
      name: 'Payment Token',
      role: 'PAYMENT_TOKEN',
      design: paymentTokenDesign(standardDesign),
    },
    { ...slip, id: 'BILL_80MM_PAYMENT', name: 'Final Paid Receipt', role: 'PAYMENT_RECEIPT' },
  ];
}

function paymentTokenDesign(standardDesign: string): string {
  const standard = objectOrEmpty(JSON.parse(standardDesign));
  // Styles are merged one level deeper than the settings, since spreading TOKEN_STYLES over the
  // whole design would leave the styles of all other elements behind.
  const elementStyles = { ...objectOrEmpty(standard.elementStyles), ...TOKEN_STYLES };
  return JSON.stringify({ ...standard, ...TOKEN_SETTINGS, elementStyles });
}
