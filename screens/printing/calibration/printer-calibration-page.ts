/*
 * Runs the calibration form for a label template. The page provides its own store, opens it with
 * the `templateId` of the route, and passes form submits and printer actions on to it. One leave
 * question, fed by the store's unsaved state, serves both the route guard contract and the printer
 * actions.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { PrinterRow } from '#common/labels/printer-records';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { injectLeaveQuestion } from '#screens/shared/state/unsaved-work';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PrintingContextBar } from '../context/printing-context-bar';
import { PrintingPageShell } from '../frame/printing-page-shell';
import { StatusLine } from '../frame/status-line';
import { AdvancedSettings } from './advanced-settings';
import { CalibrationPreview } from './calibration-preview';
import { CalibrationSettings } from './calibration-settings';
import { CalibrationStore } from './calibration-store';

@Component({
  selector: 'app-printer-calibration-page',
  imports: [
    UI_KIT,
    AdvancedSettings,
    CalibrationPreview,
    CalibrationSettings,
    PrintingContextBar,
    PrintingPageShell,
    StatusLine,
  ],
  providers: [CalibrationStore],
  templateUrl: './printer-calibration-page.html',
  styleUrl: './printer-calibration-page.css',
})
export class PrinterCalibrationPage implements ConfirmsLeave {
  protected readonly store = inject(CalibrationStore);

  readonly confirmLeave = injectLeaveQuestion(() => this.store.isUnsaved());

  constructor() {
    // The snapshot is read once at construction, so a parameter that changes while this instance
    // lives does not reopen the store.
    void this.store.open(inject(ActivatedRoute).snapshot.paramMap.get('templateId'));
  }

  protected submit(event: Event): void {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    void this.store.save();
  }

  /** The form then shows what is stored. */
  protected async change(printer: PrinterRow, action: 'setAsDefault' | 'toggleActive'): Promise<void> {
    // A refusal leaves the printer untouched. `action` is the name of the store method to call.
    if (await this.confirmLeave()) {
      await this.store[action](printer);
    }
  }
}
