/*
 * Checks a printing configuration and raises an error for the first rule it breaks, without
 * correcting any value. The shape check can be used alone, and the full validation runs it first
 * because the later rules read the settings directly. After that come the default printers, the
 * currency, the design, the settings of the chosen receipt printer and the workflow. Printers and
 * the stored design are looked up, so the outcome depends on more than the configuration passed
 * in.
 */
import { isDeepStrictEqual } from 'node:util';
import { isOneOf, isRecord } from '#common/plain-values';
import type { BillDesign } from '#common/receipts/bill-design';
import {
  BILLING_WORKFLOWS,
  isUtf8,
  MAX_COPIES,
  type PrintingConfiguration,
  type ReceiptSettings,
} from '#common/receipts/printing-configuration';
import { usablePrinterName } from './printer-profiles.ts';
import { findRoleDesign } from './stored-designs.ts';

const MAX_FOOTER_LENGTH = 1000;

/**
 * Setting, lowest value, highest value and message; both bounds are allowed. The messages spell
 * out their limits, so the one for copies must change together with MAX_COPIES.
 */
const WHOLE_NUMBER_SETTINGS = [
  ['charactersPerLine', 24, 64, 'Characters per line must be between 24 and 64.'],
  ['copies', 1, MAX_COPIES, 'Receipt copies must be between 1 and 5.'],
  ['bottomFeedBeforeCutLines', 0, 10, 'Bottom feed before cut must be between 0 and 10 lines.'],
  ['topFeedPx', 0, 80, 'Top feed must be between 0 and 80 px.'],
  ['bottomFeedBeforeCutPx', 0, 120, 'Bottom feed before cut must be between 0 and 120 px.'],
] as const;

/** What even an unsaved configuration needs before a receipt can be drawn from it. */
export function checkConfigurationShape(configuration: PrintingConfiguration): void {
  // The optional chaining lets a null configuration end in the message below and not in a
  // TypeError.
  const parts: unknown[] = [configuration?.receiptSettings, configuration?.receiptTemplate];
  if (!parts.every(isRecord)) throw new Error('Invalid printing configuration.');
}

/** Raises the first rule that the configuration breaks. */
export function validateConfiguration(configuration: PrintingConfiguration): void {
  checkConfigurationShape(configuration);
  const { defaultLabelPrinterId, defaultReceiptPrinterId, receiptSettings } = configuration;
  // A default printer is optional: an empty or absent id passes unchecked.
  if (defaultLabelPrinterId && !usablePrinterName(defaultLabelPrinterId, 'LABEL')) {
    throw new Error('Select an active label-compatible printer.');
  }
  if (defaultReceiptPrinterId && !usablePrinterName(defaultReceiptPrinterId, 'RECEIPT')) {
    throw new Error('Select an active receipt-compatible printer.');
  }
  validateCurrency(receiptSettings);
  // The designer and imports store looser designs. Sent back untouched, one must not keep the printers from being saved.
  if (!isDeepStrictEqual(configuration.receiptTemplate, findRoleDesign('STANDARD_COMBINED'))) {
    // Reached when some value differs from the stored design. The comparison is by content, so an
    // equal copy counts as untouched.
    validateDesign(configuration.receiptTemplate);
  }
  // Copies, feeds and footer are checked only when the settings name a printer. A default receipt
  // printer without one in the settings is refused.
  if (receiptSettings.printerId) {
    validatePrinterSettings(receiptSettings.printerId, receiptSettings);
  } else if (defaultReceiptPrinterId) {
    throw new Error('Receipt printer is required.');
  }
  // Null and undefined both pass, so the workflow may be left out.
  if (configuration.billingWorkflow != null && !isOneOf(BILLING_WORKFLOWS, configuration.billingWorkflow)) {
    throw new Error('Select a valid billing workflow.');
  }
}

function validateCurrency({ currencySymbolMode, encoding }: ReceiptSettings): void {
  if (!isOneOf(['AUTO', 'RUPEE', 'RS'], currencySymbolMode)) {
    throw new Error('Select a valid receipt currency symbol mode.');
  }
  // The rupee sign lies outside Latin-1, and the native text encoder replaces such characters with
  // a question mark unless the encoding is UTF-8.
  if (currencySymbolMode === 'RUPEE' && !isUtf8(encoding)) {
    throw new Error('Rupee mode requires a printer profile with UTF-8 encoding support.');
  }
}

function validateDesign(design: BillDesign): void {
  // A design without these widths passes, since an empty list breaks no rule.
  validateWidths('Bill row', Object.values(design.billRowWidths ?? {}));
  validateWidths('Item columns', Object.values(design.itemColumnWidths ?? {}));
  validateWidths('Exchange valid row', Object.values(design.exchangeValidRowWidths ?? {}));
  for (const [row, widths] of Object.entries(design.moneyRowWidths ?? {})) {
    // A missing label or value counts as 0, which is in range.
    validateWidths(`${row} row`, [widths?.label ?? 0, widths?.value ?? 0]);
  }
  for (const [row, style] of Object.entries(design.rowStyles ?? {})) {
    // A missing style fails the first test, and the short circuit then keeps the other two from
    // reading a property of undefined.
    const isValid =
      isBetween(style?.lineSpacing, 1, 3) && isBetween(style.spaceBefore, 0, 40) && isBetween(style.spaceAfter, 0, 40);
    if (!isValid) throw new Error(`${row} row spacing is invalid.`);
  }
}

function validateWidths(label: string, widths: unknown[]): void {
  if (!widths.every((width) => isBetween(width, 0, 100))) {
    throw new Error(`${label} widths must be between 0% and 100%.`);
  }
}

function validatePrinterSettings(printerId: string, settings: ReceiptSettings): void {
  if (!usablePrinterName(printerId, 'RECEIPT')) throw new Error('The selected receipt printer is no longer available.');
  // A fraction such as 24.5 is refused even though it lies between the bounds.
  for (const [name, lowest, highest, message] of WHOLE_NUMBER_SETTINGS) {
    if (!Number.isInteger(settings[name]) || !isBetween(settings[name], lowest, highest)) throw new Error(message);
  }
  if ((settings.footerText ?? '').length > MAX_FOOTER_LENGTH) {
    throw new Error('Footer text must not exceed 1000 characters.');
  }
}

function isBetween(value: unknown, lowest: number, highest: number): boolean {
  // Both bounds count as inside. NaN fails the comparisons, and a numeric string such as '50'
  // fails the type test.
  return typeof value === 'number' && value >= lowest && value <= highest;
}
