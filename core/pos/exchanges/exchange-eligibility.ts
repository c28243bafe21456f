/*
 * Works out what may still be returned from a bill and what it is worth. Reasons that bar the
 * whole bill are found once and passed to each line, which looks for reasons of its own only when
 * the bill has none. Line values come from the totals of all the bill's lines together, so a line
 * cannot be assessed from its own row alone. Nothing is written here, and the answer holds for the
 * moment of asking, as it depends on the clock and on exchanges stored so far.
 */
import { startOfLocalDayAfter } from '#common/local-date';
import { roundMoney, withoutNoise } from '#common/money';
import { type BillLineRow, type BillRow, MANUAL_PRODUCT_ID } from '#common/sales/bill';
import type { ExchangeableLine, ExchangeEligibility } from '#common/sales/exchange';
import { netLineTotal } from '#common/sales/exchange-value';
import { NOT_COMPLETED } from '#common/sales/scanned-return';
import { queryAll, queryValue } from '#core/database/connection';
import { EFFECTIVE_EXCHANGE_STATUSES_SQL, exchangedFromLineSql } from '#core/sale-records/sale-conditions';
import { completedPaymentOf } from '#core/sale-records/sale-details';

/**
 * Stands in when the settings row or its value is missing.
 */
const DEFAULT_PERIOD_DAYS = 7;

interface SoldLineRow extends BillLineRow {
  exchanged_quantity: number;
  exchanged_value: number;
  /** Joined with "|". */
  returnable_item_ids: string | null;
}

export interface AssessedLine {
  offer: ExchangeableLine;
  /** Net of the bill's Return Cash. */
  lineTotal: number;
  /**
   * What earlier exchanges have already given for this line.
   */
  refunded: number;
  isManual: boolean;
}

/** Tells for every line of a bill how much of it can still come back, or why none can. */
export function describeSale(sale: BillRow): ExchangeEligibility {
  return {
    sale,
    exchangePeriodDays: exchangePeriodDays(),
    items: assessLines(sale).map((line) => line.offer),
    scanned: null,
  };
}

export function assessLines(sale: BillRow): AssessedLine[] {
  const billReason = saleReason(sale);
  const lines = soldLines(sale.id);
  const totals = lines.map((line) => line.line_total);
  return lines.map((line, position) =>
    assessLine(line, netLineTotal(totals, position, sale.cash_return_amount), billReason),
  );
}

function exchangePeriodDays(): number {
  return (
    queryValue<number>('SELECT exchange_period_days FROM sales_exchange_settings WHERE id = 1') ?? DEFAULT_PERIOD_DAYS
  );
}

/**
 * The first reason found wins: an uncompleted bill, then a missing payment, then the expired
 * period.
 */
function saleReason(sale: BillRow): string | null {
  if (sale.workflow_status !== 'COMPLETED') {
    return NOT_COMPLETED;
  }
  if (!completedPaymentOf(sale.id)) {
    return 'Original sale has no completed payment.';
  }
  // The receipt prints the last day, and all of that day counts.
  const expiry = startOfLocalDayAfter(sale.completed_at, exchangePeriodDays() + 1);
  // With a period of 7 days, a bill completed on the 1st expires as the 9th begins, so goods can
  // come back through the whole of the 8th.
  return Date.now() >= expiry ? 'Exchange period expired.' : null;
}

function soldLines(billId: string): SoldLineRow[] {
  // A unit stays returnable until an exchange in an effective status holds it for this same line.
  // When no unit is left, group_concat gives null. The fixed order makes the list the same at each
  // reading.
  return queryAll<SoldLineRow>(
    `SELECT line.*,
            ${exchangedFromLineSql('quantity')} AS exchanged_quantity,
            ${exchangedFromLineSql('exchange_value')} AS exchanged_value,
            (
              SELECT group_concat(link.product_item_id, '|' ORDER BY link.product_item_id)
              FROM sales_invoice_product_items link
              WHERE link.invoice_item_id = line.id AND NOT EXISTS (
                SELECT 1 FROM exchange_items returned
                CROSS JOIN exchanges exchange ON exchange.id = returned.exchange_id
                WHERE returned.original_sale_item_id = line.id
                  AND returned.original_product_item_id = link.product_item_id
                  AND exchange.status IN ${EFFECTIVE_EXCHANGE_STATUSES_SQL}
              )
            ) AS returnable_item_ids
     FROM sales_invoice_items line
     WHERE line.invoice_id = ?
     ORDER BY line.line_number`,
    [billId],
  );
}

function assessLine(line: SoldLineRow, lineTotal: number, billReason: string | null): AssessedLine {
  const isManual = line.line_type === 'MANUAL' || line.product_id === MANUAL_PRODUCT_ID;
  // Subtracting fractional quantities can leave a tiny remainder, which would otherwise pass for
  // goods still out. The result does not go below 0.
  const remainingQuantity = Math.max(0, withoutNoise(line.quantity - line.exchanged_quantity));
  const productItemIds = line.returnable_item_ids?.split('|') ?? [];

  // The order decides which reason the cashier sees. Manual lines skip the checks on the
  // returnable mark and on physical units.
  const lineReason = (): string | null => {
    if (!isManual && !line.is_returnable_at_sale) {
      return 'This item was sold as non-returnable.';
    }
    // A remainder of 0.5 gets the first text and a remainder of 0 the second.
    if (remainingQuantity < 1) {
      return remainingQuantity > 0
        ? 'Less than one whole unit cannot be returned.'
        : 'This quantity has already been exchanged.';
    }
    // Each whole unit needs its own item: with 2 remaining and 1 unit listed, the line is refused
    // entirely.
    const unitsAreMissing = !isManual && productItemIds.length < remainingQuantity;
    return unitsAreMissing ? 'Original physical item identity is unavailable.' : null;
  };
  const reason = billReason ?? lineReason();

  // For a line of 300 with 3 sold and 1 returned, the unit value is 100 and the exchange value 300
  // - 300 * 1 / 3 = 200. The rest is taken from the line total rather than from the rounded unit
  // value, so rounding does not add up over the units. Both values are filled in even when the
  // line is not eligible.
  const offer = {
    saleItemId: line.id,
    productId: line.product_id,
    skuId: line.product_sku_id,
    productName: line.product_name,
    variantLabel: line.variant_label,
    barcode: line.barcode,
    soldQuantity: line.quantity,
    previouslyExchangedQuantity: line.exchanged_quantity,
    remainingQuantity,
    eligible: reason === null,
    reason,
    unitValue: roundMoney(lineTotal / line.quantity),
    exchangeValue: roundMoney(lineTotal - (lineTotal * line.exchanged_quantity) / line.quantity),
    productItemIds,
  };
  return { offer, lineTotal, refunded: line.exchanged_value, isManual };
}
