import { inject, Injectable } from '@angular/core';
import { OpenBills } from '../bills/open-bills';
import { UnbilledGoods } from '../bills/unbilled-goods';
import { BillAdjustment } from '../cart/bill-adjustment';
import { LineEditing } from '../cart/line-editing';
import { CompletedBillFlow } from '../completed-bills/completed-bill-flow';
import { ExchangeFlow } from '../exchange/exchange-flow';
import { ItemReturn } from '../exchange/item-return';
import { ReturnChoices } from '../exchange/return-choices';
import { LeaveFlow } from '../shift/leave-flow';
import { PaymentFlow } from '../payment/payment-flow';
import { ScannedItems } from '../scanning/scanned-items';
import { CashMovementFlow } from '../shift/cash-movement-flow';
import { ShiftFlow } from '../shift/shift-flow';
import { InventoryCheck } from '../side-tasks/inventory-check';
import { TillAttendance } from '../side-tasks/till-attendance';
import { arrowStep, isTillKey, type KeyEffect, type KeyPress, NOTHING } from './key-press';
import { paymentKeyEffect } from './payment-keys';

interface DialogRule {
  isOpen: () => unknown;
  effectOf: (press: KeyPress) => KeyEffect;
}

/**
 * Whoever has gone to "Cancel" or "Back" with Tab means that button, and not what the key otherwise does. A choice that
 * was clicked last, such as "Cash In", has been made.
 */
function pressesButton({ key, target }: KeyPress): boolean {
  return (key === 'Enter' || key === ' ') && target?.matches('button:not([aria-pressed="true"])') === true;
}

/** A dialog that answers to Escape and perhaps Enter. The till's other keys do nothing while it is open. */
function plainDialog(isOpen: () => unknown, escape: KeyEffect, enter?: KeyEffect): DialogRule {
  const effectOf = (press: KeyPress) => {
    if (pressesButton(press)) {
      return undefined;
    }
    if (press.key === 'Escape' || press.key === 'Enter') {
      return press.key === 'Escape' ? escape : enter;
    }
    return isTillKey(press) ? NOTHING : undefined;
  };
  return { isOpen, effectOf };
}

/** The keys of the till's dialogs. Of those that are open, the first in the list takes the key. */
@Injectable()
export class DialogKeys {
  private readonly shift = inject(ShiftFlow);
  private readonly movement = inject(CashMovementFlow);
  private readonly attendance = inject(TillAttendance);
  private readonly inventory = inject(InventoryCheck);
  private readonly completedBills = inject(CompletedBillFlow);
  private readonly adjustment = inject(BillAdjustment);
  private readonly scanned = inject(ScannedItems);
  private readonly exchange = inject(ExchangeFlow);
  private readonly itemReturn = inject(ItemReturn);
  private readonly choices = inject(ReturnChoices);
  private readonly bills = inject(OpenBills);
  private readonly editing = inject(LineEditing);
  private readonly leaving = inject(LeaveFlow);
  private readonly payment = inject(PaymentFlow);
  private readonly unbilled = inject(UnbilledGoods);

  private readonly rules: DialogRule[] = [
    plainDialog(
      this.shift.shiftDialog,
      () => this.shift.cancelShiftDialog(),
      () => this.shift.confirmShift(),
    ),
    plainDialog(
      () => this.movement.step() === 'CONFIRMATION',
      () => this.movement.backToEntry(),
      () => this.movement.confirmCashMovement(),
    ),
    plainDialog(
      this.movement.step,
      () => this.movement.cancelCashMovement(),
      () => this.movement.requestCashMovementSave(),
    ),
    plainDialog(this.attendance.attendanceVisible, () => this.attendance.closeAttendance()),
    plainDialog(
      this.inventory.inventoryCheckVisible,
      () => this.inventory.closeInventoryCheck(),
      () => this.inventory.checkInventoryBarcode(),
    ),
    plainDialog(this.completedBills.billActionMode, () => this.completedBills.closeBillAction()),
    plainDialog(this.adjustment.discountVisible, () => this.adjustment.cancelDiscount()),
    { isOpen: this.scanned.statusScanDialog, effectOf: (press) => this.itemStatusEffect(press) },
    { isOpen: this.scanned.sharedBarcodeConfirm, effectOf: (press) => this.sharedBarcodeEffect(press) },
    plainDialog(
      this.scanned.sharedBarcodeQuantity,
      () => this.scanned.cancelSharedBarcodeRepeat(),
      () => this.scanned.addSharedBarcodeQuantity(),
    ),
    { isOpen: this.exchange.exchangeVisible, effectOf: (press) => this.exchangeEffect(press) },
    plainDialog(this.bills.closeCandidate, () => this.bills.cancelClose()),
    plainDialog(
      this.editing.removeConfirmationVisible,
      () => this.editing.cancelRemoveSelected(),
      () => this.editing.confirmRemoveSelected(),
    ),
    plainDialog(
      () => this.leaving.face() === 'CLEAR_BILLS',
      () => this.leaving.cancelDiscardExit(),
    ),
    plainDialog(this.leaving.face, () => this.leaving.continuePos()),
    { isOpen: this.unbilled.isAsking, effectOf: (press) => this.unbilledGoodsEffect(press) },
    { isOpen: this.payment.paymentVisible, effectOf: (press) => paymentKeyEffect(this.payment, press) },
  ];

