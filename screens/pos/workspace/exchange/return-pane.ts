import { Component, inject } from '@angular/core';
import { MOST_EXCHANGE_CANDIDATES } from '#common/sales/exchange';
import { NO_VALUE } from '#screens/shared/format/numbers';
import { UI_KIT } from '#screens/shared/ui-kit';
import { KeepInView } from '../controls/keep-in-view';
import { TypedText } from '../controls/typed-text';
import { ItemReturn } from './item-return';
import { ReturnChoices } from './return-choices';
import { ReturnLines } from './return-lines';

@Component({
  selector: 'app-return-pane',
  imports: [UI_KIT, KeepInView, ReturnLines, TypedText],
  templateUrl: './return-pane.html',
  styleUrl: './return-pane.css',
  host: { class: 'om-stack om-gap-3' },
})
export class ReturnPane {
  protected readonly itemReturn = inject(ItemReturn);
  protected readonly choices = inject(ReturnChoices);
  protected readonly mostCandidates = MOST_EXCHANGE_CANDIDATES;

  protected formatExchangeDateTime(moment: number): string {
    return moment > 0
      ? new Date(moment).toLocaleString('en-IN', { dateStyle: 'medium', timeStyle: 'short' })
      : NO_VALUE;
  }
}
