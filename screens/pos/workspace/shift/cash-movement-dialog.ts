import { Component, computed, inject } from '@angular/core';
import type { CashDirection } from '#common/sales/cash-session';
import { FactList } from '#screens/shared/ui/fact-list';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { Option } from '#screens/shared/ui/option';
import { TypedText } from '../controls/typed-text';
import { CashMovementFlow } from './cash-movement-flow';

@Component({
  selector: 'app-cash-movement-dialog',
  imports: [UI_KIT, FactList, TypedText],
  templateUrl: './cash-movement-dialog.html',
  styles: `
    app-segmented {
      width: 100%;
    }
    .amount {
      font-size: var(--om-text-3xl);
      font-weight: 700;
    }
  `,
})
export class CashMovementDialog {
  protected readonly movement = inject(CashMovementFlow);
  protected readonly facts = computed(() => [
    { label: 'Reason', value: this.movement.cashMovementReason() },
    {
      label: 'Effect',
      value: `${this.movement.cashMovementDirection() === 'IN' ? 'Adds to' : 'Reduces'} expected closing cash`,
    },
  ]);
  protected readonly directions: Option<CashDirection>[] = [
    { value: 'OUT', label: 'Cash Out', icon: 'box-arrow-up' },
    { value: 'IN', label: 'Cash In', icon: 'box-arrow-in-down' },
  ];
}
