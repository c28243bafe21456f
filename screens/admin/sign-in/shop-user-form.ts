/*
 * Lets the user pick a shop user and enter a PIN for the first-run setup, whose state and sign-in
 * live in FirstRunSetupStore. The form itself only moves the focus, so that typing can go on after
 * a choice or an attempt.
 */
import { Component, type ElementRef, inject, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import type { ShopUser } from '#common/staff/shop-user';
import { Button } from '#screens/shared/ui/button';
import { Field } from '#screens/shared/ui/field';
import { focusAndSelect, injectAfterRender } from '#screens/shared/ui/focus';
import { FirstRunSetupStore } from './first-run-setup-store';
import { PinInput } from './pin-input';

@Component({
  selector: 'app-shop-user-form',
  imports: [Button, Field, FormsModule, PinInput],
  templateUrl: './shop-user-form.html',
  styles: '.om-choice { align-items: center; overflow-wrap: anywhere; }',
})
export class ShopUserForm {
  private readonly afterRender = injectAfterRender();
  private readonly pinField = viewChild.required<ElementRef<HTMLInputElement>>('pinField');

  protected readonly store = inject(FirstRunSetupStore);

  /**
   * Array.from splits by code point, so a character outside the basic plane is not cut in half. An
   * empty name gives an empty text.
   */
  protected firstCharacter({ name }: ShopUser): string {
    return Array.from(name).at(0) ?? '';
  }

  protected choose(user: ShopUser): void {
    this.store.choose(user);
    this.pinField().nativeElement.focus();
  }

  protected async submit(): Promise<void> {
    await this.store.signInUser();
    // The field lost the focus while it was disabled.
    this.afterRender(() => focusAndSelect(this.pinField().nativeElement));
  }
}
