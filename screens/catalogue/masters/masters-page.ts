/*
 * Hosts the overview of master types and the drawer that manages them. The page provides
 * MasterCounts and MasterManagerStore itself, so the drawer below it shares the same store
 * instance and both are dropped with the page.
 */
import { Component, inject, signal } from '@angular/core';
import type { Master } from '#common/catalogue/master';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { MasterPicker } from '#screens/shared/masters/master-picker';
import { MASTER_TYPE_DEFINITIONS } from '#screens/shared/masters/master-type-definitions';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { injectLeaveQuestion } from '#screens/shared/state/unsaved-work';
import { UI_KIT } from '#screens/shared/ui-kit';
import { MasterCounts } from './master-counts';
import { MasterManager } from './master-manager';
import { MasterManagerStore } from './master-manager-store';

@Component({
  selector: 'app-masters-page',
  imports: [UI_KIT, MasterManager, MasterPicker],
  providers: [MasterCounts, MasterManagerStore],
  templateUrl: './masters-page.html',
  styleUrl: './masters-page.css',
  host: { class: 'om-page' },
})
export class MastersPage implements ConfirmsLeave {
  protected readonly definitions = MASTER_TYPE_DEFINITIONS;
  protected readonly counts = inject(MasterCounts);
  protected readonly manager = inject(MasterManagerStore);
  protected readonly selectedBrand = signal<Master | null>(null);

  /**
   * Public because ConfirmsLeave demands it of the page. The check is handed over as a function,
   * so it can be run against the state of the moment and not that of construction.
   */
  readonly confirmLeave = injectLeaveQuestion(() => this.manager.isUnsaved());

  constructor() {
    inject(LayoutPreferenceService).setLayoutMode('STANDARD');
    // A constructor cannot await, so the page is built before the counts have arrived.
    void this.counts.loadCounts();
  }
}
