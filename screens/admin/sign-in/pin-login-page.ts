/*
 * Lets a person be chosen and a PIN be typed, on the screen or on the keyboard. The page provides
 * PinLoginStore, loads its list at once and passes window keys to the same store, so both ways of
 * typing share one entry. The shop's name is read separately, and a failure there does not hold up
 * the login.
 */
import { Component, computed, inject } from '@angular/core';
import { initialsOf } from '#screens/shared/format/initials';
import { ShopProfileStore } from '#screens/shared/session/shop-profile-store';
import { Banner } from '#screens/shared/ui/banner';
import { Brand } from '#screens/shared/ui/brand';
import { Button } from '#screens/shared/ui/button';
import { EmptyState } from '#screens/shared/ui/empty-state';
import { LoadingState } from '#screens/shared/ui/loading-state';
import { listenToWindowKeys } from '#screens/shared/ui/window-keys';
import { PinEntryPanel } from './pin-entry-panel';
import { PinLoginStore } from './pin-login-store';
import { SignInFrame } from './sign-in-frame';

@Component({
  selector: 'app-pin-login-page',
  imports: [Banner, Brand, Button, EmptyState, LoadingState, PinEntryPanel, SignInFrame],
  providers: [PinLoginStore],
  templateUrl: './pin-login-page.html',
  styleUrl: './pin-login-page.css',
})
export class PinLoginPage {
  private readonly profile = inject(ShopProfileStore);

  protected readonly store = inject(PinLoginStore);
  protected readonly shopName = computed(() => this.profile.profile()?.shopName || 'Ormida ERP');
  protected readonly initials = initialsOf;

  constructor() {
    listenToWindowKeys((event) => this.key(event));
    void this.store.load();
    // Until the core can read the profile, the product's name stands.
    this.profile.initialize().catch(() => undefined);
  }

  private key(event: KeyboardEvent): void {
    // Keys do nothing here until a person is selected.
    const step = this.store.selected() && this.stepOf(event.key);
    if (step) {
      // Also keeps Enter from pressing the keypad button that has the focus.
      event.preventDefault();
      step();
    }
  }

  /**
   * Returns the action instead of running it, so that key() can suppress the browser's own
   * handling for just the keys it uses.
   */
  private stepOf(key: string): (() => void) | undefined {
    switch (key) {
      case 'Backspace':
        return () => this.store.erase();
      case 'Enter':
        return () => void this.store.confirm();
      case 'Escape':
        return () => this.store.back();
      default:
        // The anchors allow exactly one digit: '5' matches, 'F5' does not.
        return /^\d$/.test(key) ? () => this.store.digit(key) : undefined;
    }
  }
}
