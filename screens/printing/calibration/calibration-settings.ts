/*
 * Shows the main calibration values and lets the user shift the print by whole printer dots. The
 * form keeps offsets in millimetres; they are turned into dots for display here and back into
 * millimetres by the store. Edits go to the store, and the changed form returns through the input.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MAX_OFFSET_DOTS } from '#common/labels/printer-dots';
import type { PrinterInput } from '#common/labels/printer-records';
import { UI_KIT } from '#screens/shared/ui-kit';
import { plainOptions } from '../controls/edits';
import { FORM_CONTROLS } from '../controls/form-controls';
import { offsetInDots, type OffsetMember, shownRowFeed } from './calibration-form';
import { CalibrationStore } from './calibration-store';

const OFFSETS: { member: OffsetMember; direction: string }[] = [
  { member: 'leftOffsetMm', direction: 'Horizontal' },
  { member: 'topOffsetMm', direction: 'Vertical' },
];

@Component({
  selector: 'app-calibration-settings',
  imports: [UI_KIT, FORM_CONTROLS],
  templateUrl: './calibration-settings.html',
  styles: `
    .three-columns {
      --columns: 3;
    }
    .offset {
      flex: 1 0 150px;
    }
    .steps > * {
      width: 42px;
      min-width: 0;
      padding: 0;
    }
    .slider {
      height: var(--om-control);
    }
  `,
})
export class CalibrationSettings {
  readonly form = input.required<PrinterInput>();

  protected readonly store = inject(CalibrationStore);
  protected readonly languages = plainOptions<string>(['WINDOWS', 'ZEBRA', 'TSC']);
  protected readonly trackings = plainOptions(['GAP', 'NOTCH', 'CONTINUOUS']);
  protected readonly steps = [-10, -1, 0, 1, 10];
  protected readonly maxOffset = MAX_OFFSET_DOTS;
  /**
   * For gap and notch media this is derived, not typed: a 22 mm label with a 2 mm gap shows 24.
   */
  protected readonly rowFeed = computed(() => shownRowFeed(this.form()));
  protected readonly offsets = computed(() =>
    OFFSETS.map((offset) => ({ ...offset, dots: offsetInDots(this.form(), offset.member) })),
  );

  /**
   * Starts from the store's form because the input is renewed only when the parent is rendered
   * again, and a second quick click would count from an old value. From 20 dots, -10 gives 10,
   * while step 0 means back to zero.
   */
  protected stepOffset(member: OffsetMember, step: number): void {
    const dots = offsetInDots(this.store.form() ?? this.form(), member);
    this.store.setOffset(member, step === 0 ? 0 : dots + step);
  }
}
