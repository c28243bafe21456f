import { inject, Injectable } from '@angular/core';
import type { PosAction } from '#common/sales/pos-shortcuts';
import type { ActionCode } from '#common/staff/access-codes';
import { OpenBills } from '../bills/open-bills';
import { BillAdjustment } from '../cart/bill-adjustment';
import { LineEditing } from '../cart/line-editing';
import { ManualEntry } from '../cart/manual-entry';
import { CompletedBillFlow } from '../completed-bills/completed-bill-flow';
import { ExchangeFlow } from '../exchange/exchange-flow';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { PaymentFlow } from '../payment/payment-flow';
import { SaleCompletion } from '../payment/sale-completion';
import { InventoryCheck } from '../side-tasks/inventory-check';

interface TillAction {
  right?: ActionCode;
  /** It works on the open bills, which the cashier counter does not show. */
  needsOpenBills?: boolean;
  run: () => unknown;
}

/** The twelve actions that have a function key. A button and a key start them the same way. */
@Injectable()
export class TillActions {
  private readonly bills = inject(OpenBills);
  private readonly editing = inject(LineEditing);
  private readonly manualEntry = inject(ManualEntry);
  private readonly adjustment = inject(BillAdjustment);
  private readonly exchange = inject(ExchangeFlow);
  private readonly payment = inject(PaymentFlow);
  private readonly completion = inject(SaleCompletion);
  private readonly completedBills = inject(CompletedBillFlow);
  private readonly inventory = inject(InventoryCheck);
  private readonly counter = inject(Counter);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);

  private readonly actions: Record<PosAction, TillAction> = {
    SCAN: { run: () => this.focus.focusScan(true) },
    NEW_BILL: { right: 'POS_NEW_BILL', needsOpenBills: true, run: () => this.bills.createBill() },
    CUSTOMER: { right: 'POS_CUSTOMER', run: () => this.showLaterPhase('Customer') },
    EDIT_BILL: { right: 'POS_CANCEL_BILL', run: () => this.completedBills.openBillAction('EDIT') },
    QUANTITY: { right: 'POS_QTY', needsOpenBills: true, run: () => this.editing.beginQuantityEdit() },
    DISCOUNT: { right: 'POS_ADJUSTMENT', run: () => this.adjustment.openDiscount() },
    EXCHANGE: { right: 'POS_EXCHANGE', run: () => this.exchange.openExchange() },
    PAYMENT: { right: 'POS_PAYMENT', run: () => this.payment.openPayment() },
    INVENTORY_CHECK: { right: 'POS_INVENTORY_CHECK', run: () => this.inventory.openInventoryCheck() },
    REPRINT: { right: 'POS_REPRINT', run: () => this.completion.reprintLastBill() },
    CANCEL_BILL: { right: 'POS_CANCEL_BILL', run: () => this.completedBills.openBillAction('CANCEL') },
    MANUAL_ITEM: { needsOpenBills: true, run: () => this.manualEntry.toggleManualEntry() },
  };

  allows(action: PosAction): boolean {
    const { right, needsOpenBills } = this.actions[action];
    return (!right || this.counter.canAction(right)) && !(needsOpenBills && this.counter.isCashierCounter());
  }

  executeConfiguredShortcut(action: PosAction): void {
    if (this.allows(action)) {
      this.actions[action].run();
    }
  }

  private showLaterPhase(label: string): void {
    this.messages.inform(`${label}: Coming in later phase.`);
    this.focus.focusScan();
  }
}
