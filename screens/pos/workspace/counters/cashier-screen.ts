import { Component, computed, inject } from '@angular/core';
import { amountDue } from '#common/sales/booked-bill';
import { UI_KIT } from '#screens/shared/ui-kit';
import { WALK_IN_CUSTOMER } from '../bills/bill-session';
import { TypedText } from '../controls/typed-text';
import { TillFocus } from '../frame/till-focus';
import { TillActions } from '../keyboard/till-actions';
import { ActionBar, type BarAction } from '../layout/action-bar';
import { attendanceButton, configuredButton } from '../layout/action-buttons';
import { BillPreview } from '../layout/bill-preview';
import { LineColumns } from '../layout/line-columns';
import { StatusStrip } from '../layout/status-strip';
import { TillHeader } from '../layout/till-header';
import { TillAttendance } from '../side-tasks/till-attendance';
import { CashierCounter } from './cashier-counter';

/** The screen of the counter that only takes payment. */
@Component({
  selector: 'app-cashier-screen',
  imports: [UI_KIT, ActionBar, BillPreview, LineColumns, StatusStrip, TillHeader, TypedText],
  templateUrl: './cashier-screen.html',
  styleUrls: [
    '../layout/counter-layout.css',
    '../layout/tab-strip.css',
    '../layout/scan-field.css',
    '../layout/line-table.css',
  ],
  host: { role: 'region', 'aria-label': 'Cashier counter' },
})
export class CashierScreen {
  private readonly actions = inject(TillActions);
  private readonly attendance = inject(TillAttendance);

  protected readonly cashier = inject(CashierCounter);
  protected readonly sale = this.cashier.loadedSale;
  protected readonly customer = WALK_IN_CUSTOMER;
  protected readonly title = computed(() => this.sale()?.invoice_number ?? 'Scan Bill');
  protected readonly payable = computed(() => {
    const sale = this.sale();
    return sale ? amountDue(sale) : 0;
  });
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
  protected readonly buttons = computed((): BarAction[] => {
    const disabled = !this.sale();
    return [
      configuredButton(this.actions, 'SCAN', 'Scan Bill'),
      configuredButton(this.actions, 'CUSTOMER', 'Customer'),
      configuredButton(this.actions, 'DISCOUNT', 'Discount'),
      configuredButton(this.actions, 'EXCHANGE', 'Exchange'),
      configuredButton(this.actions, 'INVENTORY_CHECK', 'Inventory Check'),
      attendanceButton(this.attendance),
      { ...configuredButton(this.actions, 'PAYMENT', 'Payment'), disabled },
      configuredButton(this.actions, 'REPRINT', 'Reprint'),
      { ...configuredButton(this.actions, 'EDIT_BILL', 'Edit Bill'), disabled },
      {
        ...configuredButton(this.actions, 'CANCEL_BILL', 'Cancel Bill'),
        disabled,
        run: () => this.cashier.cancelCashierBill(),
      },
    ];
  });

  constructor() {
    inject(TillFocus).focusScan();
  }
}
