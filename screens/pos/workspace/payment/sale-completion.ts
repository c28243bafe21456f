import { inject, Injectable } from '@angular/core';
import type { BillRow, PaymentMode } from '#common/sales/bill';
import type { PrintResult } from '#common/sales/print-result';
import { Busy } from '#screens/shared/state/busy';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { billContents } from '../bills/submission';
import { CashierCounter } from '../counters/cashier-counter';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import type { Tender } from './tender';

const PRINT_FAILED = 'Receipt printing failed. Reprint available.';

/** Sends a payment to the desktop core and reports what came of it and of its receipt. */
@Injectable()
export class SaleCompletion {
  private readonly store = inject(PosWorkspaceStore);
  private readonly sales = inject(PosSalesClient);
  private readonly cashier = inject(CashierCounter);
  private readonly counter = inject(Counter);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly reprinting = new Busy();

  async completeActiveBill(paymentMode: PaymentMode, tender: Tender): Promise<void> {
    const bill = this.store.activeSession();
    const contents = billContents(bill, this.counter.currentUserName());
    const request = { ...contents, ...tender.amountsFor(paymentMode), paymentMode, referenceNumber: null };
    const { invoiceNumber, printSucceeded } = bill.editSourceSaleId
      ? await this.sales.replaceCompletedSale(bill.editSourceSaleId, request)
      : await this.sales.complete(request);
    this.store.closeSession(bill.id);
    if (bill.editSourceSaleId) {
      void this.counter.reloadCompletedBillCount();
      const replaced = `Bill ${bill.editSourceInvoiceNumber} edited and replaced by ${invoiceNumber}.`;
      this.messages.inform(`${replaced} Inventory adjusted and receipt printed.`, { persistent: true });
    } else {
      this.counter.completedBillCount.update((count) => count + 1);
      this.messages.clear();
    }
    if (!printSucceeded) {
      this.messages.error(PRINT_FAILED);
    }
  }

  async payPendingBill(sale: BillRow, method: PaymentMode, tender: Tender): Promise<void> {
    const amount = tender.payableTotal();
    const amounts = tender.amountsFor(method);
    const { duplicate, print } = await this.sales.recordPayment({
      ...amounts,
      saleId: sale.id,
      // One key for every attempt, so that a retry after a lost answer cannot pay twice.
      idempotencyKey: `payment:${sale.id}`,
      method,
      amount,
      receivedAmount: method === 'CASH' ? amounts.receivedAmount : amount,
      providerReference: null,
      userId: this.counter.currentUserName(),
    });
    this.cashier.forgetBill();
    if (duplicate) {
      this.messages.warn(`${sale.invoice_number} was already paid. No new payment was recorded.`, { persistent: true });
    } else if (print.success) {
      this.messages.inform(`${sale.invoice_number} paid successfully.`);
    } else {
      this.messages.error(`${sale.invoice_number} paid successfully. ${PRINT_FAILED}`);
    }
  }

  async reprintLastBill(): Promise<void> {
    this.focus.focusScan();
    try {
      await this.reprinting.run(async () => {
        if (this.counter.workspaceMode() === 'BILLING') {
          await this.reprintNewestPendingBill();
        } else {
          this.reportReprint(await this.sales.reprintLastBill());
        }
      });
    } catch (failure) {
      this.messages.fail(failure, PRINT_FAILED);
    }
  }

  private async reprintNewestPendingBill(): Promise<void> {
    const queue = await this.sales.paymentQueue();
    const newest = queue.toSorted((first, second) => first.createdAt - second.createdAt).at(-1);
    if (newest) {
      this.reportReprint(await this.sales.reprintSale(newest.id));
    } else {
      this.messages.warn('No pending Billing bill is available to reprint.', { persistent: true });
    }
  }

  private reportReprint({ success, message }: PrintResult): void {
    if (success) {
      this.messages.clear();
    } else {
      this.messages.error(message || PRINT_FAILED);
    }
  }
}
