/*
 * Lets the user choose how this computer takes part in the shop. The page provides its own
 * InstallationModeStore, offers the fixed options to the template and starts the load at once; if
 * a mode is already saved, that load leads on to the dashboard without a choice being made.
 */
import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { Brand } from '#screens/shared/ui/brand';
import { Button } from '#screens/shared/ui/button';
import { FeedbackBanners } from '#screens/shared/ui/feedback-banners';
import { Field } from '#screens/shared/ui/field';
import { Icon } from '#screens/shared/ui/icon';
import { INSTALLATION_MODE_OPTIONS } from './installation-mode-options';
import { InstallationModeStore } from './installation-mode-store';
import { SignInFrame } from './sign-in-frame';

@Component({
  selector: 'app-installation-mode-page',
  imports: [Brand, Button, FeedbackBanners, Field, FormsModule, Icon, SignInFrame],
  providers: [InstallationModeStore],
  templateUrl: './installation-mode-page.html',
  styleUrl: './installation-mode-page.css',
})
export class InstallationModePage {
  protected readonly store = inject(InstallationModeStore);
  protected readonly options = INSTALLATION_MODE_OPTIONS;

  constructor() {
    void this.store.load();
  }
}
