import { computed, inject, Injectable } from '@angular/core';
import type { PosAction } from '#common/sales/pos-shortcuts';
import type { ActionCode } from '#common/staff/access-codes';
import type { ButtonLook } from '#screens/shared/ui/button';
import { OpenBills } from '../bills/open-bills';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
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

export const TAB_NUMBER_KEY = 'Ctrl/Alt+1…9';

type OtherCommand =
  | 'ATTENDANCE'
  | 'NEW_TAB'
  | 'CLOSE_TAB'
  | 'NEXT_TAB'
  | 'PREVIOUS_TAB'
  | 'TAB_NUMBER'
  | 'REMOVE'
  | 'CREATE_BILL'
  | 'CASH_MOVEMENT';

export type CommandName = PosAction | OtherCommand;

interface TillCommand {
  /** On its button. */
  label?: string;
  icon?: string;
  look?: ButtonLook;
  /** In the row of key hints. */
  hint?: string;
  /** Those of the twelve POS actions are in the settings. */
  key?: string;
  otherKey?: string;
  right?: ActionCode;
  isOffered?: () => boolean;
  /** Its button is greyed out while it is not. */
  isReady?: () => boolean;
  run: (digit: number) => unknown;
}

export interface CommandButton {
  label: string;
  icon: string;
  key: string | undefined;
  look: ButtonLook | undefined;
  shown: boolean;
  disabled: boolean;
  run: () => unknown;
}

/** Everything that the till does at a key or a button, in the order of the key hints. */
@Injectable()
export class TillCommands {
  private readonly store = inject(PosWorkspaceStore);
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
  /** The cashier counter does not show the open bills. */
  private readonly showsBills = () => !this.counter.isCashierCounter();

  private readonly commands: Record<CommandName, TillCommand> = {
    SCAN: { label: 'Scan Bill', icon: 'upc-scan', hint: 'Scan', run: () => this.focus.focusScan(true) },
    NEW_BILL: {
      label: 'New Bill',
      icon: 'plus-lg',
      hint: 'New',
      right: 'POS_NEW_BILL',
      isOffered: this.showsBills,
      run: () => this.bills.createBill(),
    },
    CUSTOMER: {
      label: 'Customer',
      icon: 'person',
      hint: 'Customer',
      right: 'POS_CUSTOMER',
      run: () => this.showLaterPhase('Customer'),
    },
    EDIT_BILL: {
      label: 'Edit Bill',
      icon: 'pencil',
      hint: 'Edit Bill',
      right: 'POS_CANCEL_BILL',
      run: () => this.completedBills.openBillAction('EDIT'),
    },
    QUANTITY: {
      hint: 'Qty',
      right: 'POS_QTY',
      isOffered: this.showsBills,
      run: () => this.editing.beginQuantityEdit(),
    },
    DISCOUNT: {
      label: 'Discount',
      icon: 'percent',
      hint: 'Discount',
      right: 'POS_ADJUSTMENT',
      run: () => this.adjustment.openDiscount(),
    },
    EXCHANGE: {
      label: 'Exchange',
      icon: 'arrow-left-right',
      hint: 'Exchange',
      right: 'POS_EXCHANGE',
      run: () => this.exchange.openExchange(),
    },
    PAYMENT: {
      label: 'Payment',
      icon: 'wallet2',
      look: 'primary',
      hint: 'Payment',
      otherKey: 'Space',
      right: 'POS_PAYMENT',
      run: () => this.payment.openPayment(),
    },
    INVENTORY_CHECK: {
      label: 'Inventory Check',
      icon: 'box-seam',
      hint: 'Inventory',
      right: 'POS_INVENTORY_CHECK',
      run: () => this.inventory.openInventoryCheck(),
    },
    REPRINT: {
      label: 'Reprint',
      icon: 'printer',
      hint: 'Reprint',
      right: 'POS_REPRINT',
      run: () => this.completion.reprintLastBill(),
    },
    CANCEL_BILL: {
      label: 'Cancel Bill',
      icon: 'x-circle',
      look: 'danger-outline',
      hint: 'Cancel Bill',
      right: 'POS_CANCEL_BILL',
      run: () => this.completedBills.openBillAction('CANCEL'),
    },
    MANUAL_ITEM: {
      hint: 'Manual item',
      isOffered: this.showsBills,
      run: () => this.manualEntry.toggleManualEntry(),
    },
    ATTENDANCE: {
      label: 'Attendance',
      icon: 'calendar-check',
      hint: 'Attendance',
      key: 'Ctrl+A',
      run: () => this.attendance.openAttendance(),
    },
    NEW_TAB: { hint: 'New tab', key: 'Ctrl+T', isOffered: this.showsBills, run: () => this.bills.createBill() },
    CLOSE_TAB: { hint: 'Close tab', key: 'Ctrl+W', isOffered: this.showsBills, run: () => this.bills.requestClose() },
    NEXT_TAB: { hint: 'Next', key: 'Ctrl+Tab', isOffered: this.showsBills, run: () => this.bills.cycle(1) },
    PREVIOUS_TAB: {
      hint: 'Previous',
      key: 'Ctrl+Shift+Tab',
      isOffered: this.showsBills,
      run: () => this.bills.cycle(-1),
    },
    TAB_NUMBER: {
      hint: 'Bills',
      key: TAB_NUMBER_KEY,
      isOffered: this.showsBills,
      run: (digit) => this.bills.switchToPosition(digit),
    },
    REMOVE: {
      label: 'Remove',
      icon: 'trash3',
      hint: 'Remove row',
      key: 'Del',
      isReady: () => this.store.activeSession().selectedRowId !== null,
      run: () => this.editing.requestRemoveSelected(),
    },
    CREATE_BILL: {
      label: 'Create Bill',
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
    this.names.flatMap((name) => {
      const { hint } = this.commands[name];
      return hint ? { hint, key: this.keyOf(name) } : [];
    }),
  );

  button(name: CommandName): CommandButton {
    const { label = '', icon = '', look, isReady = () => true, run } = this.commands[name];
    return {
      label,
      icon,
      look,
      key: this.keyOf(name),
      shown: this.offers(name),
      disabled: !isReady(),
      run: () => run(0),
    };
  }

  /** Also the key of a command that is not offered: it does nothing, rather than something else. */
  ownsKey(key: string): boolean {
    return this.names.some((name) => this.hasKey(name, key));
  }

  runKey(key: string, digit = 0): void {
    const name = this.names.find((name) => this.hasKey(name, key) && this.offers(name));
    if (name) {
      this.commands[name].run(digit);
    }
  }

  private offers(name: CommandName): boolean {
    const { right, isOffered } = this.commands[name];
    return (!right || this.counter.canAction(right)) && isOffered?.() !== false;
  }

  private hasKey(name: CommandName, key: string): boolean {
    return this.keyOf(name) === key || this.commands[name].otherKey === key;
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
