import { computed, inject, Injectable } from '@angular/core';
import type { PosAction } from '#common/sales/pos-shortcuts';
import type { ActionCode } from '#common/staff/access-codes';
import type { ButtonLook } from '#screens/shared/ui/button';
import { OpenBills } from '../bills/open-bills';
import { BillAdjustment } from '../cart/bill-adjustment';
import { LineEditing } from '../cart/line-editing';
import { ManualEntry } from '../cart/manual-entry';
import { CompletedBillFlow } from '../completed-bills/completed-bill-flow';
import { BillingCounter } from '../counters/billing-counter';
import { ExchangeFlow } from '../exchange/exchange-flow';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { PaymentFlow } from '../payment/payment-flow';
import { SaleCompletion } from '../payment/sale-completion';
import { CashMovementFlow } from '../shift/cash-movement-flow';
import { InventoryCheck } from '../side-tasks/inventory-check';
import { TillAttendance } from '../side-tasks/till-attendance';

type TabCommand = 'NEW_TAB' | 'CLOSE_TAB' | 'NEXT_TAB' | 'PREVIOUS_TAB' | 'TAB_NUMBER';
export type CommandName = PosAction | TabCommand | 'ATTENDANCE' | 'REMOVE' | 'CREATE_BILL' | 'CASH_MOVEMENT';

export const TAB_NUMBER_KEY = 'Ctrl/Alt+1…9';

interface TillCommand {
  /** On its button, and in the row of key hints unless that has a shorter one. */
  label: string;
  hint?: string;
  icon?: string;
  look?: ButtonLook;
  /** The settings have those of the POS actions. */
  key?: string;
  right?: ActionCode;
  /** The cashier counter does not show the open bills. */
  needsBills?: boolean;
  isOffered?: () => boolean;
  run: (digit: number) => unknown;
}

export type CommandButton = ReturnType<TillCommands['button']>;

