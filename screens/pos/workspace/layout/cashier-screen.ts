/*
 * Drives the payment counter from one source, the sale loaded in the shared cashier service.
 * Title, payable amount, item lines and button states are all computed from that service, so
 * loading another sale updates them together. Buttons come from the common till commands and get
 * their default keys here.
 */
import { Component, computed, inject } from '@angular/core';
import { DEFAULT_POS_SHORTCUTS, type PosAction } from '#common/sales/pos-shortcuts';
import { amountDue } from '#common/sales/booked-bill';
import { UI_KIT } from '#screens/shared/ui-kit';
import { type CommandButton, TillCommands } from '../commands/till-commands';
import { TypedText } from '../controls/typed-text';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { ActionBar } from './action-bar';
import { BillPreview } from './bill-preview';
import { LineColumns } from '../controls/line-columns';
import { StatusStrip } from './status-strip';
import { TillHeader } from './till-header';
import { CashierCounter } from '../counters/cashier-counter';

/** The screen of the counter that only takes payment. */
@Component({
  selector: 'app-cashier-screen',
  imports: [UI_KIT, ActionBar, BillPreview, LineColumns, StatusStrip, TillHeader, TypedText],
  templateUrl: './cashier-screen.html',
  styleUrls: ['./counter-layout.css', './tab-strip.css', '../controls/scan-field.css', '../controls/line-table.css'],
  host: { role: 'region', 'aria-label': 'Cashier counter' },
})
export class CashierScreen {
  private readonly commands = inject(TillCommands);

  protected readonly cashier = inject(CashierCounter);
  protected readonly messages = inject(PosMessages);
  protected readonly sale = this.cashier.loadedSale;
  protected readonly title = computed(() => this.sale()?.invoice_number ?? 'Scan Bill');
  /**
   * Without a loaded sale the amount is 0, so the preview has a number to show.
   */
  protected readonly payable = computed(() => {
    const sale = this.sale();
    return sale ? amountDue(sale) : 0;
  });
  /**
   * Renames the booked item fields to the names the line table uses. Until the details are there
   * the list is empty, even if the sale itself is already loaded.
   */
  protected readonly lines = computed(() =>
    (this.cashier.selectedSaleDetails()?.items ?? []).map((line) => ({
      barcode: line.barcode,
      productName: line.product_name,
      variant: line.variant_label,
      quantity: line.quantity,
      rate: line.unit_price,
      lineTotal: line.line_total,
    })),
  );
  /**
   * Payment, editing and cancelling need a loaded sale and are disabled without one. Cancelling
   * also gets its own run, which must follow the spread to replace the command's general one.
   */
  protected readonly buttons = computed(() => {
    const disabled = !this.sale();
    return [
      ...(['SCAN', 'CUSTOMER', 'DISCOUNT', 'EXCHANGE', 'INVENTORY_CHECK'] as const).map((name) => this.button(name)),
      this.commands.button('ATTENDANCE'),
      { ...this.button('PAYMENT'), disabled },
      this.button('REPRINT'),
      { ...this.button('EDIT_BILL'), disabled },
      { ...this.button('CANCEL_BILL'), disabled, run: () => this.cashier.cancelCashierBill() },
    ];
  });

  /**
   * Puts the focus on the scan field as the screen opens, so the first scan has a place to land.
   */
  constructor() {
    inject(TillFocus).focusScan();
  }

  /**
   * The key comes after the spread, so the default key wins over one the command may carry.
   */
  private button(action: PosAction): CommandButton {
    return { ...this.commands.button(action), key: DEFAULT_POS_SHORTCUTS[action] };
  }
}
