/*
 * Shows the first-run setup, where somebody either signs in as an existing shop user or creates
 * the first administrator. The page provides FirstRunSetupStore for itself and its forms and
 * starts the load when it is created; the store's loginState then tells which of the two applies.
 */
import { Component, inject } from '@angular/core';
import { Brand } from '#screens/shared/ui/brand';
import { Button } from '#screens/shared/ui/button';
import { EmptyState } from '#screens/shared/ui/empty-state';
import { FeedbackBanners } from '#screens/shared/ui/feedback-banners';
import { LoadingState } from '#screens/shared/ui/loading-state';
import { FirstAdministratorForm } from './first-administrator-form';
import { FirstRunSetupStore } from './first-run-setup-store';
import { ShopUserForm } from './shop-user-form';
import { SignInFrame } from './sign-in-frame';

@Component({
  selector: 'app-first-run-setup',
  imports: [
    Brand,
    Button,
    EmptyState,
    FeedbackBanners,
    FirstAdministratorForm,
    LoadingState,
    ShopUserForm,
    SignInFrame,
  ],
  providers: [FirstRunSetupStore],
  templateUrl: './first-run-setup-page.html',
  styleUrl: './first-run-setup-page.css',
})
export class FirstRunSetupPage {
  protected readonly store = inject(FirstRunSetupStore);

  constructor() {
    void this.store.load();
  }
}
