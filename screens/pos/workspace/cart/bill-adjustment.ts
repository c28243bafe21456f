import { inject, Injectable, signal } from '@angular/core';
import type { DiscountType } from '#common/sales/bill';
import { discountRefusal } from '#common/sales/bill-pricing';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { formatMoney } from '#screens/shared/format/numbers';
import { BillFigures } from '../bills/bill-figures';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';

export type AdjustmentMode = DiscountType | 'RETURN_CASH';

const VALUE_FIELD = 'pos-adjustment';

/** The bill's discount, and cash that is handed back after the payment. */
@Injectable()
export class BillAdjustment {
  private readonly store = inject(PosWorkspaceStore);
  private readonly figures = inject(BillFigures);
  private readonly counter = inject(Counter);
  private readonly boxes = inject(MessageBoxes);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);

  readonly discountVisible = signal(false);
  readonly adjustmentMode = signal<AdjustmentMode>('PERCENTAGE');
  readonly discountDraft = signal('');
  readonly discountError = signal('');

  openDiscount(): void {
    if (this.counter.isCashierCounter()) {
      this.refuse('A submitted bill cannot be adjusted. Give the discount at the counter that makes the bill.');
    } else if (this.store.lines().length === 0) {
      this.refuse('Add at least one item before applying an adjustment.');
    } else {
      this.discountVisible.set(true);
      this.discountDraft.set(this.presentValue());
      this.selectAdjustment(this.store.activeSession().discountType ?? 'PERCENTAGE');
    }
  }

  /** What was typed stays, as many see only then that a percentage was asked for. */
  selectAdjustment(mode: AdjustmentMode): void {
    const isTyped = this.discountDraft() !== this.presentValue();
    this.adjustmentMode.set(mode);
    if (!isTyped) {
      this.discountDraft.set(this.presentValue());
    }
    this.discountError.set('');
    this.focus.moveTo(VALUE_FIELD);
  }

  async applyDiscount(): Promise<void> {
    const mode = this.adjustmentMode();
    const value = Number(this.discountDraft());
    if (mode === 'RETURN_CASH') {
      await this.applyCashReturn(value);
      return;
    }
    const refusal = validateDiscount(this.figures.totals().subtotal, mode, value);
    if (refusal) {
      this.stayOpen(refusal);
      return;
    }
    this.store.setDiscount(mode, value);
    this.finish(value === 0 ? 'Discount cleared.' : 'Discount applied.');
  }

  clearAdjustment(): void {
    if (this.adjustmentMode() === 'RETURN_CASH') {
      this.store.setReturnCashAmount(0);
    } else {
      this.store.setDiscount(null);
    }
    this.finish('Adjustment cleared.');
  }

  cancelDiscount(): void {
    this.discountVisible.set(false);
    this.discountError.set('');
    this.focus.focusScan();
  }

  /** That of the chosen type, as the bill has it. */
  private presentValue(): string {
    const { discountType, discountValue, returnCashAmount } = this.store.activeSession();
    const mode = this.adjustmentMode();
    const value = mode === 'RETURN_CASH' ? returnCashAmount : mode === discountType && discountValue;
    return value ? String(value) : '';
  }

  private async applyCashReturn(amount: number): Promise<void> {
    const payable = this.figures.payableTotal();
    const edited = this.store.activeSession().editSourceInvoiceNumber;
    const counted = edited ? ` Any Return Cash given with bill ${edited} counts towards it.` : '';
    const question = `Return ${formatMoney(amount)} cash to the customer after payment?${counted}`;
    if (!Number.isFinite(amount) || amount < 0 || amount > payable) {
      this.stayOpen(`Return cash must be between ₹0.00 and ${formatMoney(payable)}.`);
    } else if (amount > 0 && !(await this.boxes.confirm(question))) {
      this.stayOpen('');
    } else {
      this.store.setReturnCashAmount(amount);
      this.finish(amount > 0 ? `Cash return of ${formatMoney(amount)} added.` : 'Cash return cleared.');
    }
  }

  private stayOpen(error: string): void {
    this.discountError.set(error);
    this.focus.moveTo(VALUE_FIELD);
  }

  private refuse(warning: string): void {
    this.messages.warn(warning);
    this.focus.focusScan();
  }

  private finish(message: string): void {
    this.messages.inform(message);
    this.cancelDiscount();
  }
}

/** The desktop core's rule, in words that say what to change. */
function validateDiscount(subtotal: number, discountType: DiscountType, discountValue: number): string | null {
  if (!(discountValue >= 0)) {
    return 'Discount must be zero or more.';
  }
  if (discountType === 'PERCENTAGE' && discountValue > 100) {
    return 'Percentage discount cannot exceed 100%.';
  }
  return discountRefusal(subtotal, { discountType, discountValue });
}
