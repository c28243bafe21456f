/*
 * Passes the image file picked on the logo card to ProfileFormStore, which checks it and puts it
 * into the form; nothing is stored until the form is saved.
 */
import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ProfileFormStore } from './profile-form-store';

@Component({
  selector: 'app-shop-logo-card',
  imports: [UI_KIT],
  templateUrl: './shop-logo-card.html',
  styleUrl: './shop-logo-card.css',
})
export class ShopLogoCard {
  protected readonly store = inject(ProfileFormStore);

  protected async choose(picker: HTMLInputElement): Promise<void> {
    const file = picker.files?.item(0);
    // Closing the picker without a choice leaves no file.
    if (file) {
      await this.store.chooseLogo(file);
    }
    // Otherwise picking the same file again would raise no event.
    picker.value = '';
  }
}
