import { Component, computed, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { SaleDetailsStore } from './sale-details-store';
import { exactTime, paymentBreakdown } from './sale-texts';

/** The payment of a bill beside what is known of the bill itself. */
@Component({
  selector: 'app-sale-facts-panels',
  imports: [UI_KIT],
  templateUrl: './sale-facts-panels.html',
  styles: 'dd > button { margin: -6px -6px -6px 2px; vertical-align: -1px; }',
  host: { class: 'om-grid om-grid--2' },
})
export class SaleFactsPanels {
  protected readonly store = inject(SaleDetailsStore);
  protected readonly breakdown = computed(() => paymentBreakdown(this.store.payment()));
  protected readonly exactTime = exactTime;
}