  openDialog(): DialogRule | undefined {
    return this.rules.find((rule) => rule.isOpen());
  }

  /** A scanner's Enter must never sell a damaged item. Tab to its button and Space does. */
  private itemStatusEffect(press: KeyPress): KeyEffect {
    const isBlocked = this.scanned.statusScanDialog()?.kind === 'BLOCKED';
    if (press.key === 'Escape' || (press.key === 'Enter' && isBlocked)) {
      return () => this.scanned.cancelStatusScan();
    }
    const pressesButton = press.key === ' ' && press.target?.matches('button');
    return press.key === 'Enter' || (isTillKey(press) && !pressesButton) ? NOTHING : undefined;
  }

  /** The keys that follow were meant for the payment. With Tab and Space, too, one confirms the rest of a split one. */
  private unbilledGoodsEffect({ key }: KeyPress): KeyEffect {
    if (key === 'Escape' || key === 'Delete') {
      return () => (key === 'Escape' ? this.unbilled.backToBill() : this.unbilled.leaveOff());
    }
    return NOTHING;
  }

  /** Tab goes nowhere either: Enter continues whichever button has the focus. */
  private sharedBarcodeEffect({ key }: KeyPress): KeyEffect {
    if (key === 'Escape') {
      return () => this.scanned.cancelSharedBarcodeRepeat();
    }
    return key === 'Enter' ? () => this.scanned.openSharedBarcodeQuantity() : NOTHING;
  }

  private exchangeEffect(press: KeyPress): KeyEffect {
    const { key, ctrl, digit, target } = press;
    if (ctrl && (digit === 1 || digit === 2)) {
      return () => this.exchange.setExchangeMode(digit === 2);
    }
    if (target?.id.startsWith('exchange-qty-') && (key === 'Enter' || key === 'Escape')) {
      return () => this.choices.finishExchangeQuantityEdit();
    }
    if (key === 'Escape') {
      return () => this.exchange.closeExchange();
    }
    // Without goods to return, the focus waits on "Cancel", and the Enter behind a typed code may come late.
    if (pressesButton(press) && this.choices.exchangeSelectedTotal() > 0) {
      return undefined;
    }
    // The settlement needs the arrows and Space, but has no use for Enter.
    const isForField = press.isTypingTarget && !(key === 'Enter' && target?.matches('[type="radio"]'));
    const isChoosingBill = this.itemReturn.exchangeCandidates().length > 0;
    const rowEffect = isForField || isChoosingBill ? undefined : this.returnRowEffect(press);
    if (rowEffect && !this.exchange.exchangeApplyMode()) {
      return rowEffect;
    }
    return rowEffect || isTillKey(press) ? NOTHING : undefined;
  }

  private returnRowEffect(press: KeyPress): KeyEffect {
    const { key, digit } = press;
    const step = arrowStep(press);
    if (digit) {
      return () => this.choices.toggleExchangeItemByNumber(digit);
    }
    if (step) {
      return () => this.choices.moveExchangeActiveItem(step);
    }
    if (key === 'Enter') {
      return this.choices.exchangeSelectedTotal() > 0 ? () => this.itemReturn.confirmExchangeReturn() : NOTHING;
    }
    return key === ' ' ? () => this.choices.toggleActiveExchangeItem() : undefined;
  }
}
