/*
 * Answers the till's requests: cart, sales, separate counters, exchanges, receipts and cash
 * shifts. Shop data goes through the infrastructure manager, while printing and till settings stay
 * on this computer. Changes to sales and cash are followed by `afterLocalChange`, and at separate
 * counters the receipt is handled once the change has succeeded. `asOwnBill` and `noteOwnBill`
 * record a bill before it is sent, so the order of those calls matters.
 */
import { randomUUID } from 'node:crypto';
import { optionalText } from '#common/plain-values';
import type { BillContents } from '#common/sales/bill-requests';
import type { BarcodeLookupRequest } from '#common/sales/lookup-candidate';
import { pushToEveryWindow } from '#core/platform/desktop-shell';
import { singleInstance } from '#core/platform/single-instance';
import { noteOwnBill, type OwnBill } from '#core/pos/counter/own-bills';
import { PosSettingsService } from '#core/pos/pos-settings-service';
import { PosReceiptPrinterService } from '#core/receipts/pos-receipt-printer-service';
import { prepareDrawing } from '#core/receipts/raster/drawing';
import { requiredText } from '#core/repositories/field-rules';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { recordOrAbsent, requireRecord, textOr } from '../argument-checks.ts';
import { CounterReceipts } from '../counter-receipts.ts';
import { afterLocalChange } from '../follow-ups.ts';
import { HandlerRegistry } from '../handler-registry.ts';
import { letterhead } from '../letterhead.ts';
import { registerExpenseIpcHandlers } from './expenses.ts';

/** Sends each sales event to every window once, however often the handlers are registered. */
class SalesEventPush {
  private unsubscribeSalesEvents: (() => void) | undefined;

  restart(): void {
    // The old subscription ends before the new one starts; otherwise a second registration would
    // send each event twice.
    this.unsubscribeSalesEvents?.();
    this.unsubscribeSalesEvents = ShopInfrastructureManager.getInstance().subscribeSalesEvents((event) =>
      pushToEveryWindow('pos:sales-event', event),
    );
  }
}

