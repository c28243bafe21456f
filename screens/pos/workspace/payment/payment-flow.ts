/*
 * Runs a payment from opening the dialog to the booked sale. Opening fixes which bill is meant and
 * starts a shift check; choosing a mode starts a step of the tender; completing validates, asks
 * what must be asked and sends. Sending waits for the shift check, closes the dialog on success
 * and leaves it open with a message on failure. The pending sale decides the route throughout:
 * set, it is the cashier's loaded bill, and null, it is the active bill of the store.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { roundMoney } from '#common/money';
import type { BillRow, PaymentMode } from '#common/sales/bill';
import { amountDue } from '#common/sales/booked-bill';
import { exchangeSettlement } from '#common/sales/exchange-settlement';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { failureText } from '#screens/shared/format/failure-text';
import { formatMoney } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { CashSessionService } from '../../clients/cash-session-service';
import { settlementOf } from '../bills/bill-figures';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { UnbilledGoods } from '../bills/unbilled-goods';
import { CashierCounter, NOT_AWAITING_PAYMENT } from '../counters/cashier-counter';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { ScanFlow } from '../scanning/scan-flow';
import { ShiftFlow } from '../shift/shift-flow';
import { CASH_ENTRY, COMPLETE_BUTTON, LISTED_MODES, MODE_TABLE, type UpiMethod } from './mode-table';
import { SaleCompletion } from './sale-completion';
import { Tender } from './tender';

/** The payment dialog: for the active bill, or at the cashier counter for the bill that was loaded when it opened. */
@Injectable()
export class PaymentFlow {
  private readonly store = inject(PosWorkspaceStore);
  private readonly shift = inject(CashSessionService);
  private readonly shiftFlow = inject(ShiftFlow);
  private readonly completion = inject(SaleCompletion);
  private readonly cashier = inject(CashierCounter);
  private readonly unbilled = inject(UnbilledGoods);
  private readonly scanning = inject(ScanFlow);
  private readonly counter = inject(Counter);
  private readonly boxes = inject(MessageBoxes);
  private readonly queue = inject(InputQueue);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly completing = new Busy();
  /**
   * Fixed when the dialog opens, so loading another bill at the counter does not change what is
   * being paid.
   */
  private readonly pendingSale = signal<BillRow | null>(null);
  /**
   * The session that was active at opening. It lets a failed payment return to its bill after the
   * screen has moved on.
   */
  private readonly billId = signal('');
  /** It leaves the screen while it is being paid, but not this dialog. */
  private readonly bill = computed(() => this.store.findSession(this.billId()) ?? this.store.activeSession());
  /**
   * Starts resolved; each opening replaces it with the running check, which send awaits.
   */
  private shiftChecked = Promise.resolve();
  /** A payment for this bill failed here. Its answer may have been lost after it was booked. */
  private triedSaleId: string | null = null;

