/*
 * Serves the till: finding goods, selling them, taking payment, delivering, exchanging and keeping
 * the cash session. A sale can be completed in one call, or go through `createBill`,
 * `recordPayment` and `completeDelivery`, with a queue each for payment and delivery. Exchanges
 * look up the earlier sale first, and their credit is reserved or released separately. Cash
 * session changes answer the same state type as `getCashSession`, so the caller can replace what
 * it holds.
 */
import type {
  BillCreationRequest,
  BillCreationResult,
  BillStatusResult,
  DeliveryRequest,
  DeliveryResult,
  PaymentRequest,
  PaymentResult,
  SaleCompletionRequest,
  SaleCompletionResult,
} from '#common/sales/bill-requests';
import type {
  CashMovementRequest,
  CashSessionCloseRequest,
  CashSessionHistoryRow,
  CashSessionOpenRequest,
  CashSessionState,
} from '#common/sales/cash-session';
import type {
  CreditReservationRequest,
  ExchangeConfirmationRequest,
  ExchangeCreditDetails,
  ExchangeResult,
  ExchangeSaleLookup,
} from '#common/sales/exchange';
import type {
  AvailableItem,
  BarcodeLookupRequest,
  BarcodeMatch,
  LookupCandidate,
  SkuTax,
} from '#common/sales/lookup-candidate';
import type { PosSettings } from '#common/sales/pos-settings';
import type { WithPrint } from '#common/sales/print-result';
import type { SaleDetails, SalesQueueEntry } from '#common/sales/sale-details';
import type { SalesHistory, SalesHistoryFilter } from '#common/sales/sales-history';

export interface PosApi {
  /**
   * Takes a bare barcode or a request object; null means that there is no match.
   */
  lookupBarcode(input: string | BarcodeLookupRequest): BarcodeMatch | null;
  searchProducts(query: string): LookupCandidate[];
  getAvailableProductItems(skuId: string): AvailableItem[];
  /** The ids that may still be sold. */
  validateCartAllocations(productItemIds: string[]): string[];
  /** As a bill made now would have them. */
  getSkuTaxes(skuIds: string[]): SkuTax[];
  /** The stored bill that an open bill has already become, if any. */
  findBillByKey(billKey: string): SaleDetails | null;

  completeSale(input: SaleCompletionRequest): SaleCompletionResult;
  /**
   * Needs the id of the sale being replaced beside a full completion request, not just the changed
   * fields.
   */
  replaceCompletedSale(saleId: string, input: SaleCompletionRequest): SaleCompletionResult;
  lookupSaleByReceipt(value: string): SaleDetails;
  /**
   * For a completed sale; `cancelSale` below has the same parameters and answer type, so the
   * compiler won't notice if the two are mixed up.
   */
  cancelCompletedSale(saleId: string, userId?: string | null): BillStatusResult;
  /**
   * Accepts a filter object or a plain string, so an implementation must tell the two apart.
   */
  salesHistory(input?: SalesHistoryFilter | string): SalesHistory;

  /**
   * The answer carries a print result beside the bill, as it does for payment, delivery and
   * exchange.
   */
  createBill(input: BillCreationRequest): WithPrint<BillCreationResult>;
  paymentQueue(search?: string): SalesQueueEntry[];
  deliveryQueue(search?: string): SalesQueueEntry[];
  getSale(saleId: string): SaleDetails;
  recordPayment(input: PaymentRequest): WithPrint<PaymentResult>;
  completeDelivery(input: DeliveryRequest): WithPrint<DeliveryResult>;
  cancelSale(saleId: string, userId?: string | null): BillStatusResult;

  lookupExchangeSale(value: string): ExchangeSaleLookup;
  confirmExchange(input: ExchangeConfirmationRequest): WithPrint<ExchangeResult>;
  lookupExchangeCredit(value: string): ExchangeCreditDetails;
  /**
   * Answers the same details as the lookup, so a screen can go on with one type.
   */
  reserveExchangeCredit(input: CreditReservationRequest): ExchangeCreditDetails;
  /** The page's member takes the token and the user id as two arguments. */
  releaseExchangeCredit(input: { reservationToken: string; userId: string | null }): { released: true };

  getCashSession(): CashSessionState;
  cashSessionHistory(start: number, end: number): CashSessionHistoryRow[];
  openCashSession(input: CashSessionOpenRequest): CashSessionState;
  recordCashMovement(input: CashMovementRequest): CashSessionState;
  closeCashSession(input: CashSessionCloseRequest): CashSessionState;

  getSettings(): PosSettings;
  saveSettings(input: PosSettings): PosSettings;
  manualItemSuggestions(query?: string): string[];
  completedBillCount(): number;
}