/** Everything that the till does at a key or a button, in the order of the key hints. */
@Injectable()
export class TillCommands {
  private readonly bills = inject(OpenBills);
  private readonly billing = inject(BillingCounter);
  private readonly editing = inject(LineEditing);
  private readonly manualEntry = inject(ManualEntry);
  private readonly adjustment = inject(BillAdjustment);
  private readonly exchange = inject(ExchangeFlow);
  private readonly payment = inject(PaymentFlow);
  private readonly completion = inject(SaleCompletion);
  private readonly completedBills = inject(CompletedBillFlow);
  private readonly inventory = inject(InventoryCheck);
  private readonly attendance = inject(TillAttendance);
  private readonly movement = inject(CashMovementFlow);
  private readonly counter = inject(Counter);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);

  private readonly commands: Record<CommandName, TillCommand> = {
    SCAN: { label: 'Scan Bill', hint: 'Scan', icon: 'upc-scan', run: () => this.focus.focusScan(true) },
    NEW_BILL: {
      label: 'New Bill',
      hint: 'New',
      icon: 'plus-lg',
      right: 'POS_NEW_BILL',
      needsBills: true,
      run: () => this.bills.createBill(),
    },
    CUSTOMER: { label: 'Customer', icon: 'person', right: 'POS_CUSTOMER', run: () => this.showLaterPhase('Customer') },
    EDIT_BILL: {
      label: 'Edit Bill',
      icon: 'pencil',
      right: 'POS_CANCEL_BILL',
      run: () => this.completedBills.openBillAction('EDIT'),
    },
    QUANTITY: { label: 'Qty', right: 'POS_QTY', needsBills: true, run: () => this.editing.beginQuantityEdit() },
    DISCOUNT: {
      label: 'Discount',
      icon: 'percent',
      right: 'POS_ADJUSTMENT',
      run: () => this.adjustment.openDiscount(),
    },
    EXCHANGE: {
      label: 'Exchange',
      icon: 'arrow-left-right',
      right: 'POS_EXCHANGE',
      run: () => this.exchange.openExchange(),
    },
    PAYMENT: {
      label: 'Payment',
      icon: 'wallet2',
      look: 'primary',
      right: 'POS_PAYMENT',
      run: () => this.payment.openPayment(),
    },
    INVENTORY_CHECK: {
      label: 'Inventory Check',
      hint: 'Inventory',
      icon: 'box-seam',
      right: 'POS_INVENTORY_CHECK',
      run: () => this.inventory.openInventoryCheck(),
    },
    REPRINT: {
      label: 'Reprint',
      icon: 'printer',
      right: 'POS_REPRINT',
      run: () => this.completion.reprintLastBill(),
    },
    CANCEL_BILL: {
      label: 'Cancel Bill',
      icon: 'x-circle',
      look: 'danger-outline',
      right: 'POS_CANCEL_BILL',
      run: () => this.completedBills.openBillAction('CANCEL'),
    },
    MANUAL_ITEM: { label: 'Manual item', needsBills: true, run: () => this.manualEntry.toggleManualEntry() },
    ATTENDANCE: {
      label: 'Attendance',
      icon: 'calendar-check',
      key: 'Ctrl+A',
      run: () => this.attendance.openAttendance(),
    },
    NEW_TAB: { label: 'New tab', key: 'Ctrl+T', needsBills: true, run: () => this.bills.createBill() },
    CLOSE_TAB: { label: 'Close tab', key: 'Ctrl+W', needsBills: true, run: () => this.bills.requestClose() },
    NEXT_TAB: { label: 'Next', key: 'Ctrl+Tab', needsBills: true, run: () => this.bills.cycle(1) },
    PREVIOUS_TAB: { label: 'Previous', key: 'Ctrl+Shift+Tab', needsBills: true, run: () => this.bills.cycle(-1) },
    TAB_NUMBER: {
      label: 'Bills',
      key: TAB_NUMBER_KEY,
      needsBills: true,
      run: (digit) => this.bills.switchToPosition(digit),
    },
    REMOVE: {
      label: 'Remove',
      hint: 'Remove row',
      icon: 'trash3',
      key: 'Del',
      needsBills: true,
      run: () => this.editing.requestRemoveSelected(),
    },
    CREATE_BILL: {
      label: 'Create Bill',
      hint: '',
      icon: 'send',
      look: 'primary',
      key: 'Space',
      isOffered: () => this.counter.workspaceMode() === 'BILLING',
      run: () => this.billing.createPendingBill(),
    },
    CASH_MOVEMENT: {
      label: 'Cash Movement',
      icon: 'cash-stack',
      right: 'POS_CASH_MOVEMENT',
      isOffered: this.counter.cashSessionRequired,
      run: () => this.movement.openCashMovement(),
    },
  };
  private readonly names = Object.keys(this.commands) as CommandName[];

  readonly hints = computed(() =>
    this.names
      .map((name) => ({ text: this.commands[name].hint ?? this.commands[name].label, key: this.keyOf(name) }))
      .filter(({ text, key }) => text && key),
  );

  button(name: CommandName) {
    const { label, icon = '', look = '', run } = this.commands[name];
    return { label, icon, look, key: this.keyOf(name), shown: this.offers(name), disabled: false, run: () => run(0) };
  }

  /** Also for a command that is not offered: its key does nothing, rather than something else. */
  ownsKey(key: string): boolean {
    return this.names.some((name) => this.keyOf(name) === key);
  }

  /** Space takes the money for a bill, or sends it to where that is done. */
  runKey(key: string, digit = 0): void {
    const name = this.names.find((name) => this.keyOf(name) === key && this.offers(name));
    if (name) {
      this.commands[name].run(digit);
    } else if (key === 'Space') {
      this.payment.openPayment();
    }
  }

  private offers(name: CommandName): boolean {
    const { right, needsBills, isOffered } = this.commands[name];
    const isShown = !(needsBills && this.counter.isCashierCounter()) && isOffered?.() !== false;
    return isShown && (!right || this.counter.canAction(right));
  }

  private keyOf(name: CommandName): string | undefined {
    const shortcuts: Partial<Record<CommandName, string>> = this.counter.posSettings().shortcuts;
    return shortcuts[name] ?? this.commands[name].key;
  }

  private showLaterPhase(label: string): void {
    this.messages.inform(`${label}: Coming in later phase.`);
    this.focus.focusScan();
  }
}
