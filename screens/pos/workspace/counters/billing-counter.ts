import { inject, Injectable } from '@angular/core';
import type { BillCreationResult } from '#common/sales/bill-requests';
import type { WithPrint } from '#common/sales/print-result';
import { failureText } from '#screens/shared/format/failure-text';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { BillBooking } from '../bills/bill-booking';
import type { BillSession } from '../bills/bill-session';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { billContents } from '../bills/submission';
import { UnbilledGoods } from '../bills/unbilled-goods';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { ScanFlow } from '../scanning/scan-flow';

/** The counter that takes no money: it sends its bills to the shop's payment queue. */
@Injectable()
export class BillingCounter {
  private readonly store = inject(PosWorkspaceStore);
  private readonly booking = inject(BillBooking);
  private readonly sales = inject(PosSalesClient);
  private readonly unbilled = inject(UnbilledGoods);
  private readonly scanning = inject(ScanFlow);
  private readonly counter = inject(Counter);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly returnedKeys = new Set<BillSession['billKey']>();

  async createPendingBill(): Promise<void> {
    const bill = this.store.activeSession();
    this.focus.focusScan();
    if (bill.held && bill.items.length > 0) {
      this.messages.warn('Resume this held bill before submitting it for payment.');
    } else if (bill.editSourceSaleId) {
      this.messages.warn('An edited bill must be completed at a counter that takes payment.');
    } else {
      this.scanning.closeSearch();
      await this.unbilled.askBefore(() => this.send(this.store.activeSession()));
    }
  }

  private async send(bill: BillSession): Promise<void> {
    if (bill.items.length === 0) {
      this.unbilled.release();
      return;
    }
    const userId = this.counter.currentUserName();
    const request = { ...billContents(bill, userId), customerName: bill.customerName, pendingPrintCopies: 1, userId };
    try {
      const booking = this.booking.book(bill, () => this.sales.createBill(request));
      this.unbilled.release();
      const result = await booking;
      if (result) {
        this.report(result);
      }
    } catch (failure) {
      this.returnedKeys.add((this.store.findSession(bill.id) ?? bill).billKey);
      this.messages.error(failureText(failure, 'Unable to create bill.') + this.returnedBills());
    }
  }

  /** They are behind the next customer's bill, and whatever is reported of that one hides what was said of them. */
  private returnedBills(): string {
    const tabs = this.store
      .sessions()
      .flatMap(({ billKey }, index) => (billKey && this.returnedKeys.has(billKey) ? [index + 1] : []));
    return tabs.length > 0 ? ` Still open, send again: tab ${tabs.join(', ')}.` : '';
  }

  private report({ invoiceNumber, duplicate, print }: WithPrint<BillCreationResult>): void {
    const sent = duplicate
      ? `${invoiceNumber} was already sent for payment`
      : `${invoiceNumber} created and sent for payment`;
    const returned = this.returnedBills();
    if (!print.success) {
      this.messages.error(`${sent}, but printing failed: ${print.message}${returned}`);
    } else if (duplicate) {
      this.messages.warn(`${sent}. No new bill was created.${returned}`, { persistent: true });
    } else {
      this.messages.inform(`${sent}.${returned}`, { persistent: returned !== '' });
    }
  }
}
