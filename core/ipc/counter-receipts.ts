import { messageOf } from '#common/failure-text';
import type { BillRow } from '#common/sales/bill';
import type { LastBillReprintResult } from '#common/sales/bill-requests';
import type { PrintResult } from '#common/sales/print-result';
import { log } from '#core/logging/log';
import { ownBills } from '#core/pos/counter/own-bills';
import { NOTHING_TO_REPRINT, PosSaleService } from '#core/pos/pos-sale-service';
import { unlessItHangs } from '#core/receipts/hanging-printer';
import type { PosReceiptPrinterService } from '#core/receipts/pos-receipt-printer-service';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { letterhead } from './letterhead.ts';

const NO_SEPARATE_SLIP = 'Delivery slip is included in the Standard Template for single-counter billing.';

/**
 * Prints on this computer what may be stored on another: the bill, the exchange and the shop profile are all read
 * through the routes. A print that follows a committed operation never fails, or the operation would be entered again.
 */
export class CounterReceipts {
  private readonly shop = ShopInfrastructureManager.getInstance();
  private readonly printer: PosReceiptPrinterService;

  constructor(printer: PosReceiptPrinterService) {
    this.printer = printer;
  }

  afterBill(saleId: string): Promise<PrintResult> {
    return neverFailing('Pending bill package printing failed.', async () =>
      this.printer.printPendingSaleSnapshot(await this.shop.getSale(saleId), await letterhead()),
    );
  }

  afterPayment(saleId: string): Promise<PrintResult> {
    return neverFailing('Paid receipt printing failed.', async () => {
      const sale = await this.shop.getSale(saleId);
      return this.printer.printSaleSnapshot(sale, 'STANDARD_COMBINED', undefined, await letterhead());
    });
  }

  afterDelivery(saleId: string): Promise<PrintResult> {
    return neverFailing('Delivery slip printing failed.', async () => {
      if (this.printer.getConfiguration().billingWorkflow !== 'SEPARATE_COUNTERS') {
        return { success: true, message: NO_SEPARATE_SLIP };
      }
      const sale = await this.shop.getSale(saleId);
      return this.printer.printDeliverySlip(saleId, { sale, ...(await letterhead()) });
    });
  }

  afterExchange(exchangeId: string): Promise<PrintResult> {
    return neverFailing('Exchange receipt printing failed.', async () => {
      const exchange = (await this.shop.getExchangeReceipt(exchangeId)) ?? undefined;
      return this.printer.printExchange(exchangeId, { exchange, ...(await letterhead()) });
    });
  }

  /** Prints the bill or the exchange that has this id. */
  async reprint(id: string): Promise<PrintResult> {
    const exchange = await this.shop.getExchangeReceipt(id);
    if (exchange) {
      return this.printer.printExchange(id, { exchange, ...(await letterhead()) });
    }
    const details = await this.shop.getSale(id);
    const here = await letterhead();
    return details.sale.workflow_status === 'AWAITING_PAYMENT'
      ? this.printer.printPendingSaleSnapshot(details, here)
      : this.printer.printSaleSnapshot(details, 'BILL_COPY', undefined, here);
  }

  /** The last bill that this till paid or sent. On a single system every bill is this till's, noted or not. */
  async reprintLast(): Promise<LastBillReprintResult> {
    const bill = await this.lastOwnBill();
    if (!bill && this.shop.status().operationMode !== 'SINGLE_TERMINAL') {
      return NOTHING_TO_REPRINT;
    }
    if (bill && (bill.workflow_status === 'AWAITING_PAYMENT' || this.shop.isAdditionalSystem())) {
      const print = await this.reprint(bill.id);
      if (bill.workflow_status !== 'AWAITING_PAYMENT') {
        await this.recordReprint(bill.id, print);
      }
      return { ...print, invoiceNumber: bill.invoice_number };
    }
    return PosSaleService.getInstance().reprintLast(bill);
  }

  /** The receipt is out by now, so a Main / Host that gives no answer is no failure of the reprint. */
  private async recordReprint(saleId: string, print: PrintResult): Promise<void> {
    try {
      await this.shop.posRoute('record-reprint', { saleId, ...print });
    } catch (failure) {
      log.warn('[POS] The Main / Host could not record a reprint.', failure);
    }
  }

  private async lastOwnBill(): Promise<BillRow | undefined> {
    for (const { reference, action } of ownBills()) {
      const stored = await this.shop.posRoute('find-bill-by-key', { billKey: reference });
      const isWaiting = action === 'SENT' && stored?.sale.workflow_status === 'AWAITING_PAYMENT';
      if (stored?.payment || isWaiting) {
        return stored?.sale;
      }
    }
    return undefined;
  }
}

function neverFailing(fallback: string, print: () => Promise<PrintResult>): Promise<PrintResult> {
  return unlessItHangs(
    print().catch((failure: unknown) => ({ success: false, message: messageOf(failure, fallback) })),
  );
}
