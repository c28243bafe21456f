import { Component, computed, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { NO_VALUE } from '#screens/shared/format/numbers';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { UI_KIT } from '#screens/shared/ui-kit';
import { SaleDetailsStore } from './sale-details-store';
import { SaleExchangesPanel } from './sale-exchanges-panel';
import { SaleFactsPanels } from './sale-facts-panels';
import { SaleLinesPanel } from './sale-lines-panel';
import { SaleReprint } from './sale-reprint';
import { exactTime, statusTone } from './sale-texts';

@Component({
  selector: 'app-sale-details',
  imports: [UI_KIT, SaleExchangesPanel, SaleFactsPanels, SaleLinesPanel],
  providers: [SaleDetailsStore],
  templateUrl: './sale-details-page.html',
  styleUrl: './sale-details-page.css',
  host: { class: 'om-page' },
})
export class SaleDetailsPage {
  private readonly router = inject(Router);

  protected readonly store = inject(SaleDetailsStore);
  protected readonly reprints = inject(SaleReprint);
  protected readonly statusTone = statusTone;
  protected readonly origin = computed(() => {
    const sale = this.store.sale();
    const time = exactTime(sale?.completed_at ?? sale?.delivered_at ?? sale?.created_at);
    return `${time} · Cashier: ${sale?.cashier || NO_VALUE} · Terminal: ${sale?.device_id || NO_VALUE}`;
  });

  constructor() {
    const saleId = inject(ActivatedRoute).snapshot.paramMap.get('id');
    void this.store.load(saleId);
    readOnceConnected(
      () => !this.store.sale(),
      () => this.store.load(saleId),
    );
  }

  /** The query holds the filters of the sales history. */
  protected back(): void {
    void this.router.navigate(['/sales'], { queryParamsHandling: 'preserve' });
  }

  protected startExchange(): void {
    const exchange = this.store.sale()?.invoice_number;
    if (exchange && this.store.canExchange()) {
      void this.router.navigate(['/pos'], { queryParams: { exchange } });
    }
  }
}
