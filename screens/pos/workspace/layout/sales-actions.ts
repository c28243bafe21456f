/*
 * Supplies the action bar with its buttons in a fixed order, taken by name from the till commands.
 * The list is computed, so it follows the completed bill count and the row selected in the active
 * bill.
 */
import { Component, computed, inject } from '@angular/core';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { type CommandName, TillCommands } from '../commands/till-commands';
import { Counter } from '../frame/counter';
import { ActionBar } from './action-bar';

/** The action bar of the counters that make bills. */
@Component({
  selector: 'app-sales-actions',
  imports: [ActionBar],
  template: '<app-action-bar [actions]="buttons()" />',
})
export class SalesActions {
  private readonly store = inject(PosWorkspaceStore);
  private readonly counter = inject(Counter);
  private readonly commands = inject(TillCommands);

  /**
   * New Bill shows the count in its label, for example "New Bill (7)". Remove is disabled while no
   * row is selected; the null check keeps it enabled for falsy ids such as 0.
   */
  protected readonly buttons = computed(() => [
    { ...this.commands.button('NEW_BILL'), label: `New Bill (${this.counter.completedBillCount()})` },
    ...this.buttonsOf('CUSTOMER', 'DISCOUNT', 'EXCHANGE', 'INVENTORY_CHECK', 'ATTENDANCE'),
    ...this.buttonsOf('PAYMENT', 'CREATE_BILL', 'CASH_MOVEMENT'),
    { ...this.commands.button('REMOVE'), disabled: this.store.activeSession().selectedRowId === null },
    ...this.buttonsOf('REPRINT', 'EDIT_BILL', 'CANCEL_BILL'),
  ]);

  private buttonsOf(...names: CommandName[]) {
    return names.map((name) => this.commands.button(name));
  }
}
