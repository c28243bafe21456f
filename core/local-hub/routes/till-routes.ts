/*
 * Holds two tables for the till. The first covers item lookups, completed sales, sales history and
 * the cash session; the second takes a bill through payment and delivery and handles exchanges and
 * their credits. Entries that change the state of a sale or a credit name an event, which is
 * published after a successful run, whether local or routed. The two history lists are read on a
 * background thread, and the rest is answered by the services here.
 */
import type {
  BillCreationRequest,
  DeliveryRequest,
  PaymentRequest,
  SaleCompletionRequest,
} from '#common/sales/bill-requests';
import type { CashMovementRequest, CashSessionCloseRequest, CashSessionOpenRequest } from '#common/sales/cash-session';
import type { CreditReservationRequest, ExchangeConfirmationRequest } from '#common/sales/exchange';
import type { PrintResult } from '#common/sales/print-result';
import type { SalesHistoryFilter } from '#common/sales/sales-history';
import { ExchangeWorkflowService } from '#core/pos/exchange-workflow-service';
import { recordReprint } from '#core/pos/counter/print-records';
import { datedFilter } from '#core/pos/history/sales-history';
import { PosCashSessionService } from '#core/pos/pos-cash-session-service';
import { PosRepository } from '#core/pos/pos-repository';
import { PosSaleService } from '#core/pos/pos-sale-service';
import { SalesWorkflowService } from '#core/pos/sales-workflow-service';
import { findExchangeReceipt } from '#core/sale-records/exchange-receipt';
import { inBackground } from './background-reads.ts';
import { list, onlyText, text, textOrNull } from './member-readers.ts';
import { action, valueAction } from './route-action.ts';

/**
 * A routed scan without exclusions gets an empty list from its reader. In a local call the member
 * stays `undefined`.
 */
interface Scan {
  barcode: string;
  excludedProductItemIds?: string[];
}

/**
 * Shared by both cancel actions, whose readers treat `userId` differently. `onlyText` makes 12
 * null and keeps an empty string; `textOrNull` makes 12 "12" and an empty string null.
 */
interface Cancellation {
  saleId: string;
  userId?: string | null;
}

/**
 * `saleId` travels beside the print result. The action splits it off and passes the remaining
 * members on as the result.
 */
interface Reprint extends PrintResult {
  saleId: string;
}

interface CreditRelease {
  reservationToken: string;
  userId?: string | null;
}

/**
 * Each service is fetched when an action runs, so loading these tables does not call
 * `getInstance`.
 */
const lookups = () => PosRepository.getInstance();
const counter = () => PosSaleService.getInstance();
const bills = () => SalesWorkflowService.getInstance();
const exchanges = () => ExchangeWorkflowService.getInstance();
const cash = () => PosCashSessionService.getInstance();

/**
 * Replacing a completed sale publishes the same event as completing one, so listeners cannot tell
 * the two apart by its type. `lookup-receipt` also has a single `value`, but uses `action` because
 * it needs a reader, which `valueAction` cannot take. In `sales-history`, `datedFilter` is applied
 * before the call, so the thread receives its result and not the raw filter; a missing filter is
 * treated as an empty string.
 */
