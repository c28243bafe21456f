import { Component, input } from '@angular/core';
import { NO_VALUE } from '../format/numbers';
import type { Tone } from './tone';

export interface Fact {
  label: string;
  /** An empty one shows as a dash. */
  value: string | number | null | undefined;
  /** An id, a barcode or a path. */
  code?: boolean;
  /** Shown as a tag of this tone. */
  tag?: Tone;
  /** Stands below a rule, as the sum of the lines above it. */
  total?: boolean;
  /** Takes a row of its own. */
  wide?: boolean;
  /** Tells of a failure. */
  alert?: boolean;
}

/** Labelled values, in columns or one a line. */
@Component({
  selector: 'app-fact-list',
  template: `
    <dl [class]="layout() === 'columns' ? 'om-facts' : 'om-summary'">
      @for (fact of facts(); track $index) {
        <div [class.om-span-all]="fact.wide" [class.om-summary-total]="fact.total">
          <dt>{{ fact.label }}</dt>
          <dd [class.om-code]="fact.code" [class.om-tag]="fact.tag" [attr.data-tone]="fact.tag">
            <span [class.om-text-danger]="fact.alert" [attr.role]="fact.alert ? 'alert' : null">{{ shown(fact) }}</span>
          </dd>
        </div>
      }
    </dl>
  `,
  styles: ':host { display: block; } dt { flex: none; } span { white-space: pre-line; }',
})
export class FactList {
  readonly facts = input.required<readonly Fact[]>();
  readonly layout = input<'columns' | 'lines'>('columns');

  protected shown({ value }: Fact): string | number {
    return value === '' ? NO_VALUE : (value ?? NO_VALUE);
  }
}