  readonly paymentVisible = signal(false);
  readonly highlightedPaymentMode = signal<PaymentMode>('CASH');
  readonly upiMethod = signal<UpiMethod>('PAYTM_QR');
  readonly paymentFailureMessage = signal('');
  readonly completingPayment = this.completing.active;
  /**
   * A booked sale is settled from its stored totals, an open bill from its session. Payable and
   * cash return come from one result, so they belong to the same bill.
   */
  private readonly settlement = computed(() => {
    const [sale, bill] = [this.pendingSale(), this.bill()];
    if (sale) {
      const { cashReturn } = exchangeSettlement(sale.grand_total, sale.exchange_credit_amount);
      return { payable: amountDue(sale), cashReturn };
    }
    return settlementOf(bill);
  });
  readonly payableTotal = computed(() => this.settlement().payable);
  readonly exchangeCashReturn = computed(() => this.settlement().cashReturn);
  /** Cash that the customer gets back beside the change. An edit carries over what the old bill has handed out. */
  readonly returnCash = computed(() => this.pendingSale()?.cash_return_amount ?? this.bill().returnCashAmount);
  /**
   * Null for a pending sale, which is paid as it stands and replaces no earlier bill.
   */
  readonly replacedBillNumber = computed(() => (this.pendingSale() ? null : this.bill().editSourceInvoiceNumber));
  private readonly replacedPayment = computed(() => (this.pendingSale() ? null : this.bill().editSourcePayment));
  /** The old payment is undone whole, so only with the same mode does the difference alone change hands. */
  readonly editSettlement = computed(() => {
    const paid = this.replacedPayment();
    // Nothing to explain without a replaced payment, or if its amount was 0.
    if (!paid?.amount) {
      return '';
    }
    // If 500 was paid and 650 is payable now, the difference is 150 and more is taken; at 450 it
    // is -50 and money goes back. Rounding keeps a float remainder from passing for a difference.
    const difference = roundMoney(this.payableTotal() - paid.amount);
    const task = difference === 0 ? unchangedTask(paid.mode) : differenceTask(paid.mode, difference);
    // In the example a cash payment must be entered as the whole 650. The advice waits until the
    // chosen step equals the old mode and takes cash.
    const repeatsCash = difference !== 0 && this.tender.takesCash() && this.tender.paymentStep() === paid.mode;
    const advice = repeatsCash ? ' Enter the whole cash amount, not the difference.' : '';
    return `It was paid with ${paid.breakdown}. ${task}${advice}`;
  });
  /**
   * The tender gets signals, not values, so it follows a changed payable amount or cash setting
   * while the dialog is open.
   */
  readonly tender = new Tender(
    this.payableTotal,
    computed(() => this.counter.posSettings().cashCollectionMode === 'DENOMINATION'),
  );

  /**
   * Does nothing if the dialog is already open, no cash session is required or the user lacks the
   * payment right.
   */
  openPayment(): void {
    if (this.paymentVisible() || !this.counter.cashSessionRequired() || !this.counter.canAction('POS_PAYMENT')) {
      return;
    }
    const sale = this.cashier.loadedSale();
    if (this.counter.isCashierCounter()) {
      // The keys that follow were meant for the payment. Enter must not look for the bill again.
      this.cashier.queueSearch.set('');
      if (sale) {
        // The callback keeps the sale it was set for, and close() takes it off again, so a bill
        // that disappears later does not act on a closed dialog.
        this.cashier.onGone = () => void this.abandonGoneBill(sale);
        this.open(sale);
      }
    } else {
      this.scanning.closeSearch({ keepText: true });
      // The dialog opens from the callback, once the question about unbilled goods lets it
      // through.
      this.unbilled.askBefore(() => this.openForActiveBill());
    }
  }

  /**
   * While a payment is running the dialog must stay, since its outcome is still to be shown.
   */
  closePayment(): void {
    if (!this.completingPayment()) {
      this.close();
    }
  }

  /** From the cash step back to the list of modes, from any other out of the dialog. */
  goBack(): void {
    if (this.tender.paymentStep() === 'CASH' && !this.completingPayment()) {
      this.showModes();
    } else {
      this.closePayment();
    }
  }

  /**
   * Wraps at both ends: from position 0 a step of -1 gives -1, which at() reads as the last mode,
   * and a step past the last gives 0. A split is not listed, so indexOf yields -1 and it counts as
   * position 0.
   */
  movePaymentSelection(step: 1 | -1): void {
    const position = Math.max(0, LISTED_MODES.indexOf(this.highlightedPaymentMode()));
    this.highlight(LISTED_MODES.at((position + step) % LISTED_MODES.length) ?? 'CASH');
  }

  selectPaymentOption(mode = this.highlightedPaymentMode()): void {
    if (!this.completingPayment()) {
      this.highlightedPaymentMode.set(mode);
      this.paymentFailureMessage.set('');
      this.tender.startStep(mode);
      this.focus.moveTo(MODE_TABLE[mode].firstControl);
    }
  }

