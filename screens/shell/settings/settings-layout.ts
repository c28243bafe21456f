import { Component, computed, inject, signal } from '@angular/core';
import { RouterLink, RouterLinkActive, RouterOutlet } from '@angular/router';
import { AccessService } from '#screens/shared/access/access-service';
import { ModalStack } from '#screens/shared/dialogs/modal-stack';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { UI_KIT } from '#screens/shared/ui-kit';
import { listedSettingsEntries } from './settings-entries';

/** The frame of every settings page. */
@Component({
  selector: 'app-settings-layout',
  imports: [UI_KIT, RouterLink, RouterLinkActive, RouterOutlet],
  templateUrl: './settings-layout.html',
  styleUrl: './settings-layout.css',
})
export class SettingsLayoutComponent {
  private readonly access = inject(AccessService);

  protected readonly modals = inject(ModalStack);
  protected readonly searchText = signal('');
  protected readonly entries = computed(() => listedSettingsEntries(this.access, this.searchText()));

  constructor() {
    inject(LayoutPreferenceService).setLayoutMode('STANDARD');
    void this.access.load();
  }
}
