import { Component, input } from '@angular/core';
import type { Tone } from '#screens/shared/ui/tone';

export interface Fact {
  label: string;
  value: string | number;
  /** Monospaced. */
  code?: boolean;
  /** Shown as a tag of this tone. */
  tag?: Tone;
}

/** Labelled values, in columns or one a line. */
@Component({
  selector: 'app-fact-list',
  template: `
    <dl [class]="layout() === 'columns' ? 'om-facts' : 'om-summary'">
      @for (fact of facts(); track fact.label) {
        <div>
          <dt>{{ fact.label }}</dt>
          <dd [class.om-code]="fact.code" [class.om-tag]="fact.tag" [attr.data-tone]="fact.tag">{{ fact.value }}</dd>
        </div>
      }
    </dl>
  `,
  styles: ':host { display: block; } dt { flex: none; }',
})
export class FactList {
  readonly facts = input.required<readonly Fact[]>();
  readonly layout = input<'columns' | 'lines'>('columns');
}
