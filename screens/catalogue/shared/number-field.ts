import { booleanAttribute, Component, input, model } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';

/** A labelled amount or count. An emptied field holds null. */
@Component({
  selector: 'app-number-field',
  imports: [UI_KIT],
  template: `
    <app-field [label]="label()" [required]="required()" [invalid]="invalid()" [hint]="hint()">
      <div class="om-input-group">
        @if (unit() === '₹') {
          <span aria-hidden="true">₹</span>
        }
        <input
          type="number"
          class="om-num"
          [attr.min]="min()"
          [attr.max]="max()"
          [step]="unit() ? 0.01 : 1"
          [placeholder]="placeholder()"
          [readOnly]="readonly()"
          [(ngModel)]="value"
        />
        @if (unit() === '%') {
          <span aria-hidden="true">%</span>
        }
      </div>
    </app-field>
  `,
  styles: ':host { display: block; min-width: 0; }',
})
export class NumberField {
  readonly label = input.required<string>();
  readonly value = model.required<number | null>();
  /** A field without a unit counts in whole steps. */
  readonly unit = input<'₹' | '%'>();
  readonly min = input<number | null>(0);
  readonly max = input<number>();
  readonly hint = input<string>();
  readonly placeholder = input('');
  readonly invalid = input(false);
  readonly readonly = input(false);
  readonly required = input(false, { transform: booleanAttribute });
}
