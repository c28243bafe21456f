import { Component, inject, input } from '@angular/core';
import type { ExchangeableLine } from '#common/sales/exchange';
import { MoneyPipe, OtherThanPipe } from '#screens/shared/format/pipes';
import { TypedText } from '../controls/typed-text';
import { ReturnChoices } from './return-choices';

@Component({
  selector: 'app-return-lines',
  imports: [MoneyPipe, OtherThanPipe, TypedText],
  templateUrl: './return-lines.html',
  styles: `
    :host {
      max-height: max(150px, 100vh - 500px);
    }
    input[type='number'] {
      width: 56px;
    }
  `,
  host: {
    class: 'om-table-frame om-table-frame--bordered',
    '[attr.tabindex]': 'choices.exchangeActiveItemId() ? null : 0',
  },
})
export class ReturnLines {
  protected readonly choices = inject(ReturnChoices);

  readonly lines = input.required<ExchangeableLine[]>();
}
