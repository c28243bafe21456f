/*
 * Holds the calibration being edited for one printer and one label stock, and carries it between
 * the screen and the stored printer. Opening loads the lists and fills the form; edits replace the
 * form signal, and changing the stock files the current values before showing the others. A save
 * reads the printer again, lays the local changes over it, writes the result and refills the form
 * from what was stored. The values as opened are kept beside the form, since only a comparison
 * with them tells a local change from one made elsewhere.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { isSingleLabel } from '#common/labels/label-profiles';
import type { ColumnOffset, LabelTestMode, PrinterInput, PrinterRow } from '#common/labels/printer-records';
import { standardCalibration } from '#common/labels/standard-calibrations';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { OpenedValues } from '#screens/shared/state/opened-values';
import { APPAREL, profileOf } from '../context/label-rows';
import { presentPrinter, updatePrinterKeepingDefaults } from '../context/printer-update';
import { PrintingContext } from '../context/printing-context';
import { PrintingSelectionService } from '../context/printing-selection-service';
import { type Changes, withEdits } from '../controls/edits';
import { injectWriteAccess } from '../frame/write-access';
import {
  formOf,
  offsetInMillimetres,
  type OffsetMember,
  showingProfile,
  withApparelPreserved,
  withCalibration,
  withCapturedProfile,
} from './calibration-form';

const TEST_FAILURES: Partial<Record<LabelTestMode, string>> = {
  CALIBRATE_MEDIA: 'Media calibration failed.',
  FEED_TEST: 'Feed test failed.',
};

type StockCalibrations = NonNullable<PrinterInput['profileCalibrations']>;

@Injectable()
export class CalibrationStore {
  private readonly client = inject(BarcodeCenterClient);
  private readonly selection = inject(PrintingSelectionService);
  private readonly context = new PrintingContext();
  /**
   * Compared with the form by identity, so it must hold the very object that the form signal
   * holds.
   */
  private readonly savedForm = signal<PrinterInput | null>(null);
  private changed = false;
  /**
   * The form as opened for the stock on show; it has to be replaced whenever another stock is
   * shown.
   */
  private openedForm = new OpenedValues<PrinterInput>({});
  /**
   * The calibrations of the stocks as opened. They stay when the stock changes, so edits filed for
   * a stock that was left still count as changes.
   */
  private openedStocks = new OpenedValues<StockCalibrations>({});
  private requestedTemplateId: string | null = null;

  readonly canWrite = injectWriteAccess();
  readonly opened = signal(false);
  readonly template = signal<ListedLabelTemplate | null>(null);
  readonly printer = signal<PrinterRow | null>(null);
  readonly form = signal<PrinterInput | null>(null);
  readonly feedback = new Feedback();
  readonly saving = new Busy();
  /** Holds from a save until the form changes. */
  readonly isSaved = computed(() => this.form() !== null && this.form() === this.savedForm());

  readonly profile = computed(() => profileOf(this.template()));
  readonly isSingleLabel = computed(() => isSingleLabel(this.profile()));

  async open(requestedTemplateId: string | null): Promise<void> {
    this.requestedTemplateId = requestedTemplateId;
    await this.feedback.attempt('Unable to load calibration.', async () => {
      await this.context.open(requestedTemplateId);
      this.showStored();
    });
    // Also reached when loading failed, as attempt reports the error and does not throw it.
    this.opened.set(true);
  }

  /** Fills the form from the remembered printer as it is stored, dropping what was not saved. */
  showStored(): void {
    const printer = this.context.rememberedPrinter();
    // The template must be set before the form is built, because the profile is computed from it.
    this.template.set(this.context.rememberedTemplate());
    this.printer.set(printer);
    const form = printer && formOf(printer, this.profile());
    this.form.set(form);
    this.openedForm = new OpenedValues(form ?? {});
    this.openedStocks = new OpenedValues(form?.profileCalibrations ?? {});
    this.changed = false;
  }

  isUnsaved(): boolean {
    return this.changed && this.canWrite();
  }

  /** The edits of the stock that is left stay in the form, and the next save stores them too. */
  changeTemplate(id: string): void {
    // Read before the template is set, after which the profile is that of the new stock and the
    // values on show would be filed under the wrong one.
    const previous = this.profile();
    const printer = this.printer();
    this.selection.setTemplate(id);
    this.template.set(this.context.rememberedTemplate());
    if (printer) {
      this.openedForm = new OpenedValues(formOf(printer, this.profile()));
      this.form.update(
        (form) => form && showingProfile(withCapturedProfile(form, printer, previous), printer, this.profile()),
      );
    }
  }

  /**
   * Unlike a change of stock, this drops unsaved edits, which belong to the printer that is left.
   */
  changePrinter(id: string): void {
    this.selection.setPrinter(id);
    this.showStored();
  }

  change(changes: Changes<PrinterInput>): void {
    this.edit((form) => withEdits(form, changes));
  }

  setOffset(member: OffsetMember, dots: number | null): void {
    this.edit((form) => ({ ...form, [member]: offsetInMillimetres(form, dots ?? 0) }));
  }

  /**
   * Works in tenths of a millimetre to keep sums exact: 0.1 + 0.2 would give 0.30000000000000004,
   * and rounding makes it 0.3.
   */
  nudgeColumn(column: number, axis: keyof ColumnOffset, stepMm: number): void {
    const nudged = (offset: ColumnOffset) => ({
      ...offset,
      [axis]: Math.round(((offset[axis] ?? 0) + stepMm) * 10) / 10,
    });
    this.edit((form) => ({
      ...form,
      columnOffsets: form.columnOffsets?.map((offset, index) => (index === column ? nudged(offset) : offset)),
    }));
  }

  /**
   * Resolution belongs to the printer and not to the roll, so the printer's own value wins over
   * the standard one. The reset is an edit like others and needs a save to last.
   */
  resetDefault(): void {
    const standard = standardCalibration(this.profile());
    this.edit((form) => withCalibration(form, { ...standard, dpi: this.printer()?.dpi ?? standard.dpi }));
  }

  /** Answers whether the calibration was stored. */
  async save(): Promise<boolean> {
    const printer = this.printer();
    const shown = this.form();
    // Also turns away a second save while one is running.
    if (!printer || !shown || !this.canWrite() || this.saving.active()) {
      return false;
    }
    // Files the values on show under their stock first; otherwise only the stocks left earlier
    // would be in the calibrations.
    const form = withCapturedProfile(shown, printer, this.profile());
    this.form.set(form);
    return this.feedback.attempt('Calibration save failed.', () => this.saving.run(() => this.store(printer.id, form)));
  }

  async saveAndTest(mode: LabelTestMode = this.isSingleLabel() ? 'SINGLE' : 'ROW'): Promise<void> {
    if (await this.save()) {
      await this.test(mode);
    }
  }

  /** Prints with the stored calibration, not with the form. */
  async test(mode: LabelTestMode): Promise<void> {
    const printer = this.printer();
    if (!printer) {
      this.feedback.refuse('Printer must be saved before test printing.');
      return;
    }
    await this.feedback.attempt(TEST_FAILURES[mode] ?? 'Test print failed.', () =>
      this.client.testLabel(printer.id, this.profile(), mode, this.template()?.id),
    );
  }

  async setAsDefault({ id }: PrinterRow): Promise<void> {
    await this.feedback.attempt('Unable to set default printer.', async () => {
      await this.client.setDefaultPrinter(id, this.profile());
      // Loads everything again, so unsaved edits are dropped here as well.
      await this.open(this.requestedTemplateId);
    });
  }

  async toggleActive({ id, is_active }: PrinterRow): Promise<void> {
    await this.feedback.attempt('Unable to update printer status.', async () => {
      await (is_active ? this.client.deactivatePrinter(id) : this.client.activatePrinter(id));
      await this.open(this.requestedTemplateId);
    });
  }

  /** Changes only what was changed here, over the printer as it is now. */
  private async store(id: string, form: PrinterInput): Promise<void> {
    const profile = this.profile();
    const printer = await presentPrinter(this.client, id);
    const present = formOf(printer, profile);
    // Three states meet here: as opened, as stored now and as shown. If darkness was opened as 10
    // and is now stored as 20, a form that still shows 10 but raised the speed from 2 to 4 gives
    // darkness 20 and speed 4.
    const merged = {
      ...this.openedForm.takeChangesOver(present, form),
      profileCalibrations: this.openedStocks.takeChangesOver(
        present.profileCalibrations,
        form.profileCalibrations ?? {},
      ),
    };
    // The stock on show is captured first. If that is apparel, its entry then exists and is left
    // alone; if not, a missing one is taken from the printer row as it was before this save.
    const input = withApparelPreserved(withCapturedProfile(merged, printer, profile), printer);
    // Judged by the row just read, so a printer that became the default meanwhile claims nothing
    // more.
    const claimsBothStocks = input.isDefault && !printer.is_default;
    await (claimsBothStocks
      ? this.client.updatePrinter(id, input)
      : updatePrinterKeepingDefaults(this.client, id, input));
    // The order matters: showStored fills the form from these lists, and the form it creates is
    // the object that savedForm must then hold.
    await this.context.loadLists();
    this.selection.selectPreferredTemplate(this.context.templates(), APPAREL);
    this.showStored();
    this.savedForm.set(this.form());
  }

  /**
   * Each change must return a new object, as isSaved turns false only when the form is no longer
   * the same one.
   */
  private edit(change: (form: PrinterInput) => PrinterInput): void {
    this.form.update((form) => form && change(form));
    this.changed = true;
  }
}
