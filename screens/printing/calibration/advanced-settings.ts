/*
 * Backs a panel that reads the form from its parent, while edits belong to the shared
 * CalibrationStore, whose nudgeColumn takes an axis and a step of the kind listed here.
 */
import { Component, inject, input } from '@angular/core';
import type { PrinterInput } from '#common/labels/printer-records';
import { UI_KIT } from '#screens/shared/ui-kit';
import { optionsOf } from '../controls/edits';
import { FORM_CONTROLS } from '../controls/form-controls';
import { CalibrationStore } from './calibration-store';

@Component({
  selector: 'app-advanced-settings',
  imports: [UI_KIT, FORM_CONTROLS],
  templateUrl: './advanced-settings.html',
})
export class AdvancedSettings {
  readonly form = input.required<PrinterInput>();

  protected readonly store = inject(CalibrationStore);
  protected readonly yesOrNo = optionsOf([true, 'Yes'], [false, 'No']);
  protected readonly nudges = [
    { arrow: '←', title: 'Move left', axis: 'xMm', stepMm: -0.1 },
    { arrow: '→', title: 'Move right', axis: 'xMm', stepMm: 0.1 },
    { arrow: '↑', title: 'Move up', axis: 'yMm', stepMm: -0.1 },
    { arrow: '↓', title: 'Move down', axis: 'yMm', stepMm: 0.1 },
  ] as const;

  /**
   * Rounds to the tenth of a millimetre by which the nudges step, so 1.25 loses its last digit and
   * a missing value reads as 0.0.
   */
  protected tenths(millimetres: number | undefined): string {
    return Number(millimetres ?? 0).toFixed(1);
  }
}
