/*
 * Gives the login template the draft and the PIN length. The draft is the parent's own object, so
 * a change made here goes into the same save as the rest of the form.
 */
import { Component, input } from '@angular/core';
import { PIN_LENGTH } from '#common/staff/pin';
import { SecretInput } from '#screens/shared/ui/secret-input';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { EmployeeDraft } from './employee-draft';

@Component({
  selector: 'app-employee-login-card',
  imports: [SecretInput, UI_KIT],
  templateUrl: './employee-login-card.html',
})
export class EmployeeLoginCard {
  readonly draft = input.required<EmployeeDraft>();

  protected readonly pinLength = PIN_LENGTH;
}
