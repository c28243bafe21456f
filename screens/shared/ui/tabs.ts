import { Component, input, model } from '@angular/core';
import { Icon } from './icon';
import type { Option } from './option';

/** Switches between the views of one page. */
@Component({
  selector: 'app-tabs',
  imports: [Icon],
  template: `
    @for (option of options(); track option.value) {
      <button
        type="button"
        role="tab"
        [attr.aria-selected]="option.value === value()"
        [disabled]="option.disabled"
        (click)="value.set(option.value)"
      >
        @if (option.icon) {
          <app-icon [name]="option.icon" />
        }
        {{ option.label }}
        @if (option.note !== undefined) {
          <span class="om-tag">{{ option.note }}</span>
        }
      </button>
    }
  `,
  host: { class: 'om-tabs', role: 'tablist' },
})
export class Tabs<Value> {
  readonly options = input.required<readonly Option<Value>[]>();
  readonly value = model.required<Value>();
}
