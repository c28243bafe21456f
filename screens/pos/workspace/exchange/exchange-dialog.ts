import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { TypedText } from '../controls/typed-text';
import { Counter } from '../frame/counter';
import { ExchangeFlow } from './exchange-flow';
import { ItemReturn } from './item-return';
import { ReturnChoices } from './return-choices';
import { ReturnPane } from './return-pane';

@Component({
  selector: 'app-exchange-dialog',
  imports: [UI_KIT, ReturnPane, TypedText],
  templateUrl: './exchange-dialog.html',
  styles: '.om-tabs { margin-top: calc(-1 * var(--om-space-4)); }',
})
export class ExchangeDialog {
  protected readonly exchange = inject(ExchangeFlow);
  protected readonly itemReturn = inject(ItemReturn);
  protected readonly choices = inject(ReturnChoices);
  protected readonly counter = inject(Counter);
  protected readonly bill = inject(PosWorkspaceStore).activeSession;
}
