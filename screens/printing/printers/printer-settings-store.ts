/*
 * Keeps the printers, the printing configuration and the two drafts of the settings page, and
 * carries out its changes. Writes pass through one private method, which checks write access,
 * reports failures and reads the lists again afterwards. Before a write the stored values are
 * fetched anew, and only what the user changed since opening a drawer is laid over them, so two
 * windows do not undo each other's work. Label defaults live in two places, the configuration and
 * each label stock, and are written together.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { LABEL_PROFILES } from '#common/labels/label-profiles';
import type { PrinterInput, PrinterRow } from '#common/labels/printer-records';
import { standardCalibration } from '#common/labels/standard-calibrations';
import type { PrintingConfiguration, ReceiptSettings } from '#common/receipts/printing-configuration';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { PrintingSettingsClient } from '#screens/shared/clients/printing-settings-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { OpenedValues } from '#screens/shared/state/opened-values';
import { calibrationsAfter } from '../calibration/calibration-form';
import { APPAREL, printerInputOf } from '../context/label-rows';
import { presentPrinter, updatePrinterKeepingDefaults } from '../context/printer-update';
import { injectWriteAccess } from '../frame/write-access';

/** What the printer form opens on. A new printer has no id. */
export interface PrinterDraft {
  id?: string;
  values: PrinterInput;
}

/**
 * A new printer starts from the standard calibration of the apparel stock, with no column offsets.
 */
const emptyForm: PrinterInput = {
  ...standardCalibration(APPAREL),
  printerName: '',
  printerUsage: 'LABEL',
  printerType: 'WINDOWS',
  connectionType: 'SYSTEM',
  compatibleProfiles: [...LABEL_PROFILES],
  isActive: true,
  columnOffsets: [],
};

/**
 * The usage is taken from the row itself, whatever printerInputOf put there.
 */
function formOf(row: PrinterRow): PrinterInput {
  return { ...printerInputOf(row), printerUsage: row.printer_usage };
}

@Injectable()
export class PrinterSettingsStore {
  private readonly labels = inject(BarcodeCenterClient);
  private readonly receipts = inject(PrintingSettingsClient);
  private readonly boxes = inject(MessageBoxes);
  private readonly loading = new LatestRequest();
  private readonly printers = signal<PrinterRow[]>([]);
  private readonly listsReady = signal(false);
  /**
   * These two remember the values a drawer opened with, against which a save finds what was
   * edited.
   */
  private openedPrinter = new OpenedValues<PrinterInput>({});
  private openedReceipt = new OpenedValues<ReceiptSettings>({});

  readonly canWrite = injectWriteAccess();
  readonly opened = signal(false);
  /** As last read. The drawers edit copies of it, so that a later save does not include a cancelled edit. */
  readonly configuration = signal<PrintingConfiguration | null>(null);
  readonly installedPrinters = signal<string[]>([]);
  readonly printerDraft = signal<PrinterDraft | null>(null);
  readonly receiptDraft = signal<ReceiptSettings | null>(null);
  readonly testingReceiptId = signal<string | null>(null);
  readonly feedback = new Feedback();
  readonly saving = new Busy();

  readonly canSave = computed(() => this.canWrite() && this.listsReady());
  /**
   * A printer used for both appears in this list and in the next one.
   */
  readonly labelPrinters = computed(() => this.printers().filter((row) => row.printer_usage !== 'RECEIPT'));
  readonly receiptPrinters = computed(() => this.printers().filter((row) => row.printer_usage !== 'LABEL'));

  async load(): Promise<void> {
    // Saving stays off until the lists have arrived, and remains off when reading them fails.
    this.listsReady.set(false);
    // Either the three results are taken together or none is, so the printers and the
    // configuration shown come from the same load.
    await this.loading.run(
      () => Promise.all([this.labels.getPrinters(), this.readConfiguration(), this.listInstalledPrinters()]),
      ([printers, configuration, installed]) => {
        this.printers.set(printers);
        this.configuration.set(configuration);
        this.installedPrinters.set(installed);
        this.listsReady.set(true);
      },
      (failure) => this.feedback.fail(failure, 'Unable to load printers.'),
    );
    // Set after a failure too, so the page can show its message instead of waiting.
    this.opened.set(true);
  }

