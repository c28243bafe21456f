import { Component, computed, inject } from '@angular/core';
import { formatMoney } from '#screens/shared/format/numbers';
import { FactList } from '#screens/shared/ui/fact-list';
import { UI_KIT } from '#screens/shared/ui-kit';
import { CashSessionService } from '../../clients/cash-session-service';
import { NoteCounter } from '../controls/note-counter';
import { TypedText } from '../controls/typed-text';
import { Counter } from '../frame/counter';
import { HostLink } from '../frame/host-link';
import { ShiftFlow } from './shift-flow';

@Component({
  selector: 'app-shift-dialog',
  imports: [UI_KIT, FactList, NoteCounter, TypedText],
  templateUrl: './shift-dialog.html',
})
export class ShiftDialog {
  private readonly state = inject(CashSessionService).status;

  protected readonly shift = inject(ShiftFlow);
  protected readonly hostLink = inject(HostLink);
  protected readonly settings = inject(Counter).posSettings;
  protected readonly isClosing = computed(() => this.shift.shiftDialog() === 'CLOSE');
  protected readonly tally = computed(() => {
    const [state, settings] = [this.state(), this.settings()];
    const lines = [
      { label: 'Opening Cash', value: formatMoney(state.openingCash), shown: settings.showOpeningCash },
      { label: 'Cash Sales', value: `+${formatMoney(state.cashSales)}`, shown: settings.showCashSales },
      { label: 'Cash In', value: `+${formatMoney(state.cashIn)}`, shown: settings.showCashIn },
      { label: 'Cash Out', value: `-${formatMoney(state.cashOut)}`, shown: settings.showCashOut },
      { label: 'Expected Cash', value: formatMoney(state.expectedCash), shown: settings.showExpectedCash },
    ];
    return this.isClosing() ? lines.filter((line) => line.shown) : [];
  });
}
