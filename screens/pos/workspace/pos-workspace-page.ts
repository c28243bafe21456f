import { Component, DestroyRef, ElementRef, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { AccessService } from '#screens/shared/access/access-service';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { listenToWindowKeys } from '#screens/shared/ui/window-keys';
import { BillBooking } from './bills/bill-booking';
import { UnbilledGoods } from './bills/unbilled-goods';
import { UnbilledGoodsDialog } from './bills/unbilled-goods-dialog';
import { AdjustmentDialog } from './cart/adjustment-dialog';
import { BillAdjustment } from './cart/bill-adjustment';
import { CompletedBillDialog } from './completed-bills/completed-bill-dialog';
import { CompletedBillFlow } from './completed-bills/completed-bill-flow';
import { CashierCounter } from './counters/cashier-counter';
import { CashierScreen } from './layout/cashier-screen';
import { ExchangeDialog } from './exchange/exchange-dialog';
import { ExchangeFlow } from './exchange/exchange-flow';
import { ConfirmationDialogs } from './layout/confirmation-dialogs';
import { Counter } from './frame/counter';
import { InputQueue } from './frame/input-queue';
import { TillInput } from './keyboard/till-input';
import { SalesWorkspace } from './layout/sales-workspace';
import { PaymentDialog } from './payment/payment-dialog';
import { PaymentFlow } from './payment/payment-flow';
import { ScannedItemDialogs } from './scanning/scanned-item-dialogs';
import { CashMovementDialog } from './shift/cash-movement-dialog';
import { CashMovementFlow } from './shift/cash-movement-flow';
import { ShiftDialog } from './shift/shift-dialog';
import { ShiftFlow } from './shift/shift-flow';
import { AttendanceDialog } from './side-tasks/attendance-dialog';
import { InventoryCheck } from './side-tasks/inventory-check';
import { InventoryCheckDialog } from './side-tasks/inventory-check-dialog';
import { TillAttendance } from './side-tasks/till-attendance';
import { TILL_FLOWS } from './till-flows';

/** The till: the counter that the user's role calls for, and the dialogs above it. */
@Component({
  selector: 'app-pos-workspace-page',
  imports: [
    AdjustmentDialog,
    AttendanceDialog,
    CashierScreen,
    CashMovementDialog,
    CompletedBillDialog,
    ConfirmationDialogs,
    ExchangeDialog,
    InventoryCheckDialog,
    PaymentDialog,
    SalesWorkspace,
    ScannedItemDialogs,
    ShiftDialog,
    UnbilledGoodsDialog,
  ],
  providers: TILL_FLOWS,
  templateUrl: './pos-workspace-page.html',
  styles: ':host { --om-dialog-clearance: 56px; display: block; height: 100%; }',
})
export class PosWorkspacePage {
  private readonly cashier = inject(CashierCounter);

  protected readonly counter = inject(Counter);
  protected readonly adjustment = inject(BillAdjustment);
  protected readonly attendance = inject(TillAttendance);
  protected readonly completedBills = inject(CompletedBillFlow);
  protected readonly exchange = inject(ExchangeFlow);
  protected readonly inventory = inject(InventoryCheck);
  protected readonly movement = inject(CashMovementFlow);
  protected readonly payment = inject(PaymentFlow);
  protected readonly shift = inject(ShiftFlow);
  protected readonly unbilled = inject(UnbilledGoods);

  constructor() {
    const layout = inject(LayoutPreferenceService);
    layout.setLayoutMode('FOCUS');
    inject(DestroyRef).onDestroy(() => layout.setLayoutMode('STANDARD'));

    const input = inject(TillInput);
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    listenToWindowKeys((event) => input.hearKey(event));
    page.addEventListener('mousedown', (event) => input.hearMouseDown(event), { capture: true });
    page.addEventListener('mouseup', (event) => input.hearMouseUp(event), { capture: true });
    page.addEventListener('click', (event) => input.hearClick(event), { capture: true });

    const exchangeLink = inject(ActivatedRoute).snapshot.queryParamMap.get('exchange') ?? '';
    const access = inject(AccessService);
    const booking = inject(BillBooking);
    const queue = inject(InputQueue);
    void queue.openAfter(async () => {
      await Promise.allSettled([access.load()]);
      await this.shift.refreshCashSession();
    });
    void queue.lineUp(() => booking.checkSavedBills());
    void this.exchange.initializeExchangeDeepLink(exchangeLink.trim());
    void this.prepareCounter();
  }

  private async prepareCounter(): Promise<void> {
    await this.counter.loadPreferences();
    await this.cashier.loadSalesMode();
    await this.cashier.refreshSalesQueue();
  }
}
