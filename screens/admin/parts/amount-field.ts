import { booleanAttribute, Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { Field } from '#screens/shared/ui/field';

/** A labelled amount in rupees; null while the field is empty. */
@Component({
  selector: 'app-amount-field',
  imports: [Field, FormsModule],
  template: `
    <app-field [label]="label()" [required]="required()">
      <div class="om-input-group">
        <span>₹</span>
        <input
          type="number"
          class="om-num"
          [attr.min]="min()"
          step="0.01"
          [placeholder]="placeholder()"
          [disabled]="disabled()"
          [(ngModel)]="value"
        />
      </div>
    </app-field>
  `,
  styles: ':host { min-width: 0; }',
})
export class AmountField {
  readonly label = input.required<string>();
  readonly placeholder = input('');
  readonly min = input<number | null>(0);
  readonly required = input(false, { transform: booleanAttribute });
  readonly disabled = input(false);
  readonly value = model.required<number | null>();
}
