/*
 * Saves printing configurations through the receipt service and reads them back, to show what is
 * kept, what is refused and what stays untouched after a refusal. A configuration joins values
 * shared by the shop, the settings of one printer and the design of the standard bill. Saving has
 * to treat them as one: if one part cannot be stored, the others must not change either. The last
 * test removes the stored designs step by step to show where reading falls back and where it gives
 * up.
 */
import { expect, it } from 'vitest';
import type { PrintingConfiguration } from '#common/receipts/printing-configuration';
import { execute } from '#core/database/connection';
import { aLabelPrinter, aReceiptPrinter } from '#tests/support/printers';
import { configureReceipts } from '#tests/support/receipts';
import { useShop } from '#tests/support/shop';
import { PosReceiptPrinterService } from './pos-receipt-printer-service.ts';

const shop = useShop();
const receipts = () => new PosReceiptPrinterService();

it('keeps every setting and every member of the design across a restart', async () => {
  // Several values sit exactly on a limit, such as 24 characters, 10 lines, 80 and 120 px, 1000
  // letters and 5 copies. Together with the refusals below they fix the limits as inclusive.
  const settings = {
    paperWidthMm: 58,
    charactersPerLine: 24,
    encoding: 'utf-8',
    currencySymbolMode: 'RUPEE',
    autoCut: false,
    cutMode: 'FULL',
    bottomFeedBeforeCutLines: 10,
    topFeedPx: 80,
    bottomFeedBeforeCutPx: 120,
    printLogo: true,
    printFooter: false,
    footerText: 'x'.repeat(1000),
    copies: 5,
    openCashDrawer: true,
  } as const;
  // The extra member, with its nested list and null, must come back unchanged, so saving may not
  // reduce a design to the members it knows.
  const design = { itemFontSize: 14, fromAnotherVersion: { list: [1, null] } };
  const saved = configureReceipts(settings, design);
  expect(saved).toMatchObject({ receiptSettings: settings, receiptTemplate: design });
  // Reading after a restart shows that the values come from storage and not from memory.
  await shop.restart();
  expect(receipts().getConfiguration()).toEqual(saved);
});

it('keeps settings for each printer, and prints with those of the default one', () => {
  const stored = configureReceipts({ copies: 2 });
  const { id } = aReceiptPrinter({ printerName: 'Spare' });
  const spare = receipts().getConfiguration(id).receiptSettings;
  // A new printer starts with one copy and does not take over the two of the default printer.
  expect(spare).toMatchObject({ printerId: id, copies: 1 });

  const saved = receipts().saveConfiguration({
    ...stored,
    billingWorkflow: 'SEPARATE_COUNTERS',
    receiptSettings: { ...spare, copies: 3 },
  });
  // The answer shows the printer that was just saved, here the spare one with 3 copies, although
  // it is not the default.
  expect(saved.receiptSettings.copies).toBe(3);
  // Without an id the default printer is read, still with 2 copies. The workflow has changed for
  // it as well, because that value belongs to the shop and not to a printer.
  expect(receipts().getConfiguration()).toEqual({ ...stored, billingWorkflow: 'SEPARATE_COUNTERS' });
});

