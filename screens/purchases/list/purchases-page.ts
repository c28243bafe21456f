import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { Purchase } from '#common/purchases/purchase';
import { AmountPipe } from '#screens/shared/format/amount-pipes';
import { UI_KIT } from '#screens/shared/ui-kit';
import { StatusTag } from '../controls/status-tag';
import { PurchaseListStore } from './purchase-list-store';

@Component({
  selector: 'app-purchases-page',
  imports: [UI_KIT, AmountPipe, RouterLink, StatusTag],
  providers: [PurchaseListStore],
  templateUrl: './purchases-page.html',
  styles: 'app-virtual-table { --om-cell-inset: var(--om-space-2); }',
  host: { class: 'om-page om-page--fill' },
})
export class PurchasesPage {
  protected readonly store = inject(PurchaseListStore);

  constructor() {
    void this.store.refresh();
  }

  protected hasSharedBarcode(purchase: Purchase): boolean {
    return purchase.items.some((item) => item.sharedBarcode);
  }
}
