/*
 * Runs the store against the shop's services and checks what was really saved, often by asking the
 * label service instead of the store. Several cases change data behind the store's back or open
 * two stores on the same shop, which stands for two windows. The helpers go through the same steps
 * as the drawers: open, take the draft, change it, save. Many expectations concern what a save
 * must leave alone.
 */
import { openWindow } from '#tests/support/screens';
import { describe, expect, it } from 'vitest';
import type { PrinterInput, PrinterRow } from '#common/labels/printer-records';
import type { ReceiptSettings } from '#common/receipts/printing-configuration';
import { aLabelPrinter, aReceiptPrinter, labelService } from '#tests/support/printers';
import { configureReceipts } from '#tests/support/receipts';
import { useShop } from '#tests/support/shop';
import { APPAREL } from '../context/label-rows';
import { PrinterSettingsStore } from './printer-settings-store';

const ACCESSORIES = 'ACCESSORIES_60X12';
const shop = useShop();

/**
 * Two calls give two stores over the same shop.bridge, each with the lists it read at its own
 * load.
 */
async function openPrinters(): Promise<PrinterSettingsStore> {
  const store = openWindow(shop.bridge, [PrinterSettingsStore]).get(PrinterSettingsStore);
  await store.load();
  return store;
}

async function savePrinterForm(store: PrinterSettingsStore, row: PrinterRow, changes: Partial<PrinterInput>) {
  // The store's own row is preferred, since the row a test holds may be older than the last save.
  // A printer used for receipts alone is not in this list, so the given row serves.
  store.edit(store.labelPrinters().find(({ id }) => id === row.id) ?? row);
  const draft = store.printerDraft();
  // Without a draft nothing is saved, and the expectations that follow show it.
  await (draft && store.save({ ...draft, values: { ...draft.values, ...changes } }));
}

async function saveReceiptDrawer(store: PrinterSettingsStore, row: PrinterRow, changes: Partial<ReceiptSettings>) {
  // The settings are read on opening, and that reading is what the later save compares the edits
  // with.
  await store.openReceiptSettings(row);
  const draft = store.receiptDraft();
  await (draft && store.saveReceiptDrawer({ ...draft, ...changes }));
}