export function registerPosIpcHandlers(): void {
  const shop = ShopInfrastructureManager.getInstance();
  const settings = PosSettingsService.getInstance();
  const printer = new PosReceiptPrinterService();
  // Shares the printer service with the configuration, test and preview handlers below.
  const receipts = new CounterReceipts(printer);

  registerExpenseIpcHandlers();
  // The single instance keeps the unsubscribe function between registrations. A new object each
  // time would not know about the earlier subscription.
  singleInstance(SalesEventPush).restart();

  HandlerRegistry.getInstance().handleGroup('pos', {
    // The cart
    lookupBarcode: (input) => shop.posRoute('lookup-barcode', barcodeLookup(input)),
    searchProducts: (query) => shop.posRoute('search-products', { query: requiredText(query, 'Search term') }),
    getAvailableProductItems: (skuId) => shop.posRoute('available-items', { skuId: requiredText(skuId, 'SKU ID') }),
    validateCartAllocations: (ids) =>
      shop.posRoute('validate-allocations', { ids: idList(ids, 'Invalid ProductItem IDs.') }),
    getSkuTaxes: (skuIds) => shop.posRoute('sku-taxes', { ids: idList(skuIds, 'Invalid SKU IDs.') }),
    findBillByKey: (billKey) => shop.posRoute('find-bill-by-key', { billKey: requiredText(billKey, 'Bill key') }),

    // A single counter: the sale prints where it runs
    completeSale: (input) =>
      afterLocalChange(
        shop.posRoute('complete-sale', asOwnBill('PAID', requireRecord(input, 'Invalid POS sale input.'))),
      ),
    replaceCompletedSale(saleId, input) {
      // The edited bill is noted as paid under its own key; the sale it replaces is named
      // separately by `saleId`.
      const sale = asOwnBill('PAID', requireRecord(input, 'Invalid edited POS sale input.'));
      return afterLocalChange(
        shop.posRoute('replace-sale', { saleId: requiredText(saleId, 'Original sale ID'), sale }),
      );
    },
    lookupSaleByReceipt: (value) => shop.posRoute('lookup-receipt', { value: requiredText(value, 'Bill barcode') }),
    cancelCompletedSale: (saleId, userId) =>
      afterLocalChange(
        shop.posRoute('cancel-completed', { saleId: requiredText(saleId, 'Sale ID'), userId: textOr(userId, null) }),
      ),
    // The filter may be an object or plain search text. An object is preferred, and when neither
    // was sent the filter is an empty string.
    salesHistory: (input) => shop.posRoute('sales-history', { filter: recordOrAbsent(input) ?? textOr(input, '') }),

    // Separate counters
    async createBill(input) {
      // Noted as 'SENT' and not 'PAID', because at separate counters the payment follows as a step
      // of its own.
      const bill = await afterLocalChange(shop.createSalesBill(asOwnBill('SENT', input)));
      // Runs after the bill has been created, so a refused bill prints nothing. The outcome of the
      // print is added to the answer beside the bill's own fields.
      return { ...bill, print: await receipts.afterBill(bill.saleId) };
    },
    paymentQueue: (search) => shop.paymentQueue(textOr(search, '')),
    deliveryQueue: (search) => shop.deliveryQueue(textOr(search, '')),
    getSale: (saleId) => shop.getSale(requiredText(saleId, 'Sale ID')),
    async recordPayment(input) {
      // Noted by sale ID before the payment leaves, so the note exists even if the answer does not
      // arrive. A bill made at another counter thereby also becomes known here.
      noteOwnBill('PAID', input?.saleId);
      const payment = await afterLocalChange(shop.recordSalesPayment(input));
      return { ...payment, print: await receipts.afterPayment(payment.saleId) };
    },
    async completeDelivery(input) {
      const delivery = await afterLocalChange(shop.completeSalesDelivery(input));
      return { ...delivery, print: await receipts.afterDelivery(delivery.saleId) };
    },
    cancelSale: (saleId, userId) =>
      afterLocalChange(shop.cancelSale(requiredText(saleId, 'Sale ID'), textOr(userId, null))),

    // Exchanges
    lookupExchangeSale: (value) => shop.lookupExchangeSale(requiredText(value, 'Original bill or sold item barcode')),
    async confirmExchange(input) {
      const exchange = await afterLocalChange(shop.confirmExchange(input));
      // Uses the exchange's own ID, where the other receipts go by the sale ID.
      return { ...exchange, print: await receipts.afterExchange(exchange.exchangeId) };
    },
    lookupExchangeCredit: (value) => shop.lookupExchangeCredit(requiredText(value, 'Exchange credit')),
    reserveExchangeCredit: (input) => shop.reserveExchangeCredit(input),
    releaseExchangeCredit: (input) =>
      shop.releaseExchangeCredit(
        requiredText(input?.reservationToken, 'Exchange reservation'),
        textOr(input?.userId, null),
      ),

    // This computer's receipt printer
    reprintLastBill: () => receipts.reprintLast(),
    reprintSale: (saleId) => receipts.reprint(requiredText(saleId, 'Sale ID')),
    getPrintingConfiguration: (printerId) => printer.getConfiguration(textOr(printerId, undefined)),
    savePrintingConfiguration: (input) =>
      printer.saveConfiguration(requireRecord(input, 'Invalid printing configuration.')),
    testReceiptPrinter: async (printerId, input) =>
      printer.testPrint(textOr(printerId, undefined), recordOrAbsent(input), await letterhead()),
    async previewReceipt(input) {
      // Awaited before the preview is drawn, so that the drawing is ready when the printer service
      // needs it.
      await prepareDrawing();
      return printer.preview(recordOrAbsent(input), await letterhead());
    },

    // The cash shift
    getCashSession: () => shop.posRoute('cash-status', {}),
    // The period's limits are converted to numbers here, as for the expense summary.
    cashSessionHistory: (start, end) => shop.posRoute('cash-history', { start: Number(start), end: Number(end) }),
    openCashSession: (value) => afterLocalChange(shop.posRoute('cash-open', { value })),
    recordCashMovement: (value) => afterLocalChange(shop.posRoute('cash-movement', { value })),
    closeCashSession: (value) => afterLocalChange(shop.posRoute('cash-close', { value })),

    // This computer's till
    getSettings: () => settings.get(),
    saveSettings: (input) => settings.save(input),
    manualItemSuggestions: (query) => settings.manualSuggestions(textOr(query, '')),
    completedBillCount: () => settings.completedToday(),
  });
}

/** Notes the bill before it leaves, so that it can be reprinted even when its answer is lost. */
function asOwnBill<Bill extends BillContents>(action: OwnBill['action'], bill: Bill): Bill {
  // Keeps a key the page has already given, so a repeated request stays the same bill; without
  // one, a random UUID is made.
  const billKey = optionalText(bill?.billKey) ?? randomUUID();
  noteOwnBill(action, billKey);
  // The key comes after the spread, so it replaces a missing or blank one. The noted key and the
  // sent key are therefore the same, and `findBillByKey` can look the bill up by it.
  return { ...bill, billKey };
}

function idList(ids: string[], refusal: string): string[] {
  // One entry that is not text refuses the whole list, since dropping it would leave an item
  // unchecked without notice. An empty list passes.
  if (!Array.isArray(ids) || ids.some((id) => typeof id !== 'string')) {
    throw new Error(refusal);
  }
  return ids;
}

function barcodeLookup(input: string | BarcodeLookupRequest): Required<BarcodeLookupRequest> {
  // Accepts a bare barcode as well as a full request: 'A1' becomes `{ barcode: 'A1',
  // excludedProductItemIds: [] }`.
  const request: BarcodeLookupRequest = typeof input === 'string' ? { barcode: input } : input;
  // Unlike `idList`, this list is filtered and not refused: `['x', 7]` becomes `['x']`, and
  // anything but a list becomes an empty one. The barcode itself is still required.
  const excluded = request?.excludedProductItemIds;
  return {
    barcode: requiredText(request?.barcode, 'Barcode'),
    excludedProductItemIds: Array.isArray(excluded) ? excluded.filter((id) => typeof id === 'string') : [],
  };
}
