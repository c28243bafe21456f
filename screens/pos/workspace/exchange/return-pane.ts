import { Component, inject } from '@angular/core';
import { type ExchangeEligibility, MOST_EXCHANGE_CANDIDATES } from '#common/sales/exchange';
import { NO_VALUE } from '#screens/shared/format/numbers';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import { UI_KIT } from '#screens/shared/ui-kit';
import { KeepInView } from '../controls/keep-in-view';
import { TypedText } from '../controls/typed-text';
import { ItemReturn } from './item-return';
import { ReturnChoices } from './return-choices';
import { ReturnLines } from './return-lines';

@Component({
  selector: 'app-return-pane',
  imports: [UI_KIT, FactList, KeepInView, ReturnLines, TypedText],
  templateUrl: './return-pane.html',
  styleUrl: './return-pane.css',
  host: { class: 'om-stack om-gap-3' },
})
export class ReturnPane {
  protected readonly itemReturn = inject(ItemReturn);
  protected readonly choices = inject(ReturnChoices);
  protected readonly mostCandidates = MOST_EXCHANGE_CANDIDATES;

  protected factsOf({ sale, exchangePeriodDays }: ExchangeEligibility): Fact[] {
    return [
      { label: 'Original Bill', value: sale.invoice_number, code: true },
      { label: 'Completed', value: this.formatExchangeDateTime(sale.completed_at) },
      { label: 'Policy', value: `${exchangePeriodDays} days` },
    ];
  }

  protected formatExchangeDateTime(moment: number): string {
    return moment > 0
      ? new Date(moment).toLocaleString('en-IN', { dateStyle: 'medium', timeStyle: 'short' })
      : NO_VALUE;
  }
}
