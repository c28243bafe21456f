/*
 * Holds the receipt being designed as one printing configuration whose receiptTemplate is the
 * design under edit. Call open first: until it has loaded a configuration, edits, preview, test
 * and save do nothing. Edits replace the configuration with a new object and start a preview.
 * Saving reads the stored state again, asks before replacing a design where needed, and writes
 * either the bill template or the printing configuration. Two kinds of baseline are kept: settled
 * for telling unsaved edits, and the stored design and footer text for saving.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import {
  type BillDesign,
  type ElementStyle,
  elementStyleOf,
  type ReceiptElementId,
  type RowStyle,
} from '#common/receipts/bill-design';
import { asExchangeDesign } from '#common/receipts/exchange-design';
import type { PrintingConfiguration } from '#common/receipts/printing-configuration';
import type { ReceiptView } from '#common/receipts/receipt-view';
import { resolveBillRole } from '#common/templates/template';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { PrintingSettingsClient } from '#screens/shared/clients/printing-settings-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { ShopProfileStore } from '#screens/shared/session/shop-profile-store';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { type Changes, withEdits, withDefaults } from '../controls/edits';
import { mayReplace } from '../frame/replace-question';
import { templateStorage } from '../frame/template-storage';
import { injectWriteAccess } from '../frame/write-access';
import { type DesignRowId, RECEIPT_ELEMENTS } from './receipt-elements';
import { widthsValid, withWidth } from './row-widths';
import { shownRowStyle, shownStyle } from './shown-values';

const NO_CONFIGURATION =
  'Receipt printing configuration is unavailable on this computer. ' +
  'Open Printing settings and save a local receipt printer configuration.';
const SAVED = 'Receipt template saved.';
const FOOTER_NOT_SAVED = 'The footer text was not saved. Change it in the receipt printer settings.';

/** Edits the design of one bill template, or without one the standard design inside the printing configuration. */
@Injectable()
export class ReceiptDesignerStore {
  private readonly client = inject(PrintingSettingsClient);
  private readonly shop = inject(ShopProfileStore);
  private readonly boxes = inject(MessageBoxes);
  /**
   * Edits do not wait for their preview, so requests can overlap; they all go through this one
   * runner.
   */
  private readonly previewing = new LatestRequest();
  private templateId: string | null = null;
  private isExchange = false;
  private storedFooterText = '';
  private storedDesign: BillDesign = {};
  /** The configuration as it was last loaded or saved. */
  private settled: PrintingConfiguration | null = null;

  readonly canWrite = injectWriteAccess();
  readonly config = signal<PrintingConfiguration | null>(null);
  readonly preview = signal<ReceiptView | null>(null);
  readonly feedback = new Feedback();
  readonly templateReadOnly = signal(false);
  readonly selectedElement = signal<ReceiptElementId>('shopName');
  readonly openGroups = signal(['Header', 'Bill', 'Item Header', 'Item Values', 'Totals']);
  readonly saving = new Busy();

  readonly design = computed<BillDesign>(() => this.config()?.receiptTemplate ?? {});
  readonly style = computed<ElementStyle>(() => {
    const config = this.config();
    return config ? shownStyle(config, this.selectedElement()) : {};
  });
  readonly widthsValid = computed(() => !this.config() || widthsValid(this.design()));

  /** The sample bill number has 12 digits. */
  readonly barcodeError = computed(() =>
    this.design().elementStyles?.['barcode']?.barcodeType === 'EAN8' ? 'EAN-8 requires a numeric 7/8 digit value.' : '',
  );

  async open(templateId: string | null): Promise<void> {
    this.templateId = templateId;
    await this.feedback.attempt('Unable to load receipt template.', async () => {
      const config = await this.readConfiguration();
      // For a template, its design takes the place of the standard one in the loaded
      // configuration, so the rest of the store handles both cases alike.
      const design = templateId ? await this.readTemplateDesign(templateId) : config.receiptTemplate;
      const receiptSettings = withDefaults(config.receiptSettings, { currencySymbolMode: 'AUTO' });
      await this.shop.load();
      this.storedFooterText = config.receiptSettings.footerText;
      this.storedDesign = design;
      this.config.set({ ...config, receiptSettings, receiptTemplate: design });
      // This must be the very object held by the signal, because isUnsaved compares by reference.
      this.settled = this.config();
    });
    // If the first load failed, there is no configuration and this does nothing.
    await this.refreshPreview();
  }

  async refreshPreview(): Promise<void> {
    const config = this.config();
    if (config) {
      await this.previewing.run(
        () => this.client.preview(this.asPrinted(config)),
        (view) => this.preview.set(view),
        (failure) => this.feedback.fail(failure, 'Unable to render receipt preview.'),
      );
    }
  }

  /** A role of the preview that is no element selects nothing. */
  select(role: string): void {
    const element = RECEIPT_ELEMENTS.find(({ id }) => id === role);
    if (element) {
      this.selectedElement.set(element.id);
      // Opens the group of the element, so that one picked in the preview is visible in the list.
      // An open group keeps the same array.
      this.openGroups.update((open) => (open.includes(element.group) ? open : [...open, element.group]));
    }
  }

  toggleGroup(group: string): void {
    this.openGroups.update((open) => (open.includes(group) ? open.filter((name) => name !== group) : [...open, group]));
  }

  changeStyle(changes: Changes<ElementStyle>): void {
    const style = withEdits(elementStyleOf(this.design(), this.selectedElement()), changes);
    this.changeDesign({ elementStyles: { ...this.design().elementStyles, [this.selectedElement()]: style } });
  }

  changeRowStyle(row: DesignRowId, changes: Changes<RowStyle>): void {
    const { rowStyles } = this.design();
    // Starts from the values shown, so changing one of them also stores the others for that row.
    this.changeDesign({ rowStyles: { ...rowStyles, [row]: { ...shownRowStyle(this.design(), row), ...changes } } });
  }

