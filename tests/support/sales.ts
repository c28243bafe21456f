/*
 * Builds bills, payments, exchanges, credits and shifts for tests by calling the shop's own
 * services, so that a test starts from data the product itself wrote. Row builders make the lines,
 * `aSaleRequest` wraps them in a request, and the sale helpers send it. A bill from `anUnpaidBill`
 * can go on to `aPayment`, and the answer of `aReservedCredit` can be spread into the fields of a
 * later bill. Fields given by the caller are spread last, so they override a default. The clock
 * helpers change the time that `Date` reports to the whole test.
 */
import { randomUUID } from 'node:crypto';
import { vi } from 'vitest';
import type {
  BillCreationRequest,
  BillCreationResult,
  InventorySubmissionRow,
  ManualSubmissionRow,
  PaymentRequest,
  PaymentResult,
  SaleCompletionRequest,
  SaleSubmissionRow,
} from '#common/sales/bill-requests';
import type { CashSessionState } from '#common/sales/cash-session';
import type { ExchangeConfirmationRequest, ExchangeEligibility, ExchangeResult } from '#common/sales/exchange';
import { queryOne } from '#core/database/connection';
import { type PaidSale, replaceSale, sellAtCounter } from '#core/pos/counter/counter-sale';
import { ExchangeWorkflowService } from '#core/pos/exchange-workflow-service';
import { PosCashSessionService } from '#core/pos/pos-cash-session-service';
import { PosRepository } from '#core/pos/pos-repository';
import { SalesWorkflowService } from '#core/pos/sales-workflow-service';

// Every builder goes through the real operations, but prints nothing.

export const CASHIER = 'Asha';

/**
 * These four look the service up at each call, so importing this file creates none.
 */
export const till = () => PosRepository.getInstance();
export const sales = () => SalesWorkflowService.getInstance();
export const exchanges = () => ExchangeWorkflowService.getInstance();
export const cashSessions = () => PosCashSessionService.getInstance();

/** Units of one SKU, at the first one's price unless the fields name another. */
export function rowOf(units: { id: string }[], fields: Partial<InventorySubmissionRow> = {}): InventorySubmissionRow {
  // The price stored on the unit wins over the current price of its SKU, which counts only where
  // the unit has none.
  const first = queryOne<Pick<InventorySubmissionRow, 'productId' | 'skuId' | 'unitPrice'>>(
    `SELECT sku.product_id AS productId, sku.id AS skuId,
            COALESCE(item.selling_price_snapshot, sku.selling_price) AS unitPrice
     FROM product_items item
     JOIN product_skus sku ON sku.id = item.product_sku_id
     WHERE item.id = ?`,
    [units[0]?.id ?? null],
  );
  // An empty list binds null, which equals no id in SQL, so it ends here and not in a row without
  // a product.
  if (!first) {
    throw new Error('A row needs at least one unit.');
  }
  return {
    lineType: 'INVENTORY',
    ...first,
    productItemIds: units.map((unit) => unit.id),
    originalStockStatus: 'AVAILABLE',
    sellOverride: false,
    ...fields,
  };
}

/**
 * Damaged stock is sold with the override set, unlike the default row.
 */
export function damagedRowOf(units: { id: string }[]): InventorySubmissionRow {
  return rowOf(units, { originalStockStatus: 'DAMAGED', sellOverride: true });
}

/**
 * A line without product, SKU or units, so it takes nothing from stock.
 */
export function manualRow(unitPrice: number, fields: Partial<ManualSubmissionRow> = {}): ManualSubmissionRow {
  return {
    lineType: 'MANUAL',
    productId: null,
    skuId: null,
    productItemIds: [],
    originalStockStatus: 'AVAILABLE',
    sellOverride: false,
    manualName: 'Alteration',
    quantity: 1,
    unitPrice,
    ...fields,
  };
}

