import { computed, inject, Injectable, signal } from '@angular/core';
import { type BillRow, PAID_BILL_STATES } from '#common/sales/bill';
import { billRefund } from '#common/sales/bill-refund';
import { requireReversible } from '#common/sales/bill-reversal';
import type { SaleDetails } from '#common/sales/sale-details';
import { failureText } from '#screens/shared/format/failure-text';
import { Busy } from '#screens/shared/state/busy';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { CashSessionService } from '../../clients/cash-session-service';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { BillBooking } from '../bills/bill-booking';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { editSourceOf } from './edit-source';

const BILL_FIELD = 'pos-completed-bill';

/** Finds a stored bill by its receipt, to cancel it or to load it into an open bill that will replace it. */
@Injectable()
export class CompletedBillFlow {
  private readonly store = inject(PosWorkspaceStore);
  private readonly booking = inject(BillBooking);
  private readonly sales = inject(PosSalesClient);
  private readonly shift = inject(CashSessionService);
  private readonly counter = inject(Counter);
  private readonly queue = inject(InputQueue);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly lookup = new LatestRequest();
  private readonly cancelling = new Busy();

  readonly billActionMode = signal<'EDIT' | 'CANCEL' | null>(null);
  readonly billActionLookup = signal('');
  readonly billActionDetails = signal<SaleDetails | null>(null);
  readonly billActionError = signal('');
  readonly billActionBusy = computed(() => this.lookup.pending() || this.cancelling.active());
  /** Null for a bill that has not been paid. */
  readonly refund = computed(() => {
    const details = this.billActionDetails();
    return details?.payment ? billRefund(details.payment, details.sale.cash_return_amount) : null;
  });

  openBillAction(mode: 'EDIT' | 'CANCEL'): void {
    if (mode === 'EDIT' && this.counter.workspaceMode() !== 'GENERAL') {
      this.messages.warn(
        'Bills are edited at a counter that makes them and takes payment. Here, cancel the bill and make a new one.',
      );
      this.focus.focusScan();
      return;
    }
    this.reset();
    this.billActionMode.set(mode);
    this.focus.moveTo(BILL_FIELD);
  }

  closeBillAction(): void {
    if (this.cancelling.active()) {
      return;
    }
    this.reset();
    this.billActionMode.set(null);
    this.focus.focusScan();
  }

  async lookupBillAction(): Promise<void> {
    const text = this.billActionLookup().trim();
    if (!text) {
      return;
    }
    this.billActionError.set('');
    this.billActionDetails.set(null);
    await this.queue.lineUpInDialog(async () => {
      if (text !== this.billActionLookup().trim()) {
        return false;
      }
      await this.lookup.run(
        async () => requireOpenTo(this.billActionMode(), await this.sales.lookupSaleByReceipt(text)),
        (details) => this.billActionDetails.set(details),
        (failure) => this.billActionError.set(failureText(failure, 'Bill not found.')),
      );
      this.focus.moveTo(BILL_FIELD);
      return this.billActionDetails() !== null;
    });
  }

  async confirmCancelCompletedBill(): Promise<void> {
    const details = this.billActionDetails();
    if (!details || this.billActionBusy()) {
      return;
    }
    const { sale } = details;
    this.billActionError.set('');
    try {
      await this.queue.lineUp(async () => {
        await this.cancelling.run(() => this.cancel(sale));
        this.booking.closeEditOf(details);
        const goods =
          sale.workflow_status === 'AWAITING_PAYMENT'
            ? 'Its items are on sale again.'
            : 'Sold inventory has been restored.';
        this.finish(`Bill ${sale.invoice_number} cancelled. ${goods}`);
      });
      void this.counter.reloadCompletedBillCount();
      this.shift.refreshQuietly();
    } catch (failure) {
      this.billActionError.set(failureText(failure, 'Bill cancellation failed.'));
      // There Enter tells whether it is cancelled all the same.
      this.focus.moveTo(BILL_FIELD);
    }
  }

  startCompletedBillEdit(): void {
    const details = this.billActionDetails();
    if (!details) {
      return;
    }
    if (!this.store.startCompletedBillEdit(editSourceOf(details))) {
      this.billActionError.set('Maximum open bills reached. Close a bill before editing.');
      return;
    }
    this.finish(
      `Editing bill ${details.sale.invoice_number}. Change items, then Payment → Complete & Print. ` +
        'The original bill will be cancelled only when the edited bill completes.',
    );
  }

  /** A bill that was shown as unpaid is not cancelled if it has been paid since: nobody would refund it. */
  private async cancel(sale: BillRow): Promise<void> {
    if (this.refund()?.cash && !this.counter.canAction('POS_PAYMENT')) {
      throw new Error('You do not have permission to refund cash. Cancel this bill at a counter that takes payment.');
    }
    const cancel = sale.workflow_status === 'AWAITING_PAYMENT' ? this.sales.cancelSale : this.sales.cancelCompletedSale;
    await cancel(sale.id, this.counter.currentUserName());
  }

  private finish(message: string): void {
    this.closeBillAction();
    this.messages.inform(message, { persistent: true });
  }

  private reset(): void {
    this.lookup.cancel();
    this.billActionLookup.set('');
    this.billActionDetails.set(null);
    this.billActionError.set('');
  }
}

function requireOpenTo(mode: 'EDIT' | 'CANCEL' | null, details: SaleDetails): SaleDetails {
  const status = details.sale.workflow_status;
  if (status === 'CANCELLED') {
    throw new Error('This bill is already cancelled.');
  }
  if (PAID_BILL_STATES.includes(status)) {
    requireReversible(details);
  } else if (mode !== 'CANCEL' || status !== 'AWAITING_PAYMENT') {
    throw new Error(`Bill is ${status || 'not completed'} and cannot be edited/cancelled here.`);
  }
  return details;
}
