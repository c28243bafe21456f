import { inject, Injectable, signal } from '@angular/core';
import type { BillRow, PaymentMode } from '#common/sales/bill';
import type { SaleCompletionResult } from '#common/sales/bill-requests';
import { Busy } from '#screens/shared/state/busy';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { BillBooking } from '../bills/bill-booking';
import type { BillSession } from '../bills/bill-session';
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
  private readonly booking = inject(BillBooking);
  private readonly sales = inject(PosSalesClient);
  private readonly cashier = inject(CashierCounter);
  private readonly counter = inject(Counter);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly reprinting = new Busy();

  /** The bill that was paid here last. */
  readonly paidBill = signal('');

  async completeActiveBill(paymentMode: PaymentMode, tender: Tender): Promise<void> {
    const bill = this.store.activeSession();
    const contents = billContents(bill, this.counter.currentUserName());
    const request = { ...contents, ...tender.amountsFor(paymentMode), paymentMode, referenceNumber: null };
    const result = await this.booking.book(bill, () =>
      bill.editSourceSaleId
        ? this.sales.replaceCompletedSale(bill.editSourceSaleId, request)
        : this.sales.complete(request),
    );
    if (result) {
      this.reportSale(bill, result);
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
    this.paidBill.set(duplicate ? '' : sale.invoice_number);
    if (duplicate) {
      this.messages.warn(alreadyPaidText(sale.invoice_number), { persistent: true });
    } else if (print.success) {
      this.messages.inform(`${sale.invoice_number} paid successfully.`);
    } else {
      this.messages.error(`${sale.invoice_number} paid successfully. ${PRINT_FAILED}`);
    }
  }

  /** After a failed attempt of this counter, whose payment may have been booked all the same. */
  async reportIfPaid({ id, invoice_number: billNumber }: BillRow): Promise<boolean> {
    const details = await this.sales.getSale(id).catch(() => null);
    if (!details?.payment) {
      return false;
    }
    if ((this.cashier.loadedSale()?.id ?? id) === id) {
      this.cashier.forgetBill();
    }
    this.messages.warn(`${billNumber} is paid. If its receipt did not print, reprint it.`, { persistent: true });
    return true;
  }

  async reprintLastBill(): Promise<void> {
    this.focus.focusScan();
    try {
      const print = await this.reprinting.run(() => this.sales.reprintLastBill());
      if (print?.success) {
        this.messages.clear();
      } else if (print) {
        this.messages.error(print.message || PRINT_FAILED);
      }
    } catch (failure) {
      this.messages.fail(failure, PRINT_FAILED);
    }
  }

  private reportSale(bill: BillSession, { invoiceNumber, duplicate, printSucceeded }: SaleCompletionResult): void {
    this.paidBill.set(duplicate ? '' : invoiceNumber);
    if (bill.editSourceSaleId || duplicate) {
      void this.counter.reloadCompletedBillCount();
    } else {
      this.counter.completedBillCount.update((count) => count + 1);
    }
    if (duplicate) {
      const reprint = printSucceeded ? '' : ` ${PRINT_FAILED}`;
      this.messages.warn(alreadyPaidText(invoiceNumber) + reprint, { persistent: true });
    } else if (!printSucceeded) {
      this.messages.error(PRINT_FAILED);
    } else if (bill.editSourceSaleId) {
      const replaced = `Bill ${bill.editSourceInvoiceNumber} edited and replaced by ${invoiceNumber}.`;
      this.messages.inform(`${replaced} Inventory adjusted and receipt printed.`, { persistent: true });
    } else {
      this.messages.clear();
    }
  }
}

function alreadyPaidText(invoiceNumber: string): string {
  return `${invoiceNumber} was already paid. No new payment was recorded.`;
}