/** Paid in exact cash unless the fields say otherwise. */
export function aSaleRequest(
  items: SaleSubmissionRow[],
  fields: Partial<SaleCompletionRequest> = {},
): SaleCompletionRequest {
  return { items, cashier: CASHIER, paymentMode: 'CASH', ...fields };
}

export function aSale(items: SaleSubmissionRow[], fields: Partial<SaleCompletionRequest> = {}): PaidSale {
  return sellAtCounter(aSaleRequest(items, fields));
}

/**
 * Sends a complete new request for the bill, not a list of changes: rows left out of `items` are
 * not carried over here.
 */
export function anEditedSale(
  saleId: string,
  items: SaleSubmissionRow[],
  fields: Partial<SaleCompletionRequest> = {},
): PaidSale {
  return replaceSale(saleId, aSaleRequest(items, fields));
}

export function anUnpaidBill(
  items: SaleSubmissionRow[],
  fields: Partial<BillCreationRequest> = {},
): BillCreationResult {
  return sales().createBill({ items, cashier: CASHIER, ...fields });
}

export function aPayment(
  bill: Pick<BillCreationResult, 'saleId' | 'amountPayable'>,
  fields: Partial<PaymentRequest> = {},
): PaymentResult {
  // The key is made from the bill's id, so a second call for the same bill repeats it. A test that
  // wants a separate payment must pass its own key.
  return sales().recordPayment({
    saleId: bill.saleId,
    idempotencyKey: `payment:${bill.saleId}`,
    method: 'CASH',
    amount: bill.amountPayable,
    ...fields,
  });
}

export function eligibilityOf(saleIdOrBarcode: string): ExchangeEligibility {
  const found = exchanges().lookupSale(saleIdOrBarcode);
  // A lookup can answer with a list of bills; callers here need exactly one.
  if (Array.isArray(found)) {
    throw new Error('Several bills hold this barcode.');
  }
  return found;
}

/** Returns `quantity` units of the bill's first line, for store credit unless the fields say otherwise. */
export function anExchange(
  saleId: string,
  { quantity = 1, ...fields }: Partial<ExchangeConfirmationRequest> & { quantity?: number } = {},
): ExchangeResult {
  // A slice, not an index, so a bill without lines gives an empty request and the service decides
  // about it.
  const firstLine = eligibilityOf(saleId).items.slice(0, 1);
  // Unlike a payment, the default key is random, so two calls for one bill are two exchanges and
  // not a repeat.
  return exchanges().confirm({
    originalSaleId: saleId,
    idempotencyKey: `exchange:${saleId}:${randomUUID()}`,
    items: firstLine.map((line) => ({
      originalSaleItemId: line.saleItemId,
      quantity,
      productItemIds: line.productItemIds.slice(0, quantity),
    })),
    userId: CASHIER,
    ...fields,
  });
}

/** Reserves the credit, and answers the fields with which a bill spends it. */
export function aReservedCredit({ creditNumber }: { creditNumber: string }, reservationToken = 'bill-tab-1') {
  const credit = exchanges().reserveCredit({ creditNumber, reservationToken });
  return { exchangeCreditId: credit.id, exchangeReservationToken: reservationToken };
}

export function anOpenShift(total = 1000): CashSessionState {
  // The amount is in rupees, entered under the single name `total` instead of being split into
  // notes and coins.
  return cashSessions().open({ denominations: { total }, userId: CASHIER });
}

export function expectedCash(): number {
  return cashSessions().getStatus().expectedCash;
}

/** Stops the clock at a local time. `useShop` starts it again after the test. */
export function freezeClock(localTime = '2026-09-02T10:00:00'): void {
  // Only `Date` is faked, so timers and promises go on working and awaited code does not hang.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(localTime) });
}

export function moveClock(milliseconds = 60_000): void {
  // Works without `freezeClock` too, and the clock then stands still at the new time. A negative
  // number moves it back.
  vi.setSystemTime(Date.now() + milliseconds);
}
