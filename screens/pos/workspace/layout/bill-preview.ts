import { Component, computed, inject, input } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { ReceiptRow } from '../bills/submission';
import { AmountDisplay } from '../controls/amount-display';
import { Counter } from '../frame/counter';

/** The bill as its receipt will read. Its content is the summary above the amount payable. */
@Component({
  selector: 'app-bill-preview',
  imports: [UI_KIT, AmountDisplay],
  templateUrl: './bill-preview.html',
  styleUrl: './bill-preview.css',
  host: { class: 'om-card', role: 'region', '[attr.aria-label]': 'label()' },
})
export class BillPreview {
  private readonly counter = inject(Counter);

  readonly label = input.required<string>();
  readonly heading = input.required<string>();
  readonly mark = input('');
  readonly moment = input<Date>();
  readonly customer = input.required<string>();
  readonly rows = input.required<ReceiptRow[]>();
  readonly emptyText = input.required<string>();
  readonly payable = input.required<number>();

  protected readonly facts = computed(() =>
    [
      { name: 'Date', value: this.moment()?.toLocaleDateString('en-IN', { dateStyle: 'medium' }) },
      { name: 'Time', value: this.moment()?.toLocaleTimeString('en-IN', { timeStyle: 'short' }) },
      { name: 'Cashier', value: this.counter.currentUserName() },
      { name: 'Customer', value: this.customer() },
    ].filter((fact) => fact.value),
  );
}
