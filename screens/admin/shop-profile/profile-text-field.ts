/*
 * Draws one text field of the shop profile, with its label, limits and message taken from the
 * TEXT_FIELDS entry for its name. Typing, leaving the field and pressing Enter go straight to the
 * ProfileFormStore of the surrounding page, and the value and the error come back from there, so
 * the component keeps no state of its own.
 */
import { Component, computed, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { Field } from '#screens/shared/ui/field';
import { TEXT_FIELDS, type TextFieldName } from './profile-fields';
import { ProfileFormStore } from './profile-form-store';

@Component({
  selector: 'app-profile-text-field',
  imports: [Field, FormsModule],
  template: `
    @let wrong = store.isMarkedWrong(name());
    <app-field
      [label]="field().label"
      [required]="field().required"
      [invalid]="wrong"
      [error]="wrong ? field().message : null"
    >
      <input
        class="om-input"
        [class.capitals]="field().capitals"
        [attr.maxlength]="field().capitals ? field().longest : null"
        [placeholder]="field().placeholder ?? ''"
        [disabled]="!store.canWrite()"
        [ngModel]="store.values()[name()]"
        (ngModelChange)="store.change(name(), $event)"
        (blur)="store.touch(name())"
        (keydown.enter)="store.save()"
      />
    </app-field>
  `,
  styles: '.capitals { text-transform: uppercase; }',
})
export class ProfileTextField {
  readonly name = input.required<TextFieldName>();

  protected readonly store = inject(ProfileFormStore);
  /**
   * Follows the name input, so another name switches label, checks and message together.
   */
  protected readonly field = computed(() => TEXT_FIELDS[this.name()]);
}