it('refuses a configuration that breaks a rule, and stores none of it', () => {
  const stored = configureReceipts();
  const labelPrinterId = aLabelPrinter().id;
  const before = receipts().getConfiguration();
  // Each helper lays one change over a configuration that is otherwise valid, so a refusal can be
  // traced to that change.
  const settings = (changes: object) => ({ receiptSettings: { ...stored.receiptSettings, ...changes } });
  const design = (changes: object) => ({ receiptTemplate: { ...stored.receiptTemplate, ...changes } });
  // The reasons are matched as parts of the message, so some are cut short. Many values lie just
  // past a limit, such as 81 px or 6 copies. Others have a wrong form: 48.5 lies within 24 to 64
  // but is not whole, and the width '50' is text and not a number.
  const refusals: [object, string][] = [
    [{ receiptTemplate: null }, 'Invalid printing configuration.'],
    [{ defaultLabelPrinterId: stored.defaultReceiptPrinterId }, 'Select an active label-compatible printer.'],
    [{ defaultReceiptPrinterId: labelPrinterId }, 'Select an active receipt-compatible printer.'],
    [settings({ currencySymbolMode: 'USD' }), 'Select a valid receipt currency symbol mode.'],
    [settings({ currencySymbolMode: 'RUPEE', encoding: 'ASCII' }), 'Rupee mode requires a printer profile with UTF-8'],
    [design({ billRowWidths: { billNumber: '50', date: 30, time: 20 } }), 'Bill row widths must be between 0% and'],
    [design({ itemColumnWidths: { name: 101 } }), 'Item columns widths must be between 0% and 100%.'],
    [design({ exchangeValidRowWidths: { label: -1 } }), 'Exchange valid row widths must be between 0% and 100%.'],
    [design({ moneyRowWidths: { tax: { value: 101 } } }), 'tax row widths must be between 0% and 100%.'],
    [design({ rowStyles: { bill: { lineSpacing: 1, spaceBefore: 0 } } }), 'bill row spacing is invalid.'],
    [settings({ printerId: null }), 'Receipt printer is required.'],
    [settings({ printerId: labelPrinterId }), 'The selected receipt printer is no longer available.'],
    [settings({ charactersPerLine: 48.5 }), 'Characters per line must be between 24 and 64.'],
    [settings({ copies: 6 }), 'Receipt copies must be between 1 and 5.'],
    [settings({ bottomFeedBeforeCutLines: 11 }), 'Bottom feed before cut must be between 0 and 10 lines.'],
    [settings({ topFeedPx: 81 }), 'Top feed must be between 0 and 80 px.'],
    [settings({ bottomFeedBeforeCutPx: 121 }), 'Bottom feed before cut must be between 0 and 120 px.'],
    [settings({ footerText: 'x'.repeat(1001) }), 'Footer text must not exceed 1000 characters.'],
    [design({ policyText: 'javascript:' }), 'Template contains unsafe executable content.'],
  ];
  for (const [changes, reason] of refusals) {
    // The changed workflow is valid and rides along with every refusal. If a save wrote it before
    // finding the broken rule, the comparison after the loop would show it.
    const configuration: PrintingConfiguration = { ...stored, billingWorkflow: 'SEPARATE_COUNTERS', ...changes };
    expect(() => receipts().saveConfiguration(configuration)).toThrow(reason);
  }
  expect(receipts().getConfiguration()).toEqual(before);
});

// Saving sends the bill design along with the printer settings. An unchanged design must therefore
// pass although its template is read-only, or the shop could not set up a printer at all.
it('saves the printer of a shop whose standard bill is read-only, but not a change of that bill', async () => {
  const supplied = await shop.bridge.templates.setDefault({ type: 'BILL', id: 'ORMIDA_STANDARD_BILL_DEFAULT' });
  expect(configureReceipts({ copies: 2 }).receiptSettings.copies).toBe(2);
  expect(() => configureReceipts({ copies: 3 }, { tax: false })).toThrow('Ormida SYSTEM templates are read-only.');
  // The refused save also asked for 3 copies. Finding 2 shows that the printer settings are not
  // stored when the design is refused.
  expect(receipts().getConfiguration()).toMatchObject({
    receiptSettings: { copies: 2 },
    receiptTemplate: { tax: true },
  });
  expect(await shop.bridge.templates.getDefault('BILL')).toEqual(supplied);
});

// With the templates deleted the design is read from receipt_template_settings, so receipts can
// still be laid out. Saving needs the template row and fails without it. Once the older table is
// empty too, reading raises an error and does not invent a design.
it('reads the older design when the standard bill is gone, and cannot save over it', () => {
  execute(`DELETE FROM receipt_templates`);
  expect(receipts().getConfiguration().receiptTemplate).toMatchObject({ total: true });
  expect(() => configureReceipts()).toThrow('The active Sales Bill receipt template could not be saved.');
  execute('DELETE FROM receipt_template_settings');
  expect(() => receipts().getConfiguration()).toThrow('The Standard receipt template is missing.');
});