  setWidth(row: DesignRowId, column: string, width: number | null): void {
    // A cleared field arrives as null and is stored as a width of 0.
    this.changeDesign(withWidth(this.design(), row, column, width ?? 0));
  }

  changeDesign(changes: Changes<BillDesign>): void {
    this.edit((config) => ({ ...config, receiptTemplate: withEdits(config.receiptTemplate, changes) }));
  }

  setFooterText(footerText: string): void {
    this.edit((config) => ({ ...config, receiptSettings: { ...config.receiptSettings, footerText } }));
  }

  async save(): Promise<void> {
    const config = this.config();
    // The check for a running save keeps a second click from starting another write.
    if (!config || !this.canWrite() || this.saving.active()) {
      return;
    }
    await this.feedback.attempt('Unable to save template.', async () => {
      this.feedback.succeed('Saving receipt template...');
      // The configuration captured above is what gets stored, even if edits arrive while this
      // waits.
      if (!(await this.saving.run(() => this.store(config)))) {
        this.feedback.clear();
        return;
      }
      // Settles the object that was saved, not the current one, so edits made during the save
      // still count as unsaved.
      this.settled = config;
      // The store step moves storedFooterText forward when it writes the footer. If the text still
      // differs here, it was not written and the message says so.
      const footerIsStored = config.receiptSettings.footerText === this.storedFooterText;
      this.feedback.succeed(footerIsStored ? SAVED : `${SAVED} ${FOOTER_NOT_SAVED}`);
      await this.refreshPreview();
    });
  }

  async test(): Promise<void> {
    const config = this.config();
    if (!config) {
      return;
    }
    await this.feedback.attempt('Receipt test failed.', async () => {
      // Prints the current design, including edits that are not saved.
      const result = await this.client.test(config.defaultReceiptPrinterId ?? undefined, this.asPrinted(config));
      if (!result.success) {
        // Thrown so that a refused print takes the same path as a failed call.
        throw new Error(result.errorMessage);
      }
      // A successful print may still carry a message; without one, trimEnd removes the space left
      // over.
      this.feedback.succeed(`Test receipt sent to ${result.printerName}. ${result.errorMessage ?? ''}`.trimEnd());
    });
  }

  /** Answers whether the designer may be left. Edits that could not be saved anyway are not asked about. */
  async confirmLeaving(): Promise<boolean> {
    return !this.isUnsaved() || this.boxes.confirm('Discard the unsaved changes to this receipt?', { danger: true });
  }

  isUnsaved(): boolean {
    // An edit makes a new configuration object, so changing a value and then changing it back
    // still counts as unsaved.
    return this.config() !== this.settled && this.canWrite() && !this.templateReadOnly();
  }

  private async readConfiguration(): Promise<PrintingConfiguration> {
    const config: PrintingConfiguration | null = await this.client.get();
    if (!config) {
      throw new Error(NO_CONFIGURATION);
    }
    return config;
  }

  private async readTemplateDesign(id: string): Promise<BillDesign> {
    const template = await desktopBridge()?.templates.get(id);
    // A missing template and one of another type end in the same error, as does running without
    // the desktop bridge.
    if (template?.type !== 'BILL') {
      throw new Error('Receipt template was not found.');
    }
    this.templateReadOnly.set(template.source === 'SYSTEM');
    this.isExchange = resolveBillRole(template) === 'EXCHANGE_RECEIPT';
    return template.design;
  }

  /**
   * Preview and test go through this conversion, but saving does not: the stored design stays as
   * edited, without the exchange form applied.
   */
  private asPrinted(config: PrintingConfiguration): PrintingConfiguration {
    return this.isExchange ? { ...config, receiptTemplate: asExchangeDesign(config.receiptTemplate) } : config;
  }

  /**
   * Answers false when the user keeps the design that is stored. The footer text belongs to a receipt printer, so it is
   * stored only with a configuration that names one. The printers and their settings are changed elsewhere.
   */
  private async store(config: PrintingConfiguration): Promise<boolean> {
    const design = config.receiptTemplate;
    // Read anew, so that settings changed elsewhere since loading are kept. This also runs for a
    // template, so saving one fails too when there is no configuration.
    const present = await this.readConfiguration();
    const stored = this.templateId ? await this.readTemplateDesign(this.templateId) : present.receiptTemplate;
    if (!(await mayReplace(this.boxes, stored, [this.storedDesign, design]))) {
      return false;
    }
    if (this.templateId) {
      // The design as returned by the storage becomes the baseline for the next save. The printing
      // configuration is not written in this case.
      this.storedDesign = (await templateStorage().updateBillDesign({ id: this.templateId, design })).design;
      return true;
    }
    const { footerText } = config.receiptSettings;
    // An untouched footer is left out, so a text changed elsewhere in the meantime is not
    // overwritten with the older one.
    const receiptSettings = {
      ...present.receiptSettings,
      ...(footerText !== this.storedFooterText && { footerText }),
    };
    const saved = await this.client.save({ ...present, receiptSettings, receiptTemplate: design });
    this.storedDesign = saved.receiptTemplate;
    // Without a printer the old baseline stays. Changing the footer from A to B then leaves A
    // here, and save reports that the footer was not saved.
    if (receiptSettings.printerId) {
      this.storedFooterText = footerText;
    }
    return true;
  }

  private edit(change: (config: PrintingConfiguration) => PrintingConfiguration): void {
    // Without a configuration the value stays null and the edit is dropped.
    this.config.update((config) => config && change(config));
    // Not awaited, so typing is not held up; refreshPreview reports failed requests through its
    // own callback.
    void this.refreshPreview();
  }
}