  /** The configuration alone does not tell: it may still name a printer that is no stock's default any more. */
  isLabelDefault({ id, is_default }: PrinterRow): boolean {
    return id === this.configuration()?.defaultLabelPrinterId && is_default === 1;
  }

  add(): void {
    this.feedback.clear();
    this.printerDraft.set({ values: emptyForm });
  }

  edit(row: PrinterRow): void {
    const values = formOf(row);
    this.feedback.clear();
    // The row in the list may be older than the stored one. The comparison needs what the user
    // saw, not what is stored.
    this.openedPrinter = new OpenedValues(values);
    this.printerDraft.set({ id: row.id, values });
  }

  cancel(): void {
    this.printerDraft.set(null);
  }

  async save({ id, values }: PrinterDraft): Promise<void> {
    await this.store('Unable to save printer.', async () => {
      // The printer is read again here, because another window may have changed it since the list
      // was loaded.
      const stored = id && (await presentPrinter(this.labels, id));
      // If the form opened with darkness 10, another window stored 20 and the user changed the
      // speed alone, the result has darkness 20 and the new speed.
      const edited = this.openedPrinter.takeChangesOver(stored ? formOf(stored) : undefined, values);
      // A printer for receipts alone fits no label stock, and the others are offered every known
      // one.
      const input = { ...edited, compatibleProfiles: edited.printerUsage === 'RECEIPT' ? [] : [...LABEL_PROFILES] };
      const added = stored ? null : await this.labels.savePrinter(input);
      if (stored) {
        // The calibration of each stock has its own darkness, speed and resolution, so a change in
        // the form must be carried into them too.
        const profileCalibrations = calibrationsAfter(input, stored);
        await updatePrinterKeepingDefaults(this.labels, stored.id, { ...input, profileCalibrations });
      }
      this.feedback.succeed('Printer saved successfully.');
      // The form closes before the defaults are set. If that next step fails, a second press of
      // Save cannot add the printer twice.
      this.printerDraft.set(null);
      if (added) {
        await this.giveDuties(added);
      }
    });
  }

  async remove({ id, printer_name: name }: PrinterRow): Promise<void> {
    const { defaultLabelPrinterId, defaultReceiptPrinterId } = this.configuration() ?? {};
    // Refused before the question is asked, so the user does not confirm something that cannot
    // happen.
    if (id === defaultLabelPrinterId || id === defaultReceiptPrinterId) {
      this.feedback.refuse('Set another printer as default before removing this printer.');
      return;
    }
    this.feedback.clear();
    const question = `Remove the Ormida profile for ${name}? The system printer will remain installed.`;
    if (await this.boxes.confirm(question, { danger: true })) {
      await this.store('Unable to remove printer.', async () => {
        await this.labels.deletePrinter(id);
        this.printers.update((rows) => rows.filter((row) => row.id !== id));
        this.feedback.succeed('Printer profile removed. The system printer remains installed.');
      });
    }
  }

  async chooseLabelDefault({ id }: PrinterRow): Promise<void> {
    await this.saveDefaults(() => this.makeLabelDefault(id));
  }

  /** The chosen printer keeps its own paper and settings. */
  async chooseReceiptDefault({ id }: PrinterRow): Promise<void> {
    // The id is given twice: as the new default, and as the printer whose settings are read and
    // written back with it.
    await this.saveDefaults(() => this.changeConfiguration({ defaultReceiptPrinterId: id }, id));
  }

  async openReceiptSettings({ id }: PrinterRow): Promise<void> {
    await this.feedback.attempt('Unable to load receipt printer settings.', async () => {
      const configuration = await this.receipts.get(id);
      this.configuration.set(configuration);
      this.receiptDraft.set(configuration.receiptSettings);
      // The baseline is replaced along with the draft. An older one would make another printer's
      // values look like edits.
      this.openedReceipt = new OpenedValues(configuration.receiptSettings);
    });
  }

