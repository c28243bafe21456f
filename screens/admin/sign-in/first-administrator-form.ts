/*
 * Form for creating the shop's first administrator; it works on the FirstRunSetupStore of the page
 * around it, so the name and PINs typed here are what createAdministrator() reads.
 */
import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { Button } from '#screens/shared/ui/button';
import { Field } from '#screens/shared/ui/field';
import { Autofocus } from '#screens/shared/ui/focus';
import { FirstRunSetupStore } from './first-run-setup-store';
import { PinInput } from './pin-input';

@Component({
  selector: 'app-first-administrator-form',
  imports: [Autofocus, Button, Field, FormsModule, PinInput],
  templateUrl: './first-administrator-form.html',
})
export class FirstAdministratorForm {
  protected readonly store = inject(FirstRunSetupStore);
}