export const POS_ROUTES = {
  'lookup-barcode': action(
    ({ barcode, excludedProductItemIds }: Scan) => lookups().lookupBarcode(barcode, excludedProductItemIds),
    {
      reads: { barcode: text, excludedProductItemIds: list },
    },
  ),
  'search-products': action(({ query }: { query: string }) => lookups().searchProducts(query), {
    reads: { query: text },
  }),
  'available-items': action(({ skuId }: { skuId: string }) => lookups().getAvailableProductItems(skuId), {
    reads: { skuId: text },
  }),
  'validate-allocations': action(({ ids }: { ids: string[] }) => lookups().validateCartAllocations(ids), {
    reads: { ids: list },
  }),
  'sku-taxes': action(({ ids }: { ids: string[] }) => lookups().getSkuTaxes(ids), { reads: { ids: list } }),

  'complete-sale': action((sale: SaleCompletionRequest) => counter().complete(sale), {
    event: { type: 'PAYMENT_COMPLETED' },
  }),
  'replace-sale': action(
    ({ saleId, sale }: { saleId: string; sale: SaleCompletionRequest }) => counter().replaceCompleted(saleId, sale),
    {
      reads: { saleId: text },
      event: { type: 'PAYMENT_COMPLETED' },
    },
  ),
  'find-bill-by-key': action(({ billKey }: { billKey: string }) => bills().findBillByKey(billKey), {
    reads: { billKey: text },
  }),
  'lookup-receipt': action(({ value }: { value: string }) => bills().lookupSaleByReceipt(value), {
    reads: { value: text },
  }),
  'cancel-completed': action(({ saleId, userId }: Cancellation) => bills().cancelCompletedSale(saleId, userId), {
    reads: { saleId: text, userId: onlyText },
    event: { type: 'SALE_CANCELLED' },
  }),
  'record-reprint': action(({ saleId, ...print }: Reprint) => recordReprint(saleId, print), {
    reads: { saleId: text, success: Boolean, message: text },
  }),
  'sales-history': action(({ filter }: { filter?: SalesHistoryFilter | string }) =>
    inBackground('salesHistory', datedFilter(filter ?? '')),
  ),

  'cash-status': action(() => cash().getStatus()),
  'cash-history': action(
    ({ start, end }: { start: number; end: number }) => inBackground('sessionHistory', start, end),
    {
      reads: { start: Number, end: Number },
    },
  ),
  'cash-open': valueAction((value: CashSessionOpenRequest) => cash().open(value)),
  'cash-movement': valueAction((value: CashMovementRequest) => cash().recordMovement(value)),
  'cash-close': valueAction((value: CashSessionCloseRequest) => cash().close(value)),
};

/**
 * The events follow a bill along its way: awaiting payment after `create-bill`, then payment
 * completed, then delivery completed, or cancelled. Reserving and releasing a credit also set
 * `routedEntityType`, which the event for a confirmed exchange does not. The queue searches read a
 * missing `search` as an empty string. Bills, payments, deliveries, confirmed exchanges and
 * reservations have no readers here, so their whole body is the argument of the service call.
 */
export const SALES_ROUTES = {
  'create-bill': action((bill: BillCreationRequest) => bills().createBill(bill), {
    event: { type: 'SALE_AWAITING_PAYMENT' },
  }),
  'payment-queue': action(({ search }: { search: string }) => bills().paymentQueue(search), {
    reads: { search: text },
  }),
  'delivery-queue': action(({ search }: { search: string }) => bills().deliveryQueue(search), {
    reads: { search: text },
  }),
  'get-sale': action(({ saleId }: { saleId: string }) => bills().getSale(saleId), { reads: { saleId: text } }),
  'record-payment': action((payment: PaymentRequest) => bills().recordPayment(payment), {
    event: { type: 'PAYMENT_COMPLETED' },
  }),
  'complete-delivery': action((delivery: DeliveryRequest) => bills().completeDelivery(delivery), {
    event: { type: 'DELIVERY_COMPLETED' },
  }),
  'cancel-sale': action(({ saleId, userId }: Cancellation) => bills().cancelSale(saleId, userId), {
    reads: { saleId: text, userId: textOrNull },
    event: { type: 'SALE_CANCELLED' },
  }),

  'lookup-exchange-sale': action(({ value }: { value: string }) => exchanges().lookupSale(value), {
    reads: { value: text },
  }),
  'confirm-exchange': action((exchange: ExchangeConfirmationRequest) => exchanges().confirm(exchange), {
    event: { type: 'EXCHANGE_CREDIT_ISSUED' },
  }),
  'get-exchange-receipt': action(({ exchangeId }: { exchangeId: string }) => findExchangeReceipt(exchangeId), {
    reads: { exchangeId: text },
  }),
  'lookup-exchange-credit': action(
    ({ creditNumber }: { creditNumber: string }) => exchanges().lookupCredit(creditNumber),
    { reads: { creditNumber: text } },
  ),
  'reserve-exchange-credit': action((reservation: CreditReservationRequest) => exchanges().reserveCredit(reservation), {
    event: { type: 'EXCHANGE_CREDIT_RESERVED', routedEntityType: 'EXCHANGE_CREDIT' },
  }),
  'release-exchange-credit': action(releaseCredit, {
    reads: { reservationToken: text, userId: textOrNull },
    event: { type: 'EXCHANGE_CREDIT_RELEASED', routedEntityType: 'EXCHANGE_CREDIT' },
  }),
};

/**
 * Gives the caller a fixed answer in place of whatever the service returns.
 */
function releaseCredit({ reservationToken, userId }: CreditRelease): { released: true } {
  // If this throws, no answer is given and the release event is not published, since events follow
  // successful runs only.
  exchanges().releaseCredit(reservationToken, userId);
  return { released: true };
}
