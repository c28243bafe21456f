/*
 * Lays out label and value pairs as a description list, with flags on each fact choosing its
 * width, its code style and its alert colour and role.
 */
import { Component, input } from '@angular/core';
import { NO_VALUE } from '#screens/shared/format/numbers';

export interface Fact {
  label: string;
  /**
   * Null, undefined and '' all show `NO_VALUE`; 0 is a value and is printed.
   */
  value: string | number | null | undefined;
  /** An id or a path. */
  code?: boolean;
  /** Takes a row of its own. */
  wide?: boolean;
  /** Tells of a failure. */
  alert?: boolean;
}

@Component({
  selector: 'app-fact-list',
  template: `
    <dl class="om-facts">
      @for (fact of facts(); track fact.label) {
        <div [class.om-span-all]="fact.wide">
          <dt>{{ fact.label }}</dt>
          <dd [class.om-code]="fact.code" [class.om-text-danger]="fact.alert">
            <span [attr.role]="fact.alert ? 'alert' : null">{{ fact.value === '' ? none : (fact.value ?? none) }}</span>
          </dd>
        </div>
      }
    </dl>
  `,
  styles: 'dd { white-space: pre-line; }',
})
export class FactList {
  /**
   * Rows are tracked by label, so two facts in one list must not share a label.
   */
  readonly facts = input.required<readonly Fact[]>();

  protected readonly none = NO_VALUE;
}
