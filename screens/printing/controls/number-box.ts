import { booleanAttribute, Component, input, output } from '@angular/core';
import { Field } from '#screens/shared/ui/field';
import { BoundValue } from './bound-value';

/**
 * A labelled number of the printing forms, null when emptied. Unlike `app-number-field` it steps with the arrow keys, and
 * goes back to its owner's value when an entry is refused. `entered` reports every keystroke and `settled` the finished
 * entry. The bounds only steer the stepping keys.
 */
@Component({
  selector: 'app-number-box',
  imports: [BoundValue, Field],
  template: `
    <app-field [label]="label()" [hint]="hint()">
      <div class="om-input-group">
        <input
          #box
          type="number"
          data-steps
          [attr.min]="min()"
          [attr.max]="max()"
          [attr.step]="step()"
          [readOnly]="readonly()"
          [disabled]="disabled()"
          [appBoundValue]="value()"
          (input)="entered.emit(numberIn(box))"
          (change)="settled.emit(numberIn(box))"
        />
        @if (unit()) {
          <span class="om-small">{{ unit() }}</span>
        }
      </div>
    </app-field>
  `,
  styles: '.om-input-group:has([readonly]) { background: var(--om-surface-muted); }',
})
export class NumberBox {
  readonly label = input.required<string>();
  readonly value = input.required<number | null | undefined>();
  readonly unit = input('');
  readonly hint = input<string>();
  readonly min = input<string | number>();
  readonly max = input<string | number>();
  readonly step = input<string | number>();
  readonly readonly = input(false);
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly entered = output<number | null>();
  readonly settled = output<number | null>();

  protected numberIn(box: HTMLInputElement): number | null {
    return box.value === '' ? null : box.valueAsNumber;
  }
}