  /**
   * Choosing UPI first sends the focus to its general control, so the more exact target has to be
   * requested afterwards.
   */
  selectUpiMethod(method: UpiMethod, { focusComplete = false } = {}): void {
    if (!this.completingPayment()) {
      this.upiMethod.set(method);
      this.selectPaymentOption('UPI');
      this.focus.moveTo(focusComplete ? COMPLETE_BUTTON : `pos-payment-${method}`);
    }
  }

  /** The next key completes the payment, and must not take the confirmation back. */
  confirmUpi(isConfirmed: boolean): void {
    this.tender.splitUpiConfirmed.set(isConfirmed);
    if (isConfirmed && this.tender.paymentValid() && this.tender.amountsFor('SPLIT').cashAmount > 0) {
      this.focus.moveTo(COMPLETE_BUTTON);
    }
  }

  /**
   * Ignored on the list of modes and while a payment runs, so a repeated key cannot send twice.
   */
  async completePayment(): Promise<void> {
    const mode = this.tender.paymentStep();
    if (this.completingPayment() || mode === 'MODE') {
      return;
    }
    // A refusal sends nothing: the cashier sees the reason and the focus goes to the field it is
    // about.
    const refusal = this.tender.refusal();
    if (refusal) {
      this.messages.warn(refusal.message);
      this.focus.moveTo(refusal.about === 'CASH' ? CASH_ENTRY : 'pos-payment-upi-confirmed');
      return;
    }
    // The mode is captured before any question is asked. A pending sale is already booked and goes
    // straight to payment, while an active bill passes the unbilled goods question again, with
    // closing the dialog as the other way out.
    const pay = () => this.pay(mode);
    await (this.pendingSale() ? pay() : this.unbilled.askBefore(pay, () => this.close()));
  }

  private openForActiveBill(): void {
    if (this.store.lines().length === 0) {
      // The dialog never opens for an empty bill, so close() will not make this release.
      this.unbilled.release();
      this.messages.warn('Add at least one item before payment.');
      this.focus.focusScan();
      return;
    }
    this.messages.clearIfRead();
    this.upiMethod.set('PAYTM_QR');
    this.open(null);
  }

  /**
   * Asks about cash to hand out, clears the scan field, then sends inside the input queue and the
   * busy state. The cashier's refusal ends it before anything is sent.
   */
  private async pay(mode: PaymentMode): Promise<void> {
    if (this.exchangeCashReturn() > 0 && !(await this.confirmCashReturn())) {
      return;
    }
    this.emptyScanField();
    this.focus.focusScan();
    await this.queue.letBillLeave(() => this.completing.run(() => this.send(mode)));
    // Still open after sending means the sale did not go through. The bill comes back on screen,
    // input that arrived meanwhile is cleared, and the focus goes to the modes or to completion,
    // depending on the step that is left.
    if (this.paymentVisible()) {
      this.emptyScanField();
      this.store.switchSession(this.billId());
      this.focus.moveTo(this.tender.paymentStep() === 'MODE' ? 'pos-payment-CASH' : COMPLETE_BUTTON);
    }
  }

  /** The bill can be paid elsewhere while the question is up, which closes the dialog. */
  private async confirmCashReturn(): Promise<boolean> {
    const amount = formatMoney(this.exchangeCashReturn());
    const isAgreed = await this.boxes.confirm(
      `Return ${amount} cash to the customer from this shift and complete the exchange?`,
    );
    this.focus.focusScan();
    return isAgreed && this.paymentVisible();
  }

  private async send(mode: PaymentMode): Promise<void> {
    // The check may close the dialog, so visibility is tested after the wait and nothing is sent
    // for a closed one.
    await this.shiftChecked;
    if (!this.paymentVisible()) {
      return;
    }
    const sale = this.pendingSale();
    // Remembered to notice an amount that changes during the attempt.
    const payable = this.payableTotal();
    this.paymentFailureMessage.set('');
    try {
      if (sale) {
        await this.payPendingBill(sale, mode);
      } else {
        await this.completion.completeActiveBill(mode, this.tender);
      }
      this.close();
      this.shift.refreshQuietly();
    } catch (failure) {
      // If 500 was payable before and 520 is now, the tendered money no longer fits and the mode
      // is chosen anew. This comes before the message is set, because showModes() clears it.
      if (this.payableTotal() !== payable) {
        this.showModes();
      }
      this.paymentFailureMessage.set(failureText(failure, 'Sale completion failed.'));
      this.messages.error(this.paymentFailureMessage());
    }
  }

