import { Component, computed, inject, input } from '@angular/core';
import type { PrinterInput } from '#common/labels/printer-records';
import { UI_KIT } from '#screens/shared/ui-kit';
import { optionsOf } from '../controls/edits';
import { LabelPreview } from '../preview/label-preview';
import { PrintingPreview } from '../preview/printing-preview';
import { previewPrinterOf } from './calibration-form';
import { CalibrationStore } from './calibration-store';

const SINGLE_LABEL_TESTS = optionsOf(['SINGLE', 'Single Test'], ['TEN_ROWS', '10 Labels']);
const ROW_TESTS = optionsOf(['ROW', '3-Column Test'], ['TEN_ROWS', '10 Rows'], ['GRID', 'Print Grid']);

@Component({
  selector: 'app-calibration-preview',
  imports: [UI_KIT, LabelPreview, PrintingPreview],
  template: `
    <app-card heading="Live preview" [subheading]="summary()">
      <div class="om-row om-row--wrap">
        @for (test of tests(); track test.value) {
          <button appButton size="sm" icon="printer" (click)="store.test(test.value)">{{ test.label }}</button>
        }
      </div>
      <app-printing-preview label="Calibration preview" [popup]="false">
        <app-label-preview [template]="store.template()" [printer]="printer()" [single]="store.isSingleLabel()" />
      </app-printing-preview>
    </app-card>
  `,
})
export class CalibrationPreview {
  readonly form = input.required<PrinterInput>();

  protected readonly store = inject(CalibrationStore);
  protected readonly printer = computed(() => previewPrinterOf(this.form()));
  protected readonly tests = computed(() => (this.store.isSingleLabel() ? SINGLE_LABEL_TESTS : ROW_TESTS));

  protected readonly summary = computed(() => {
    const { paperWidth, paperHeight, dpi, columnCount } = this.form();
    const row = this.store.isSingleLabel() ? 'single label per row' : `${columnCount ?? ''} columns`;
    return `${paperWidth ?? ''} × ${paperHeight ?? ''} mm · ${dpi ?? ''} DPI · ${row}`;
  });
}
