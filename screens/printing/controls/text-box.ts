/*
 * Passes each entry on as text, while `BoundValue` writes the owner's value back into the box once
 * typing has ended.
 */
import { booleanAttribute, Component, input, output } from '@angular/core';
import { Field } from '#screens/shared/ui/field';
import { BoundValue } from './bound-value';

/** A labelled line of text that reports every keystroke. */
@Component({
  selector: 'app-text-box',
  imports: [BoundValue, Field],
  template: `
    <app-field [label]="label()" [required]="required()">
      <input
        #box
        class="om-input"
        [disabled]="disabled()"
        [appBoundValue]="value()"
        (input)="entered.emit(box.value)"
      />
    </app-field>
  `,
})
export class TextBox {
  readonly label = input.required<string>();
  /**
   * Undefined shows as an empty box.
   */
  readonly value = input.required<string | undefined>();
  readonly required = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  /**
   * An emptied box reports an empty text, not null as `NumberBox` does.
   */
  readonly entered = output<string>();
}
