/*
 * Shows typed options in a native select and reports the chosen one to the owner. The component
 * holds no choice of its own: `entered` announces a pick, and the list goes back to whatever
 * `value` says at the next render.
 */
import { booleanAttribute, Component, input, output } from '@angular/core';
import { Field } from '#screens/shared/ui/field';
import type { Option } from '#screens/shared/ui/option';
import { BoundValue } from './bound-value';

/** A labelled drop-down list. A value that is not among the options shows as empty. */
@Component({
  selector: 'app-choice-box',
  imports: [BoundValue, Field],
  template: `
    <app-field [label]="label()" [required]="required()">
      <select #list class="om-input" [appBoundValue]="value()" (change)="choose(list.selectedIndex)">
        @for (option of options(); track option.value) {
          <option [value]="option.value">{{ option.label }}</option>
        }
      </select>
    </app-field>
  `,
})
export class ChoiceBox<Value extends string | number | boolean> {
  readonly label = input.required<string>();
  readonly options = input.required<readonly Option<Value>[]>();
  readonly value = input.required<Value | null | undefined>();
  readonly required = input(false, { transform: booleanAttribute });
  readonly entered = output<Value>();

  protected choose(index: number): void {
    // Looking up by position keeps the type of the value, since the select itself knows only text:
    // 300 is emitted as a number, not as '300'. The index is -1 when nothing is selected, which
    // finds no option and emits nothing.
    const option = this.options()[index];
    if (option) {
      this.entered.emit(option.value);
    }
  }
}
