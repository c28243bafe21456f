import type { BillDesign } from './bill-design.ts';

export const BILLING_WORKFLOWS = ['SINGLE_COUNTER', 'SEPARATE_COUNTERS'] as const;
export type BillingWorkflow = (typeof BILLING_WORKFLOWS)[number];

/** "RUPEE" prints the rupee sign; the other two print "Rs.". */
export type CurrencySymbolMode = 'AUTO' | 'RUPEE' | 'RS';

export type CutMode = 'PARTIAL' | 'FULL' | 'NONE';

export const MAX_COPIES = 5;

/** How one receipt printer prints. */
export interface ReceiptSettings {
  printerId: string | null;
  paperWidthMm: 58 | 80;
  charactersPerLine: number;
  /** "UTF-8" in any case; every other value means one byte per character. */
  encoding: string;
  currencySymbolMode: CurrencySymbolMode;
  autoCut: boolean;
  cutMode: CutMode;
  bottomFeedBeforeCutLines: number;
  topFeedPx: number;
  bottomFeedBeforeCutPx: number;
  printLogo: boolean;
  printShopHeader: boolean;
  printTaxSummary: boolean;
  printPaymentDetails: boolean;
  printFooter: boolean;
  footerText: string;
  copies: number;
  openCashDrawer: boolean;
  isEnabled: boolean;
  autoPrintAfterPayment: boolean;
}

/** This computer's default printers, the settings of one receipt printer and the standard bill design. */
export interface PrintingConfiguration {
  defaultLabelPrinterId: string | null;
  defaultReceiptPrinterId: string | null;
  billingWorkflow: BillingWorkflow;
  receiptSettings: ReceiptSettings;
  receiptTemplate: BillDesign;
}

export function isUtf8(encoding: string): boolean {
  return /^utf-8$/i.test(encoding);
}
