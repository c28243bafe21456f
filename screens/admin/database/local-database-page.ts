import { Component, computed, DestroyRef, inject } from '@angular/core';
import type { DatabaseStatus, RestoreSelection } from '#common/database/maintenance';
import { UI_KIT } from '#screens/shared/ui-kit';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import { PinnedFeedback } from '#screens/shared/ui/pinned-feedback';
import { timeOrNever } from '../parts/maintenance';
import { EraseDialog } from './erase-dialog';
import { EraseStore } from './erase-store';
import { LocalDatabaseStore } from './local-database-store';
import { RestoreStore } from './restore-store';
import { RestoreView } from './restore-view';

@Component({
  selector: 'app-local-database-page',
  imports: [UI_KIT, EraseDialog, FactList, PinnedFeedback, RestoreView],
  providers: [EraseStore, RestoreStore],
  templateUrl: './local-database-page.html',
  host: { class: 'om-page om-page--narrow' },
})
export class LocalDatabasePage {
  protected readonly store = inject(LocalDatabaseStore);
  protected readonly erase = inject(EraseStore);
  protected readonly restore = inject(RestoreStore);
  protected readonly locked = computed(() => this.store.actions.active() || !this.store.canMaintain());

  constructor() {
    void this.store.open();
    inject(DestroyRef).onDestroy(() => this.store.close());
  }

  protected statusFacts(status: DatabaseStatus): Fact[] {
    const foreignKeys = status.foreignKeysEnabled ? 'Enabled' : 'Disabled';
    return [
      { label: 'Environment', value: status.environment },
      { label: 'Status', value: status.initialized ? 'Initialized' : 'Not initialized' },
      { label: 'Database Path', value: status.databasePath, code: true, wide: true },
      { label: 'Location', value: status.isCustomLocation ? 'Custom' : 'Default' },
      { label: 'Default Path', value: status.defaultDatabasePath, code: true, wide: true },
      { label: 'Database Version', value: status.databaseVersion },
      { label: 'Journal Mode', value: status.journalMode },
      { label: 'Foreign Keys', value: status.foreignKeysEnabled === null ? null : foreignKeys },
    ];
  }

  protected backupFacts({ fileName, metadata }: RestoreSelection): Fact[] {
    return [
      { label: 'Backup', value: fileName, wide: true },
      { label: 'Shop', value: metadata.shopName || 'Unknown' },
      { label: 'Shop Code', value: metadata.shopCode || 'Unknown' },
      { label: 'Created', value: timeOrNever(metadata.createdAt) },
      { label: 'Database Version', value: metadata.databaseVersion },
    ];
  }
}