describe('printer settings', () => {
  it('leaves each label stock with its printer, and the column offsets as they are, through unrelated saves', async () => {
    const columnOffsets = [0, 0.4, -0.2].map((xMm) => ({ xMm, yMm: 0 }));
    const first = aLabelPrinter({ printerName: 'Labels A', columnOffsets });
    const second = aLabelPrinter({ printerName: 'Labels B', isDefault: false });
    const counter = aReceiptPrinter();
    const store = await openPrinters();
    await store.chooseLabelDefault(first);
    // Choosing the first printer gave it each stock in LABEL_PROFILES, so one stock is moved to
    // the second printer afterwards and directly in the service.
    labelService().setDefaultPrinter(second.id, ACCESSORIES);

    // None of these three saves is about label defaults, yet each passes through code that could
    // write them again.
    await savePrinterForm(store, first, { darkness: 20 });
    await saveReceiptDrawer(store, counter, { copies: 2 });
    await store.chooseReceiptDefault(counter);

    expect(store.feedback.error()).toBe('');
    expect(labelService().getDefaultPrinter(ACCESSORIES)?.id).toBe(second.id);
    expect(labelService().getDefaultPrinter(APPAREL)).toMatchObject({
      id: first.id,
      darkness: 20,
      column_offsets_json: JSON.stringify(columnOffsets),
    });
  });

  it('shows no message about one printer over the settings of another', async () => {
    const store = await openPrinters();
    const [saved, other] = [aReceiptPrinter({ printerName: 'Saved' }), aReceiptPrinter({ printerName: 'Other' })];
    // Adding and editing clear the message themselves. Opening the receipt settings leaves that to
    // the feedback's attempt.
    for (const open of [() => store.openReceiptSettings(other), () => store.edit(other), () => store.add()]) {
      await store.chooseReceiptDefault(saved);
      // The message is set before the lists are read again, so it also has to survive that reload.
      expect(store.feedback.success()).toBe('Default printers saved independently.');
      await open();
      expect(store.feedback.success()).toBe('');
    }
  });

  it('keeps the paper of a receipt printer that becomes the default, and drops refused edits', async () => {
    const wide = aReceiptPrinter({ printerName: 'Counter 80' });
    const narrow = aReceiptPrinter({ printerName: 'Counter 58' });
    const store = await openPrinters();
    await store.chooseReceiptDefault(wide);
    await saveReceiptDrawer(store, narrow, { paperWidthMm: 58, charactersPerLine: 32 });
    // The refused value differs from the saved 32, so it would show below if it had been kept
    // anywhere.
    await saveReceiptDrawer(store, narrow, { charactersPerLine: 99 });
    expect(store.feedback.error()).toBe('Characters per line must be between 24 and 64.');
    // The draft is closed only after the write succeeds, so the user can correct the number.
    expect(store.receiptDraft()).not.toBeNull();

    // The wide printer was the default until now. Its paper would show here if the choice carried
    // over the settings of the old default.
    await store.chooseReceiptDefault(narrow);
    expect(store.configuration()).toMatchObject({
      defaultReceiptPrinterId: narrow.id,
      receiptSettings: { paperWidthMm: 58, charactersPerLine: 32 },
    });
  });

  it('prints on the first printer of each use without being told to', async () => {
    const store = await openPrinters();
    for (const [printerName, printerUsage] of [
      ['Labels A', 'LABEL'],
      ['Counter', 'RECEIPT'],
      ['Labels B', 'LABEL'],
    ] as const) {
      // A successful save closes the draft, so each printer needs a fresh one.
      store.add();
      await store.save({ values: { ...store.printerDraft()!.values, printerName, printerUsage } });
    }

    // Labels B must be missing, because the list of label printers already held Labels A when it
    // was added. The receipt printer in between does not count as a label printer.
    const defaults = [...store.labelPrinters().filter((row) => store.isLabelDefault(row)), ...store.receiptPrinters()];
    expect(defaults.map(({ printer_name: name }) => name)).toEqual(['Labels A', 'Counter']);
    expect(store.configuration()?.defaultReceiptPrinterId).toBe(defaults[1]?.id);
  });

  it('starts a new receipt printer with the settings of the default one', async () => {
    const settings = { paperWidthMm: 58, charactersPerLine: 32, footerText: 'No refunds.' } as const;
    configureReceipts(settings);
    const store = await openPrinters();
    store.add();
    const { values } = store.printerDraft()!;
    await store.save({ values: { ...values, printerName: 'Counter (Copy 1)', printerUsage: 'RECEIPT' } });

    const added = store.receiptPrinters().find(({ printer_name }) => printer_name === 'Counter (Copy 1)')!;
    // Choosing a default reads the settings stored for that printer, so this shows that they were
    // saved under its own id when it was added.
    await store.chooseReceiptDefault(added);
    expect(store.configuration()?.receiptSettings).toMatchObject({ ...settings, printerId: added.id });
  });

  it('keeps the receipt design that another window has saved since the page was opened', async () => {
    const labels = aLabelPrinter();
    // The store takes nothing but the id from the row here, so a label printer's row can stand in
    // for the default receipt printer.
    const counter = { ...labels, id: configureReceipts().defaultReceiptPrinterId ?? '' };
    const store = await openPrinters();
    // Saved after the store has read the configuration, so its copy is out of date when the
    // default is chosen.
    configureReceipts({}, { policyText: 'No refunds.' });
    await store.chooseLabelDefault(labels);
    expect(store.configuration()?.receiptTemplate.policyText).toBe('No refunds.');

    await store.openReceiptSettings(counter);
    // This time the design changes while the drawer is open, between reading and saving.
    configureReceipts({}, { policyText: 'Refunds in a week.' });
    const draft = store.receiptDraft();
    await (draft && store.saveReceiptDrawer({ ...draft, copies: 2 }));
    expect(store.configuration()?.receiptTemplate.policyText).toBe('Refunds in a week.');
  });

  it('changes only what was changed in the drawers, whatever another window has saved meanwhile', async () => {
    const labels = aLabelPrinter({ darkness: 10 });
    const counter = aReceiptPrinter();
    const [first, second] = [await openPrinters(), await openPrinters()];
    await savePrinterForm(first, labels, { darkness: 20 });
    // The second store still lists darkness 10. It sends the speed alone as a change, so the 20
    // from the first window stays.
    await savePrinterForm(second, labels, { printSpeed: 5 });
    expect(labelService().getPrinterById(labels.id)).toMatchObject({ darkness: 20, print_speed: 5 });

    await second.openReceiptSettings(counter);
    // Taken before the first window saves, so this draft still has the old number of copies.
    const draft = second.receiptDraft();
    await saveReceiptDrawer(first, counter, { copies: 2 });
    await (draft && second.saveReceiptDrawer({ ...draft, autoCut: !draft.autoCut }));
    // Opening again reads the stored settings, as the first store has not seen what the second one
    // saved.
    await first.openReceiptSettings(counter);
    expect(first.receiptDraft()).toMatchObject({ copies: 2, autoCut: !draft?.autoCut });
  });

  it('lets the default label printer become the receipt printer', async () => {
    const printer = aLabelPrinter();
    const store = await openPrinters();
    await store.chooseLabelDefault(printer);
    // The printer is still the label default when it stops printing labels, and the configuration
    // must then name no label printer.
    await savePrinterForm(store, printer, { printerUsage: 'RECEIPT' });
    await store.chooseReceiptDefault(printer);

    expect(store.configuration()).toMatchObject({ defaultLabelPrinterId: null, defaultReceiptPrinterId: printer.id });
    await store.remove(printer);
    // The same printer is now the receipt default, which is enough for the store to refuse before
    // it asks anything.
    expect(store.feedback.error()).toBe('Set another printer as default before removing this printer.');
  });

  it.each([{ printerUsage: 'LABEL' }, { isActive: false }] as const)(
    'is not held up by a default receipt printer that became %j',
    async (changes) => {
      const printer = aLabelPrinter({ printerUsage: 'BOTH', isDefault: false });
      const labels = aLabelPrinter({ printerName: 'Labels B' });
      const store = await openPrinters();
      await store.chooseReceiptDefault(printer);
      // After either change the configuration may still name a printer that can no longer print
      // receipts. The next save must not be refused for that.
      await savePrinterForm(store, printer, changes);

      await store.chooseLabelDefault(labels);
      expect([store.feedback.error(), store.configuration()?.defaultLabelPrinterId]).toEqual(['', labels.id]);
      // Asked of the service directly, which goes past the store's own check of the defaults.
      expect(labelService().deletePrinter(printer.id)).toEqual({ id: printer.id });
    },
  );

  it('passes a changed quality on to both calibrated stocks, which keep what was not changed', async () => {
    const printer = aLabelPrinter({
      darkness: 20,
      profileCalibrations: { [APPAREL]: { dpi: 300, darkness: 10, printSpeed: 2 }, [ACCESSORIES]: { darkness: 20 } },
    });
    const store = await openPrinters();
    await savePrinterForm(store, printer, { printSpeed: 5 });
    // Reads the stored row anew at each call. With no calibrations the empty text would make
    // JSON.parse throw.
    const calibrations = () => JSON.parse(labelService().getPrinterById(printer.id)?.profile_calibrations_json ?? '');
    // Only the speed was changed, so darkness stays 10 for one stock and 20 for the other, and the
    // second stock gains a speed that it did not have.
    expect(calibrations()).toEqual({
      [APPAREL]: { dpi: 300, darkness: 10, printSpeed: 5 },
      [ACCESSORIES]: { darkness: 20, printSpeed: 5 },
    });
    // Values that differed between the stocks become equal once they are changed in the form:
    // darkness 10 and 20 both turn into 12.
    await savePrinterForm(store, printer, { dpi: 600, darkness: 12 });
    const changed = { dpi: 600, darkness: 12 };
    expect(calibrations()).toMatchObject({ [APPAREL]: changed, [ACCESSORIES]: changed });
  });

  it('saves receipt settings after the default label printer was deactivated, but does not choose it again', async () => {
    const printer = aLabelPrinter();
    const counter = aReceiptPrinter();
    const store = await openPrinters();
    await store.chooseLabelDefault(printer);
    labelService().deactivatePrinter(printer.id);
    // The printer was deactivated in the service, so the store has to read again to learn of it.
    await store.load();

    await saveReceiptDrawer(store, counter, { copies: 2 });
    expect([store.feedback.error(), store.configuration()?.defaultLabelPrinterId]).toEqual(['', null]);
    // The older row still says that the printer is active. The refusal must come from what is
    // stored.
    await store.chooseLabelDefault(printer);
    expect(store.feedback.error()).toBe('Select an active label-compatible printer.');
  });

  it('chooses a default printer although the standard bill was saved with an emptied spacing', async () => {
    const counter = aReceiptPrinter();
    const { templates } = shop.bridge;
    const { id } = await templates.duplicate({ id: 'ORMIDA_STANDARD_BILL_DEFAULT', name: 'Our Bill' });
    // The null stands for a number box that was emptied. Choosing a printer writes the whole
    // configuration, this design included, so the save has to accept it.
    const design = { rowStyles: { bill: { lineSpacing: 1.2, spaceBefore: null, spaceAfter: 0 } } };
    await templates.updateBillDesign({ id, design });
    await templates.setDefault({ type: 'BILL', id });

    const store = await openPrinters();
    await store.chooseReceiptDefault(counter);
    expect(store.feedback.error()).toBe('');
    expect(store.configuration()).toMatchObject({ defaultReceiptPrinterId: counter.id, receiptTemplate: design });
  });
});
