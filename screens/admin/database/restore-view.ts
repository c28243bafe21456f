import { CdkTrapFocus } from '@angular/cdk/a11y';
import { Component, inject, input } from '@angular/core';
import type { RestoreProgress } from '#common/database/maintenance';
import { Brand } from '#screens/shared/ui/brand';
import { listenToWindowKeys } from '#screens/shared/ui/window-keys';
import { UI_KIT } from '#screens/shared/ui-kit';
import { RestoreStore } from './restore-store';

/** Covers the whole window while the database is being replaced. */
@Component({
  selector: 'app-restore-view',
  imports: [UI_KIT, Brand, CdkTrapFocus],
  templateUrl: './restore-view.html',
  styleUrl: './restore-view.css',
  host: { class: 'om-centered', role: 'alert', 'aria-live': 'polite' },
})
export class RestoreView {
  readonly progress = input.required<RestoreProgress>();

  protected readonly store = inject(RestoreStore);
  protected readonly marks = { done: '✓', current: '⟳', pending: '○' };

  constructor() {
    // No shortcut may lead to another screen while there is no database.
    listenToWindowKeys((event) => event.stopPropagation());
  }
}
