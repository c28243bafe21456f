/*
 * Shows the masters of the open type from MasterManagerStore, which it shares with whoever
 * provides it and which does the loading and the changes.
 */
import { Component, inject } from '@angular/core';
import { DEFAULT_SWATCH } from '#screens/shared/masters/master-type-definitions';
import { UI_KIT } from '#screens/shared/ui-kit';
import { RecordActions } from '../shared/record-actions';
import { MasterManagerStore } from './master-manager-store';

@Component({
  selector: 'app-master-list',
  imports: [UI_KIT, RecordActions],
  templateUrl: './master-list.html',
  styles: `
    li {
      padding: var(--om-space-2) var(--om-space-3);
    }
    .om-swatch {
      width: var(--om-space-6);
      height: var(--om-space-6);
    }
  `,
  host: { class: 'om-stack' },
})
export class MasterList {
  protected readonly store = inject(MasterManagerStore);
  /**
   * A template reaches only members of its class, hence this copy of the constant.
   */
  protected readonly defaultSwatch = DEFAULT_SWATCH;
}
