/*
 * Holds together the billing screen: tabs, scan bar, cart, preview and action bar. Everything
 * follows the active session of the store, so switching tabs changes the amounts and button states
 * without extra calls. A timer moves the displayed time on its own.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Timer } from '#screens/shared/state/timer';
import { UI_KIT } from '#screens/shared/ui-kit';
import { BillFigures } from '../bills/bill-figures';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { CartGrid } from '../cart/cart-grid';
import { type CommandName, TillCommands } from '../commands/till-commands';
import { Counter } from '../frame/counter';
import { ScanBar } from '../scanning/scan-bar';
import { ActionBar } from './action-bar';
import { BillPreview } from './bill-preview';
import { BillTabs } from './bill-tabs';
import { ShortcutList } from './shortcut-list';
import { StatusStrip } from './status-strip';
import { TillHeader } from './till-header';

/**
 * Ten seconds bound how late the shown time can run: a new minute appears at most about that long
 * after it began.
 */
const CLOCK_TICK_MS = 10_000;

/** The screen of the counters that make bills. */
@Component({
  selector: 'app-sales-workspace',
  imports: [UI_KIT, ActionBar, BillPreview, BillTabs, CartGrid, ScanBar, ShortcutList, StatusStrip, TillHeader],
  templateUrl: './sales-workspace.html',
  styleUrl: './counter-layout.css',
  host: { role: 'region', 'aria-label': 'Sales workspace' },
})
export class SalesWorkspace {
  private readonly counter = inject(Counter);
  private readonly commands = inject(TillCommands);

  protected readonly store = inject(PosWorkspaceStore);
  /**
   * This is the store's signal itself, not a snapshot, so it keeps pointing at whichever bill is
   * active.
   */
  protected readonly bill = this.store.activeSession;
  protected readonly figures = inject(BillFigures);
  protected readonly now = signal(new Date());
  /**
   * Brings live figures into the field names of a booked bill, which lets the preview treat both
   * alike. Totals come from the figures service, the two exchange amounts from the session.
   */
  protected readonly amounts = computed(() => ({
    subtotal: this.figures.totals().subtotal,
    discount_total: this.figures.totals().discountAmount,
    cash_return_amount: this.bill().returnCashAmount,
    exchange_credit_amount: this.bill().exchangeCreditAmount,
    tax_amount: this.figures.totals().taxAmount,
  }));
  /**
   * Recomputed when the bill count or the selected row changes; the overrides after each spread
   * replace the command's own label or disabled state.
   */
  protected readonly buttons = computed(() => [
    { ...this.commands.button('NEW_BILL'), label: `New Bill (${this.counter.completedBillCount()})` },
    ...this.buttonsOf('CUSTOMER', 'DISCOUNT', 'EXCHANGE', 'INVENTORY_CHECK', 'ATTENDANCE'),
    ...this.buttonsOf('PAYMENT', 'CREATE_BILL', 'CASH_MOVEMENT'),
    { ...this.commands.button('REMOVE'), disabled: this.bill().selectedRowId === null },
    ...this.buttonsOf('REPRINT', 'EDIT_BILL', 'CANCEL_BILL'),
  ]);

  constructor() {
    // A new Date object is set on each tick, because a signal notifies by comparing references and
    // would miss a changed old one.
    new Timer().every(CLOCK_TICK_MS, () => this.now.set(new Date()));
  }

  private buttonsOf(...names: CommandName[]) {
    return names.map((name) => this.commands.button(name));
  }
}
