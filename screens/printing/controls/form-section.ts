import { Component, input } from '@angular/core';

/** A headed group of controls in two columns, or in `--columns`. Sections that follow each other are parted by a hairline. */
@Component({
  selector: 'app-form-section',
  template: `
    <h3 class="om-eyebrow">{{ heading() }}</h3>
    <div class="om-grid om-gap-3"><ng-content /></div>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--om-space-2);
      margin-top: -1px;
      padding: var(--om-space-3) var(--om-space-4) var(--om-space-4);
      border-top: 1px solid var(--om-border);
    }
    .om-grid {
      grid-template-columns: repeat(var(--columns, 2), minmax(0, 1fr));
      align-items: end;
    }
  `,
  host: { role: 'group', '[attr.aria-label]': 'heading()' },
})
export class FormSection {
  readonly heading = input.required<string>();
}
