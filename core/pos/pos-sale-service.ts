import { messageOf } from '#common/failure-text';
import type { LastBillReprintResult, SaleCompletionRequest, SaleCompletionResult } from '#common/sales/bill-requests';
import type { PrintResult } from '#common/sales/print-result';
import { singleInstance } from '#core/platform/single-instance';
import { unlessItHangs } from '#core/receipts/hanging-printer';
import { PosReceiptPrinterService } from '#core/receipts/pos-receipt-printer-service';
import { type PaidSale, replaceSale, sellAtCounter } from './counter/counter-sale.ts';
import {
  lastCompletedBill,
  recordEditPrint,
  recordedPrint,
  recordReprint,
  recordSalePrint,
} from './counter/print-records.ts';

export const NOTHING_TO_REPRINT: LastBillReprintResult = {
  success: false,
  message: 'No completed bill is available to reprint.',
  invoiceNumber: null,
};

/** Selling at a single counter. The receipt prints after the sale has committed, and a failed print never undoes it. */
export class PosSaleService {
  readonly #printer = new PosReceiptPrinterService();

  static getInstance(): PosSaleService {
    return singleInstance(PosSaleService);
  }

  async complete(request: SaleCompletionRequest): Promise<SaleCompletionResult> {
    const sale = sellAtCounter(request);
    return this.#withReceipt(sale, (print) => recordSalePrint(sale.invoiceId, print));
  }

  /** Edits a bill by replacing it. The old bill keeps its number and the new one takes the next. */
  async replaceCompleted(originalSaleId: string, request: SaleCompletionRequest): Promise<SaleCompletionResult> {
    const sale = replaceSale(originalSaleId, request);
    return this.#withReceipt(sale, (print) => recordEditPrint(sale.invoiceId, originalSaleId, print));
  }

  async reprintLast(bill = lastCompletedBill()): Promise<LastBillReprintResult> {
    if (!bill) {
      return NOTHING_TO_REPRINT;
    }
    const print = await this.#printer.reprintInvoice(bill.id);
    recordReprint(bill.id, print);
    return { ...print, invoiceNumber: bill.invoice_number };
  }

  /** A repeat prints no second receipt. It tells how the first one went. */
  async #withReceipt(sale: PaidSale, record: (print: PrintResult) => void): Promise<SaleCompletionResult> {
    if (sale.duplicate) {
      return completionResult(sale, recordedPrint(sale.invoiceId));
    }
    return completionResult(sale, await unlessItHangs(this.#printReceipt(sale.invoiceId, record)));
  }

  async #printReceipt(billId: string, record: (print: PrintResult) => void): Promise<PrintResult> {
    const print = await this.#printer.printInvoice(billId).catch((failure: unknown) => ({
      success: false,
      message: `${messageOf(failure, 'Receipt printing failed.')} Reprint available.`,
    }));
    record(print);
    return print;
  }
}

function completionResult(sale: PaidSale, print: PrintResult): SaleCompletionResult {
  return { ...sale, printSucceeded: print.success, printMessage: print.message };
}
