import { Component, computed, inject, input } from '@angular/core';
import type { SyncStatus } from '#common/sync/sync-status';
import { UI_KIT } from '#screens/shared/ui-kit';
import { FactList } from '#screens/shared/ui/fact-list';
import { CloudSyncStore } from './cloud-sync-store';
import { syncFacts } from './status-facts';

@Component({
  selector: 'app-business-sync-card',
  imports: [UI_KIT, FactList],
  templateUrl: './business-sync-card.html',
  styles: '.om-well { align-self: stretch; }',
})
export class BusinessSyncCard {
  readonly status = input.required<SyncStatus>();

  protected readonly store = inject(CloudSyncStore);
  protected readonly facts = computed(() => syncFacts(this.status()));
  protected readonly stations = [
    { name: 'Local SQLite', note: 'Products, suppliers, purchases, inventory, sales and supported business records' },
    { name: 'Secure connection', note: "Every request carries this computer's own credential" },
    { name: 'Ormida Cloud', note: 'Shop-scoped business data' },
  ];
}