  /**
   * A failed call does not prove an unpaid bill. If the check finds it paid, the error is
   * swallowed and send() closes the dialog as after a success; otherwise the error goes on to be
   * shown.
   */
  private async payPendingBill(sale: BillRow, mode: PaymentMode): Promise<void> {
    try {
      await this.completion.payPendingBill(sale, mode, this.tender);
    } catch (failure) {
      this.triedSaleId = sale.id;
      if (!(await this.completion.reportIfPaid(sale))) {
        throw failure;
      }
    }
  }

  /**
   * The two routes have different scan fields: the cashier's queue search and the search of the
   * sales screen.
   */
  private emptyScanField(): void {
    if (this.pendingSale()) {
      this.cashier.queueSearch.set('');
    } else {
      this.scanning.closeSearch();
    }
  }

  /**
   * Sale and bill id are set before showModes(), which reads the replaced payment derived from
   * both. The shift check is not awaited, so the dialog appears at once.
   */
  private open(pendingSale: BillRow | null): void {
    this.pendingSale.set(pendingSale);
    this.billId.set(this.store.activeSessionId());
    this.paymentVisible.set(true);
    this.showModes();
    this.shiftChecked = this.shiftFlow.recheckShift(() => this.close());
  }

  private showModes(): void {
    this.paymentFailureMessage.set('');
    this.tender.startStep('MODE');
    // An edited bill starts on its old mode, since the same mode keeps the settlement to the
    // difference. SPLIT becomes UPI, through which it is reached; without an old payment it is
    // CASH.
    const replacedMode = this.replacedPayment()?.mode ?? 'CASH';
    this.highlight(replacedMode === 'SPLIT' ? 'UPI' : replacedMode);
  }

  /**
   * Marks a mode and focuses it without starting its step, unlike selectPaymentOption().
   */
  private highlight(mode: PaymentMode): void {
    this.highlightedPaymentMode.set(mode);
    this.focus.moveTo(`pos-payment-${mode}`);
  }

  private async abandonGoneBill(sale: BillRow): Promise<void> {
    // During a running payment the bill may be gone because it was just paid here; pay() then
    // handles the outcome.
    if (this.completingPayment()) {
      return;
    }
    this.close();
    // After a failed attempt on this same bill, the earlier payment may have been booked, so that
    // is checked first. The warning follows if there was no attempt or the check does not find it
    // paid.
    if (this.triedSaleId !== sale.id || !(await this.completion.reportIfPaid(sale))) {
      this.messages.warn(NOT_AWAITING_PAYMENT, { persistent: true });
    }
  }

  /**
   * The common end of success, cancelling and a vanished bill: detaches the callback, hides the
   * dialog, releases the unbilled goods and returns the focus to scanning.
   */
  private close(): void {
    this.cashier.onGone = () => undefined;
    this.paymentVisible.set(false);
    this.unbilled.release();
    this.focus.focusScan();
  }
}

/**
 * Even with an equal total a split needs its cash entered again, as the old payment is undone
 * whole.
 */
function unchangedTask(mode: PaymentMode): string {
  if (mode === 'SPLIT') {
    return 'Choose the same mode, enter the same cash and take no money.';
  }
  return mode === 'UPI' ? 'If it has arrived, take no money.' : 'Take no money.';
}

/**
 * The sign picks the wording and the amount is shown without it: -50 on UPI reads as handing back
 * 50 by UPI, +150 as taking 150 more.
 */
function differenceTask(mode: PaymentMode, difference: number): string {
  const amount = formatMoney(Math.abs(difference));
  const step = difference > 0 ? `take ${amount} more` : `hand back ${amount}${MODE_TABLE[mode].wayBack}`;
  return `Choose the same mode and ${step}.`;
}
