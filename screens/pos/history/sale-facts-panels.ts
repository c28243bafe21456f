import { Component, computed, inject } from '@angular/core';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import { UI_KIT } from '#screens/shared/ui-kit';
import { SaleDetailsStore } from './sale-details-store';
import { exactTime, paymentBreakdown } from './sale-texts';

/** The payment of a bill beside what is known of the bill itself. */
@Component({
  selector: 'app-sale-facts-panels',
  imports: [UI_KIT, FactList],
  templateUrl: './sale-facts-panels.html',
  styles: 'dd > button { margin: -6px -6px -6px 2px; vertical-align: -1px; }',
  host: { class: 'om-grid om-grid--2' },
})
export class SaleFactsPanels {
  protected readonly store = inject(SaleDetailsStore);
  protected readonly breakdown = computed(() => paymentBreakdown(this.store.payment()));
  protected readonly exactTime = exactTime;
  protected readonly invoiceFacts = computed((): Fact[] => {
    const sale = this.store.sale();
    return [
      { label: 'Status', value: sale?.workflow_status },
      { label: 'Print Status', value: sale?.print_status },
      { label: 'Reprints', value: sale?.reprint_count ?? 0 },
      { label: 'Cashier', value: sale?.cashier },
      { label: 'User', value: sale?.user_id },
      { label: 'Device', value: sale?.device_id, code: true },
      { label: 'Created', value: exactTime(sale?.created_at) },
      { label: 'Completed', value: exactTime(sale?.delivered_at) },
    ];
  });
}
