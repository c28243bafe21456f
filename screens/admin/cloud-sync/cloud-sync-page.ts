import { Component, inject } from '@angular/core';
import { shownCloudState } from '#common/network/infrastructure-status';
import { UI_KIT } from '#screens/shared/ui-kit';
import { FactList } from '#screens/shared/ui/fact-list';
import { PinnedFeedback } from '#screens/shared/ui/pinned-feedback';
import { timeOrNever } from '../parts/maintenance';
import { BusinessSyncCard } from './business-sync-card';
import { CloudSyncStore } from './cloud-sync-store';
import { MultiSystemCard } from './multi-system-card';
import { bootstrapFacts, identityFacts, ownershipFacts } from './status-facts';

@Component({
  selector: 'app-cloud-sync-page',
  imports: [UI_KIT, BusinessSyncCard, FactList, MultiSystemCard, PinnedFeedback],
  providers: [CloudSyncStore],
  templateUrl: './cloud-sync-page.html',
  styleUrl: './cloud-sync-page.css',
  host: { class: 'om-page om-page--narrow' },
})
export class CloudSyncPage {
  protected readonly store = inject(CloudSyncStore);
  protected readonly cloudLabel = {
    ONLINE: 'Connected',
    OFFLINE: 'Offline / waiting',
    VIA_HOST: 'Via Main / Host',
    NOT_CONFIGURED: 'Ready',
  };
  protected readonly cloudState = shownCloudState;
  protected readonly date = timeOrNever;
  protected readonly identityFacts = identityFacts;
  protected readonly bootstrapFacts = bootstrapFacts;
  protected readonly ownershipFacts = ownershipFacts;

  constructor() {
    void this.store.load();
  }
}
