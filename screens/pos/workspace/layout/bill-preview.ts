/*
 * Shows a bill as labelled facts, item rows and a money summary, all handed in by the parent
 * screen. The inputs are signals, so the computed lists rebuild when the parent passes new values.
 * The cashier's name and the last paid bill come from injected services instead. The same
 * component can therefore show both a bill still in the making and one that is already booked.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { BillRow } from '#common/sales/bill';
import { UI_KIT } from '#screens/shared/ui-kit';
import { WALK_IN_CUSTOMER } from '../bills/bill-session';
import type { ReceiptRow } from '../bills/submission';
import { AmountDisplay } from '../controls/amount-display';
import { KeepInView } from '../controls/keep-in-view';
import { Counter } from '../frame/counter';
import { SaleCompletion } from '../payment/sale-completion';

type Amounts = 'subtotal' | 'discount_total' | 'cash_return_amount' | 'exchange_credit_amount' | 'tax_amount';

/** The bill as its receipt will read. Its content ends the summary above the amount payable. */
@Component({
  selector: 'app-bill-preview',
  imports: [UI_KIT, AmountDisplay, KeepInView],
  templateUrl: './bill-preview.html',
  styleUrl: './bill-preview.css',
  host: { class: 'om-card', role: 'region', '[attr.aria-label]': 'label()' },
})
export class BillPreview {
  private readonly counter = inject(Counter);

  readonly label = input.required<string>();
  readonly heading = input.required<string>();
  readonly mark = input('');
  readonly moment = input<Date>();
  readonly customer = input(WALK_IN_CUSTOMER);
  readonly rows = input.required<ReceiptRow[]>();
  readonly emptyText = input.required<string>();
  /**
   * Null stands for no bill; the summary then falls back to zeros.
   */
  readonly amounts = input.required<Pick<BillRow, Amounts> | null>();
  readonly creditNumber = input<string | null>();
  readonly payable = input.required<number>();

  protected readonly paidBill = inject(SaleCompletion).paidBill;
  /**
   * Subtotal, Discount and GST fall back to 0 and so stay in the list, while Cash Return and the
   * credit turn a 0 into null and are filtered out. With no bill this leaves three rows of 0.
   */
  protected readonly summary = computed(() => {
    const bill = this.amounts();
    // The number joins the label if there is one: number 12 gives "Exchange Credit · 12", no
    // number gives "Exchange Credit".
    const credit = ['Exchange Credit', this.creditNumber()].filter(Boolean).join(' · ');
    return [
      { label: 'Subtotal', amount: bill?.subtotal ?? 0 },
      { label: 'Discount', sign: '-', amount: bill?.discount_total ?? 0, look: 'om-text-success' },
      { label: 'Cash Return', sign: '-', amount: bill?.cash_return_amount || null, look: 'om-text-warning' },
      { label: credit, sign: '-', amount: bill?.exchange_credit_amount || null, look: 'om-text-success' },
      { label: 'GST', amount: bill?.tax_amount ?? 0 },
    ].filter(({ amount }) => amount !== null);
  });

  /**
   * A fact without a value is dropped, so a preview without a moment has neither Date nor Time.
   */
  protected readonly facts = computed(() =>
    [
      { name: 'Date', value: this.moment()?.toLocaleDateString('en-IN', { dateStyle: 'medium' }) },
      { name: 'Time', value: this.moment()?.toLocaleTimeString('en-IN', { timeStyle: 'short' }) },
      { name: 'Cashier', value: this.counter.currentUserName() },
      { name: 'Customer', value: this.customer() },
    ].filter((fact) => fact.value),
  );
}
