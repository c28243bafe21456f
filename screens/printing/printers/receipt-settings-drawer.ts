/*
 * Edits a working copy of the receipt printer settings and hands it to the settings store on save.
 * Edits pass through change, so save sends the copy as it stands at that moment.
 */
import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import type { ReceiptSettings } from '#common/receipts/printing-configuration';
import { UI_KIT } from '#screens/shared/ui-kit';
import { type Changes, optionsOf, withEdits } from '../controls/edits';
import { FORM_CONTROLS } from '../controls/form-controls';
import { PrinterSettingsStore } from './printer-settings-store';

@Component({
  selector: 'app-receipt-settings-drawer',
  imports: [UI_KIT, FORM_CONTROLS],
  templateUrl: './receipt-settings-drawer.html',
})
export class ReceiptSettingsDrawer {
  readonly stored = input.required<ReceiptSettings>();

  protected readonly store = inject(PrinterSettingsStore);
  /**
   * A new stored value resets the copy and drops the edits made since the last one.
   */
  protected readonly settings = linkedSignal(this.stored);
  protected readonly wasSubmitted = signal(false);
  protected readonly paperWidths = optionsOf([80, '80 mm'], [58, '58 mm']);
  protected readonly cutModes = optionsOf(['PARTIAL', 'Partial'], ['FULL', 'Full'], ['NONE', 'None']);

  protected change(changes: Changes<ReceiptSettings>): void {
    this.settings.update((settings) => withEdits(settings, changes));
  }

  /** The printer's own font fits so many characters. */
  protected changePaper(paperWidthMm: ReceiptSettings['paperWidthMm']): void {
    // A width of 58 gives 32 characters and 80 gives 48. Both values change in one update, so the
    // settings do not hold a new width with the old count.
    this.change({ paperWidthMm, charactersPerLine: paperWidthMm === 58 ? 32 : 48 });
  }

  protected async save(): Promise<void> {
    this.wasSubmitted.set(true);
    await this.store.saveReceiptDrawer(this.settings());
  }
}
