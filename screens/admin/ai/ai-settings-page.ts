import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { SecretInput } from '#screens/shared/ui/secret-input';
import { UI_KIT } from '#screens/shared/ui-kit';
import { AiSettingsStore } from './ai-settings-store';

@Component({
  selector: 'app-ai-settings',
  imports: [RouterLink, SecretInput, UI_KIT],
  providers: [AiSettingsStore],
  templateUrl: './ai-settings-page.html',
  styles: '.om-well { height: var(--om-control); padding-block: 0; }',
  host: { class: 'om-page om-page--narrow' },
})
export class AiSettingsPage {
  protected readonly store = inject(AiSettingsStore);

  constructor() {
    void this.store.refresh();
  }
}
