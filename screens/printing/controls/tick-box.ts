/*
 * Shows a labelled checkbox that follows its owner: a click is reported through `entered`, and
 * each render sets the box to `value` again, so a refused tick does not stay.
 */
import { booleanAttribute, Component, input, output } from '@angular/core';
import { BoundValue } from './bound-value';

@Component({
  selector: 'app-tick-box',
  imports: [BoundValue],
  template: `
    <label class="om-check">
      <input
        #box
        type="checkbox"
        [disabled]="disabled()"
        [appBoundValue]="value()"
        (change)="entered.emit(box.checked)"
      />
      {{ label() }}
    </label>
  `,
  styles: ':host { display: flex; }',
})
export class TickBox {
  readonly label = input.required<string>();
  /**
   * Undefined shows as not ticked.
   */
  readonly value = input.required<boolean | undefined>();
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly entered = output<boolean>();
}
