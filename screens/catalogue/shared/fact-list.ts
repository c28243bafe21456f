import { Component, input } from '@angular/core';
import { NO_VALUE } from '#screens/shared/format/numbers';

export type Fact = readonly [label: string, value: string | number | null];

/** Labelled values, in columns or, as a summary, one below the other. */
@Component({
  selector: 'app-fact-list',
  template: `
    <dl [class]="'om-' + look()">
      @for (fact of facts(); track $index) {
        <div>
          <dt>{{ fact[0] }}</dt>
          <dd>{{ fact[1] ?? noValue }}</dd>
        </div>
      }
    </dl>
  `,
  styles: ':host { --om-column-width: 156px; display: block; } .om-facts { row-gap: var(--om-space-4); }',
})
export class FactList {
  readonly facts = input.required<readonly Fact[]>();
  readonly look = input<'facts' | 'summary'>('facts');

  protected readonly noValue = NO_VALUE;
}
