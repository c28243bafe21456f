/*
 * Holds the form for adding or changing a printer. The draft comes from the store, edits gather in
 * a local copy, and saving hands that copy back under the draft's id. Cancelled edits therefore do
 * not reach the store.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import type { PrinterInput } from '#common/labels/printer-records';
import { UI_KIT } from '#screens/shared/ui-kit';
import { type Changes, optionsOf, plainOptions, withEdits } from '../controls/edits';
import { FORM_CONTROLS } from '../controls/form-controls';
import { type PrinterDraft, PrinterSettingsStore } from './printer-settings-store';

@Component({ selector: 'app-printer-drawer', imports: [UI_KIT, FORM_CONTROLS], templateUrl: './printer-drawer.html' })
export class PrinterDrawer {
  readonly draft = input.required<PrinterDraft>();

  protected readonly store = inject(PrinterSettingsStore);
  /**
   * Writable, yet it starts again from the draft's values whenever another draft is set.
   */
  protected readonly values = linkedSignal(() => this.draft().values);
  protected readonly wasSubmitted = signal(false);
  protected readonly uses = optionsOf(
    ['LABEL', 'Label printer'],
    ['RECEIPT', 'Receipt printer'],
    ['BOTH', 'Label + receipt'],
  );
  protected readonly modes = optionsOf(['GAP', 'Gap'], ['MARK', 'Black mark'], ['CONTINUOUS', 'Continuous']);
  protected readonly orientations = plainOptions(['Normal']);

  /** The calibration page stores black-mark media as "NOTCH". */
  protected readonly mode = computed(() =>
    this.values().mediaTracking === 'NOTCH' ? 'MARK' : this.values().mediaTracking,
  );

  /** A stored name stays on offer although Windows no longer lists it. */
  protected readonly names = computed(() => {
    // The set drops a stored name that is also installed, and the filter drops the empty name of a
    // new printer, which the first option stands for.
    const names = new Set([...this.store.installedPrinters(), this.draft().values.printerName].filter(Boolean));
    return [{ value: '', label: 'Select installed printer' }, ...plainOptions([...names])];
  });

  protected change(changes: Changes<PrinterInput>): void {
    this.values.update((values) => withEdits(values, changes));
  }

  protected async save(): Promise<void> {
    this.wasSubmitted.set(true);
    // Without an id the store adds a printer, and with one it updates that printer.
    await this.store.save({ id: this.draft().id, values: this.values() });
  }
}
