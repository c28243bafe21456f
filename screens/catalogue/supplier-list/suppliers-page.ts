import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { injectPlaceInHistory } from '#screens/shared/state/place-in-history';
import { UI_KIT } from '#screens/shared/ui-kit';
import { injectHandedMessage } from '../shared/handed-message';
import { RecordActions } from '../shared/record-actions';
import { SupplierBadge } from '../shared/supplier-badge';
import { SuppliersStore } from './suppliers-store';

@Component({
  selector: 'app-suppliers-page',
  imports: [UI_KIT, RecordActions, SupplierBadge],
  providers: [SuppliersStore],
  templateUrl: './suppliers-page.html',
  styles:
    '.rows { position: relative; } table { --om-cell-inset: var(--om-space-2); --om-row-height: 52px; min-width: 820px; }',
  host: { class: 'om-page om-page--fill' },
})
export class SuppliersPage {
  private readonly router = inject(Router);
  private readonly keepPlace = injectPlaceInHistory();

  protected readonly store = inject(SuppliersStore);

  constructor() {
    inject(LayoutPreferenceService).setLayoutMode('WORKSPACE');
    this.store.feedback.succeed(injectHandedMessage());
    void this.store.open(inject(ActivatedRoute).snapshot.queryParamMap);
  }

  protected open(...path: string[]): void {
    const queryParams = this.store.place();
    this.keepPlace(queryParams);
    void this.router.navigate(['/suppliers', ...path], { queryParams });
  }
}