  async saveReceiptDrawer(edited: ReceiptSettings): Promise<void> {
    await this.saveDefaults(async () => {
      // Read for the printer being edited, which need not be the default one.
      const { receiptSettings } = await this.receipts.get(edited.printerId ?? undefined);
      await this.changeConfiguration({ receiptSettings: this.openedReceipt.takeChangesOver(receiptSettings, edited) });
      this.receiptDraft.set(null);
    });
  }

  async test({ id }: PrinterRow): Promise<void> {
    await this.feedback.attempt('Rupee bitmap test failed.', async () => {
      this.feedback.succeed((await this.labels.testPrinter(id)).message);
    });
  }

  async testReceipt({ id }: PrinterRow): Promise<void> {
    // One receipt test runs at a time, and a further press is ignored until it ends.
    if (this.testingReceiptId()) {
      return;
    }
    this.testingReceiptId.set(id);
    await this.feedback.attempt('Receipt test failed.', async () => {
      const result = await this.receipts.test(id);
      if (!result.success) {
        // The client returns a refused test as a result. Throwing brings it to the same message
        // path as a failed call.
        throw new Error(result.errorMessage);
      }
      this.feedback.succeed(`Test receipt sent to ${result.printerName}.`);
    });
    this.testingReceiptId.set(null);
  }

  /**
   * The first printer of its use is the default. A further receipt printer mostly replaces another, on the same paper
   * and with the same footer.
   */
  private async giveDuties({ id, printer_usage: usage, is_active: isActive }: PrinterRow): Promise<void> {
    if (!isActive) return;
    // The list is reloaded only after the whole save, so it does not hold the new printer yet.
    // Empty therefore means that this one is the first.
    if (usage !== 'RECEIPT' && this.labelPrinters().length === 0) {
      await this.makeLabelDefault(id);
    }
    // Read after the label default was written, so that the next save does not put the old one
    // back.
    const { defaultReceiptPrinterId, receiptSettings } = await this.receipts.get();
    if (usage !== 'LABEL' && defaultReceiptPrinterId) {
      // The new printer gets a copy of the default's receipt settings under its own id, and the
      // default stays as it was.
      await this.changeConfiguration({ receiptSettings: { ...receiptSettings, printerId: id } });
    } else if (usage !== 'LABEL') {
      await this.changeConfiguration({ defaultReceiptPrinterId: id }, id);
    }
  }

  private async makeLabelDefault(id: string): Promise<void> {
    await this.changeConfiguration({ defaultLabelPrinterId: id });
    for (const profile of LABEL_PROFILES) {
      await this.labels.setDefaultPrinter(id, profile);
    }
  }

  private async saveDefaults(write: () => Promise<void>): Promise<void> {
    // Without a configuration that was read once, there is nothing to save defaults into.
    if (this.configuration()) {
      await this.store('Unable to save default printers.', async () => {
        await write();
        this.feedback.succeed('Default printers saved independently.');
      });
    }
  }

  /** A save writes the receipt design too, which another window may have changed since this page read it. */
  private async changeConfiguration(changes: Partial<PrintingConfiguration>, printerId?: string): Promise<void> {
    // The changes replace whole entries, so a caller that changes the receipt settings has to pass
    // them complete.
    const configuration = { ...(await this.receipts.get(printerId)), ...changes };
    await this.receipts.save(configuration);
    // Set after the save, so a refused change does not appear on the page.
    this.configuration.set(configuration);
  }

  private async readConfiguration(): Promise<PrintingConfiguration> {
    return this.receipts.get();
  }

  private listInstalledPrinters(): Promise<string[]> {
    // A failed listing counts as no installed printers, since the rest of the page works without
    // them.
    return this.labels.listWindowsPrinters().catch(() => []);
  }

  private async store(fallback: string, write: () => Promise<void>): Promise<void> {
    if (this.canWrite()) {
      await this.feedback.attempt(fallback, async () => {
        await this.saving.run(write);
        // Skipped when the write throws, which leaves the lists and an open draft as they were.
        await this.load();
      });
    }
  }
}
