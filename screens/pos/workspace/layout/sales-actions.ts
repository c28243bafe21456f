import { Component, computed, inject } from '@angular/core';
import { type CommandName, TillCommands } from '../commands/till-commands';
import { Counter } from '../frame/counter';
import { ActionBar } from './action-bar';

const BUTTONS: CommandName[] = [
  'CUSTOMER',
  'DISCOUNT',
  'EXCHANGE',
  'INVENTORY_CHECK',
  'ATTENDANCE',
  'PAYMENT',
  'CREATE_BILL',
  'CASH_MOVEMENT',
  'REMOVE',
  'REPRINT',
  'EDIT_BILL',
  'CANCEL_BILL',
];

/** The action bar of the counters that make bills. */
@Component({
  selector: 'app-sales-actions',
  imports: [ActionBar],
  template: '<app-action-bar [actions]="buttons()" />',
})
export class SalesActions {
  private readonly counter = inject(Counter);
  private readonly commands = inject(TillCommands);

  protected readonly buttons = computed(() => [
    { ...this.commands.button('NEW_BILL'), label: `New Bill (${this.counter.completedBillCount()})` },
    ...BUTTONS.map((name) => this.commands.button(name)),
  ]);
}
