/*
 * Draws one field of a previewed label from its layout, the label data and the surface. One
 * computed drawing feeds everything else: the host takes its box from it, and its marks are split
 * into texts and outlined shapes. A field that cannot be drawn still yields a box, together with
 * the reason.
 */
import { Component, computed, input } from '@angular/core';
import { messageOf } from '#common/failure-text';
import { drawField, fieldBox, type LabelSurface } from '#common/labels/field-marks';
import type { LabelData } from '#common/labels/label-data';
import type { LabelField } from '#common/labels/layout';
import { inkPath, textShape } from './mark-shapes';
import { longestRoom } from './sample-content';

/** One field on a previewed label. Lengths are given to the styles in dots; the label says how long a dot is. */
@Component({
  selector: 'app-label-field-view',
  templateUrl: './label-field-view.html',
  styleUrl: './label-field-view.css',
  host: {
    '[style.--x]': 'drawing().room.x',
    '[style.--y]': 'drawing().room.y',
    '[style.--width]': 'drawing().room.width',
    '[style.--height]': 'drawing().room.height',
    '[attr.data-key]': 'field().key',
  },
})
export class LabelFieldView {
  readonly field = input.required<LabelField>();
  readonly data = input.required<LabelData>();
  readonly surface = input.required<LabelSurface>();

  /**
   * The failure is caught here because an error thrown in a computed would surface wherever the
   * template reads it. The fallback box is made without the data, and the empty marks leave both
   * lists below empty.
   */
  protected readonly drawing = computed(() => {
    try {
      const { marks } = drawField(this.field(), this.data(), this.surface());
      return { room: longestRoom(this.field(), this.data(), this.surface()), marks, refusal: '' };
    } catch (failure) {
      return { room: fieldBox(this.field(), this.surface()), marks: [], refusal: messageOf(failure) };
    }
  });

  protected readonly texts = computed(() =>
    this.drawing().marks.flatMap((mark) => (mark.kind === 'text' ? textShape(mark) : [])),
  );

  protected readonly paths = computed(() =>
    this.drawing().marks.flatMap((mark) =>
      mark.kind === 'text' ? [] : { outline: inkPath(mark), isReversed: mark.kind === 'rupee' && mark.isReversed },
    ),
  );
}
