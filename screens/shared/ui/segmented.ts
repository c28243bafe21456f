import { Component, input, model } from '@angular/core';
import { Icon } from './icon';
import type { Option } from './option';

/** A choice among a few values, all in view. */
@Component({
  selector: 'app-segmented',
  imports: [Icon],
  template: `
    @for (option of options(); track option.value) {
      <button
        type="button"
        [attr.aria-pressed]="option.value === value()"
        [disabled]="disabled() || option.disabled"
        (click)="value.set(option.value)"
      >
        @if (option.icon) {
          <app-icon [name]="option.icon" />
        }
        {{ option.label }}
        @if (option.note !== undefined) {
          <small class="om-muted">{{ option.note }}</small>
        }
      </button>
    }
  `,
  host: { class: 'om-segmented', role: 'group', '[attr.aria-label]': 'label()' },
})
export class Segmented<Value> {
  readonly options = input.required<readonly Option<Value>[]>();
  readonly value = model.required<Value>();
  readonly label = input.required<string>();
  readonly disabled = input(false);
}
