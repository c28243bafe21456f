import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { injectLeaveQuestion } from '#screens/shared/state/unsaved-work';
import { listenToWindowKeys } from '#screens/shared/ui/window-keys';
import { POS_SHORTCUT_ACTIONS } from './pos-shortcut-actions';
import { PosShortcutsStore } from './pos-shortcuts-store';

@Component({
  selector: 'app-pos-shortcuts',
  imports: [UI_KIT, RouterLink],
  providers: [PosShortcutsStore],
  templateUrl: './pos-shortcuts-page.html',
  styleUrl: './pos-shortcuts-page.css',
  host: { class: 'om-page om-page--narrow om-page--fill' },
})
export class PosShortcutsPage implements ConfirmsLeave {
  protected readonly store = inject(PosShortcutsStore);
  protected readonly actions = POS_SHORTCUT_ACTIONS;

  readonly confirmLeave = injectLeaveQuestion(() => this.store.isUnsaved());

  constructor() {
    listenToWindowKeys((event) => {
      if (this.store.recording()) {
        event.preventDefault();
        event.stopImmediatePropagation();
        this.store.captureShortcut(event.key);
      }
    });
    void this.store.load();
  }
}
