/*
 * Draws the labels as the form now describes them and offers test prints beside them. The form
 * comes in from the parent, while the template, its profile and the print action come from
 * CalibrationStore. Edits therefore show in the drawing at once, but a test button prints with the
 * calibration that was last stored.
 */
import { Component, computed, inject, input } from '@angular/core';
import { parseLayout } from '#common/labels/parse-layout';
import type { PrinterInput } from '#common/labels/printer-records';
import { isRecord, parseJson } from '#common/plain-values';
import { UI_KIT } from '#screens/shared/ui-kit';
import { optionsOf } from '../controls/edits';
import { LabelPreview } from '../preview/label-preview';
import { PrintingPreview } from '../preview/printing-preview';
import { previewPrinterOf } from './calibration-form';
import { CalibrationStore } from './calibration-store';

/**
 * Both lists share the TEN_ROWS mode; its caption differs because a row holds one label here and
 * several in the list below.
 */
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
        <app-label-preview
          [template]="store.template()"
          [layout]="layout()"
          [printer]="printer()"
          [printerDpi]="form().dpi"
          [single]="store.isSingleLabel()"
        />
      </app-printing-preview>
      @if (movesBack()) {
        <p class="om-muted om-small">
          The print moves up or left only until its first object meets the edge of the roll.
        </p>
      }
    </app-card>
  `,
})
export class CalibrationPreview {
  readonly form = input.required<PrinterInput>();

  protected readonly store = inject(CalibrationStore);
  protected readonly printer = computed(() => previewPrinterOf(this.form()));
  protected readonly tests = computed(() => (this.store.isSingleLabel() ? SINGLE_LABEL_TESTS : ROW_TESTS));

  /**
   * One negative offset is enough: with 5 mm to the right and -0.1 mm upwards the smaller value is
   * -0.1, so the hint shows.
   */
  protected readonly movesBack = computed(
    () => Math.min(this.form().leftOffsetMm ?? 0, this.form().topOffsetMm ?? 0) < 0,
  );

  /** A layout that cannot be read leaves the labels blank. */
  protected readonly layout = computed(() => {
    const stored = this.store.template()?.layout_json;
    // Checks for a JSON object before parsing the layout, so plain text, a number or a list yields
    // null.
    return isRecord(parseJson(stored)) ? parseLayout(stored, this.store.profile()) : null;
  });

  /**
   * Missing numbers become empty text, so a field the user has cleared does not read as
   * "undefined".
   */
  protected readonly summary = computed(() => {
    const { paperWidth, paperHeight, dpi, columnCount } = this.form();
    const row = this.store.isSingleLabel() ? 'single label per row' : `${columnCount ?? ''} columns`;
    return `${paperWidth ?? ''} × ${paperHeight ?? ''} mm · ${dpi ?? ''} DPI · ${row}`;
  });
}
