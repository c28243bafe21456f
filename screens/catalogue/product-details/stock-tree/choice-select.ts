import { Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import type { VariantChoice } from '../../shared/variant-choices';

/** A color or size by its id; the empty text stands for none. */
@Component({
  selector: 'app-choice-select',
  imports: [FormsModule],
  template: `
    <select class="om-input" [attr.aria-label]="label()" [disabled]="locked()" [(ngModel)]="value">
      <option value="">{{ noneText() }}</option>
      @for (choice of choices(); track choice.id) {
        <option [value]="choice.id">{{ choice.name }}</option>
      }
    </select>
  `,
})
export class ChoiceSelect {
  readonly choices = input.required<readonly VariantChoice[]>();
  readonly value = model.required<string>();
  readonly noneText = input('—');
  /** The accessible name, where no field labels it. */
  readonly label = input<string>();
  readonly locked = input(false);
}
