import { Component, inject, viewChild } from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import type { Purchase } from '#common/purchases/purchase';
import { AmountPipe } from '#screens/shared/format/amount-pipes';
import { injectPlaceInHistory } from '#screens/shared/state/place-in-history';
import { VirtualTable } from '#screens/shared/table/virtual-table';
import { UI_KIT } from '#screens/shared/ui-kit';
import { injectAfterRender } from '#screens/shared/ui/focus';
import { StatusTag } from '../controls/status-tag';
import { PurchaseListStore } from './purchase-list-store';

const ROWS_BELOW_VISITED = 5;

@Component({
  selector: 'app-purchases-page',
  imports: [UI_KIT, AmountPipe, RouterLink, StatusTag],
  providers: [PurchaseListStore],
  templateUrl: './purchases-page.html',
  styles: 'app-virtual-table { --om-cell-inset: var(--om-space-2); }',
  host: { class: 'om-page om-page--fill' },
})
export class PurchasesPage {
  private readonly router = inject(Router);
  private readonly keepPlace = injectPlaceInHistory();
  private readonly afterRender = injectAfterRender();
  private readonly table = viewChild.required<VirtualTable<Purchase>>(VirtualTable);

  protected readonly store = inject(PurchaseListStore);

  constructor() {
    void this.load(inject(ActivatedRoute).snapshot.queryParamMap.get('row'));
  }

  protected open({ id }: Purchase, ...path: string[]): void {
    this.keepPlace({ row: id });
    void this.router.navigate(['/purchases', id, ...path]);
  }

  protected hasSharedBarcode(purchase: Purchase): boolean {
    return purchase.items.some((item) => item.sharedBarcode);
  }

  /** A visit to a purchase comes back to it, and shows the next ones below it. */
  private async load(visitedId: string | null): Promise<void> {
    await this.store.refresh();
    const position = visitedId ? await this.store.find(visitedId) : -1;
    if (position >= 0) {
      const last = this.store.purchases().length - 1;
      this.afterRender(() => this.table().scrollToIndex(Math.min(position + ROWS_BELOW_VISITED, last)));
    }
  }
}
