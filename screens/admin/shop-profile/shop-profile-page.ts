/*
 * Hosts the shop profile form and provides the one ProfileFormStore that the page, its text fields
 * and the logo card share. Creating the page starts the load and ties the save key to the same
 * save() that Enter in a text field calls.
 */
import { Component, inject } from '@angular/core';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { formatDay } from '#screens/shared/format/dates';
import { injectLeaveQuestion } from '#screens/shared/state/unsaved-work';
import { onSaveKey } from '#screens/shared/ui/save-key';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PinnedFeedback } from '#screens/shared/ui/pinned-feedback';
import { ProfileFormStore } from './profile-form-store';
import { ProfileTextField } from './profile-text-field';
import { ShopLogoCard } from './shop-logo-card';

@Component({
  selector: 'app-shop-profile-page',
  imports: [UI_KIT, PinnedFeedback, ProfileTextField, ShopLogoCard],
  providers: [ProfileFormStore],
  templateUrl: './shop-profile-page.html',
  styles: ':host { --om-column-width: 270px; }',
  host: { class: 'om-page om-page--narrow' },
})
export class ShopProfilePage implements ConfirmsLeave {
  protected readonly store = inject(ProfileFormStore);
  /**
   * Asks according to the store's present state, so a finished save ends the question.
   */
  readonly confirmLeave = injectLeaveQuestion(() => this.store.changed());

  /**
   * Index 0 gives January 2000 and index 11 December; the day defaults to the first.
   */
  protected readonly months = Array.from({ length: 12 }, (_, index) => formatDay(new Date(2000, index), 'MMMM'));

  constructor() {
    void this.store.load();
    onSaveKey(() => void this.store.save());
  }
}
