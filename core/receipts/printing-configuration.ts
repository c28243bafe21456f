/*
 * Gathers the print settings from where they are kept into one configuration, and puts an edited
 * one back. Reading joins the default printers, the billing workflow, the receipt settings of one
 * printer and the standard design. The variant for editing first drops default printers that are
 * no longer usable. Writing stores the same parts inside one transaction and with one timestamp.
 */
import type { BillingWorkflow, PrintingConfiguration } from '#common/receipts/printing-configuration';
import { queryOne, queryValue, transaction, updateRow } from '#core/database/connection';
import { usablePrinterName } from './printer-profiles.ts';
import { readReceiptSettings, writeReceiptSettings } from './receipt-settings-rows.ts';
import { readStandardDesign, writeStandardDesign } from './stored-designs.ts';

const DEFAULT_WORKFLOW = 'SINGLE_COUNTER';

/** With the receipt settings of the given printer, else of the default one. An empty id selects none. */
export function readConfiguration(printerId?: string): PrintingConfiguration {
  const defaults = queryOne<{ label: string | null; receipt: string | null }>(
    `SELECT default_label_printer_id AS label, default_receipt_printer_id AS receipt
     FROM central_print_settings WHERE id = 1`,
  );
  // Without a stored workflow, the default one applies; writeConfiguration falls back to the same
  // value.
  const workflow = queryValue<BillingWorkflow>('SELECT billing_workflow FROM pos_workflow_settings WHERE id = 1');
  return {
    defaultLabelPrinterId: defaults?.label || null,
    defaultReceiptPrinterId: defaults?.receipt || null,
    billingWorkflow: workflow ?? DEFAULT_WORKFLOW,
    receiptSettings: readReceiptSettings((printerId ?? defaults?.receipt) || null),
    receiptTemplate: readStandardDesign(),
  };
}

/**
 * As the settings are edited: a default printer that was since deactivated or given another use counts as none, or it
 * would make every later save fail.
 */
export function readSavableConfiguration(printerId?: string): PrintingConfiguration {
  const { defaultLabelPrinterId: label, defaultReceiptPrinterId: receipt } = readConfiguration(printerId);
  const defaultLabelPrinterId = label && usablePrinterName(label, 'LABEL') ? label : null;
  const defaultReceiptPrinterId = receipt && usablePrinterName(receipt, 'RECEIPT') ? receipt : null;
  // Read a second time, because the first result may carry the receipt settings of the default
  // printer that was just dropped. The empty text matters: unlike undefined, it keeps
  // readConfiguration from falling back to that printer again.
  const configuration = readConfiguration(printerId ?? defaultReceiptPrinterId ?? '');
  return { ...configuration, defaultLabelPrinterId, defaultReceiptPrinterId };
}

export function writeConfiguration(configuration: PrintingConfiguration): void {
  const { receiptSettings } = configuration;
  const now = Date.now();
  transaction(() => {
    updateRow('central_print_settings', 1, {
      default_label_printer_id: configuration.defaultLabelPrinterId || null,
      default_receipt_printer_id: configuration.defaultReceiptPrinterId || null,
      updated_at: now,
    });
    updateRow('pos_workflow_settings', 1, {
      billing_workflow: configuration.billingWorkflow ?? DEFAULT_WORKFLOW,
      updated_at: now,
    });
    // Receipt settings are stored by printer. With none selected they have no row to go to, and
    // only the other parts are saved.
    if (receiptSettings.printerId) writeReceiptSettings(receiptSettings.printerId, receiptSettings, now);
    writeStandardDesign(configuration.receiptTemplate, now);
  });
}
