/*
 * Shows the keypad for the person it is given, and picks the heading and text that fit what
 * PinLoginStore expects next. The digits and the stage of a new PIN live in that store, which the
 * login page provides, so the panel only derives its initials and prompt from them and from the
 * person.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { LoginCandidate } from '#common/staff/employee';
import { initialsOf } from '#screens/shared/format/initials';
import { PinPad } from '#screens/shared/ui/pin-pad';
import { PinLoginStore } from './pin-login-store';

const CONFIRM_PROMPT = { heading: 'Confirm your PIN', text: 'Enter the same 4 digit PIN again to confirm.' };
const RESET_PROMPT = {
  heading: 'Create a new PIN',
  text: 'Your PIN was reset by Ormida Admin. Create a new 4 digit PIN to continue.',
};
const ADMINISTRATOR_PROMPT = {
  heading: 'Set your Administrator PIN',
  text: 'Create your 4 digit PIN to continue with Administrator access.',
};

/** The chosen person's keypad, to sign in or to create a PIN first. */
@Component({
  selector: 'app-pin-entry-panel',
  imports: [PinPad],
  templateUrl: './pin-entry-panel.html',
  styleUrl: './pin-entry-panel.css',
  host: { class: 'om-stack om-gap-3' },
})
export class PinEntryPanel {
  readonly person = input.required<LoginCandidate>();

  protected readonly store = inject(PinLoginStore);
  protected readonly initials = computed(() => initialsOf(this.person().name, ''));
  /**
   * Null means an ordinary sign-in. The confirmation is tested first, because it reads the same
   * after a reset as for a new administrator.
   */
  protected readonly setupPrompt = computed(() => {
    if (!this.store.needsPinSetup()) {
      return null;
    }
    if (this.store.newPin.setupStage() === 'CONFIRM') {
      return CONFIRM_PROMPT;
    }
    return this.person().pinResetRequired ? RESET_PROMPT : ADMINISTRATOR_PROMPT;
  });
}
