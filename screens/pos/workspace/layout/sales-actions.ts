import { Component, computed, inject } from '@angular/core';
import type { PosAction } from '#common/sales/pos-shortcuts';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { LineEditing } from '../cart/line-editing';
import { BillingCounter } from '../counters/billing-counter';
import { Counter } from '../frame/counter';
import { TillActions } from '../keyboard/till-actions';
import { CashMovementFlow } from '../shift/cash-movement-flow';
import { TillAttendance } from '../side-tasks/till-attendance';
import { ActionBar, type BarAction } from './action-bar';
import { attendanceButton, configuredButton } from './action-buttons';

/** The action bar of the counters that make bills. */
@Component({
  selector: 'app-sales-actions',
  imports: [ActionBar],
  template: '<app-action-bar [actions]="buttons()" />',
})
export class SalesActions {
  private readonly store = inject(PosWorkspaceStore);
  private readonly counter = inject(Counter);
  private readonly actions = inject(TillActions);
  private readonly billing = inject(BillingCounter);
  private readonly editing = inject(LineEditing);
  private readonly movement = inject(CashMovementFlow);
  private readonly attendance = inject(TillAttendance);

  protected readonly buttons = computed((): BarAction[] => [
    this.button('NEW_BILL', `New Bill (${this.counter.completedBillCount()})`),
    this.button('CUSTOMER', 'Customer'),
    this.button('DISCOUNT', 'Discount'),
    this.button('EXCHANGE', 'Exchange'),
    this.button('INVENTORY_CHECK', 'Inventory Check'),
    attendanceButton(this.attendance),
    this.counter.workspaceMode() === 'GENERAL' ? this.button('PAYMENT', 'Payment') : this.createBillButton(),
    {
      label: 'Cash Movement',
      icon: 'cash-stack',
      shown: this.counter.cashSessionRequired() && this.counter.canAction('POS_CASH_MOVEMENT'),
      run: () => this.movement.openCashMovement(),
    },
    {
      label: 'Remove',
      icon: 'trash3',
      key: 'Del',
      disabled: !this.store.selectedLine(),
      run: () => this.editing.requestRemoveSelected(),
    },
    this.button('REPRINT', 'Reprint'),
    this.button('EDIT_BILL', 'Edit Bill'),
    this.button('CANCEL_BILL', 'Cancel Bill'),
  ]);

  private button(action: PosAction, label: string): BarAction {
    return { ...configuredButton(this.actions, action, label), key: this.counter.shortcutLabel(action) };
  }

  private createBillButton(): BarAction {
    return {
      label: 'Create Bill',
      icon: 'send',
      key: 'Space',
      look: 'primary',
      run: () => this.billing.createPendingBill(),
    };
  }
}
