import { trimmedText } from '#common/plain-values';
import {
  EMPTY_HISTORY_SUMMARY,
  type ExchangeHistoryRow,
  type SalesHistory,
  type SalesHistoryFilter,
  type SalesHistorySummary,
} from '#common/sales/sales-history';
import { queryAll, queryOne } from '#core/database/connection';
import { RETURNED_ROWS_SQL, RETURNED_UNITS_SQL } from '#core/sale-records/sale-conditions';
import { EXCHANGE_TIME_SQL, historyWindow, inWindowSql, MOST_HISTORY_ROWS } from './history-window.ts';

const SEARCH_MATCHES_SQL = `
  exchange.exchange_number LIKE @pattern OR exchange.original_invoice_number LIKE @pattern
  OR credit.credit_number LIKE @pattern
  OR EXISTS (
    SELECT 1 FROM exchange_items returned
    CROSS JOIN sales_invoice_items line ON line.id = returned.original_sale_item_id
    WHERE returned.exchange_id = exchange.id
      AND (
        line.product_name LIKE @pattern OR line.variant_label LIKE @pattern OR line.barcode LIKE @pattern
        OR EXISTS (
          SELECT 1 FROM barcodes own
          WHERE own.product_item_id = returned.original_product_item_id AND own.is_primary = 1
            AND own.barcode LIKE @pattern
        )
      )
  )`;

/** A search ignores the time window, so that a credit note of last year can be found. */
export function exchangeHistory(filter: SalesHistoryFilter): SalesHistory {
  const search = trimmedText(filter.search);
  const params = search ? { pattern: `%${search}%` } : historyWindow(filter);
  const found = `
    FROM exchanges exchange
    LEFT JOIN exchange_credits credit ON credit.exchange_id = exchange.id
    LEFT JOIN sales_invoices spender ON spender.id = credit.consumed_by_sale_id
    WHERE ${search ? SEARCH_MATCHES_SQL : inWindowSql(EXCHANGE_TIME_SQL)}`;

  const rows = queryAll<ExchangeHistoryRow>(
    `SELECT exchange.id, exchange.original_sale_id AS detail_sale_id, exchange.exchange_number AS invoice_number,
            exchange.status AS workflow_status, 'EXCHANGE RECEIPT' AS bill_type,
            exchange.total_credit_amount AS subtotal, exchange.total_credit_amount AS grand_total,
            exchange.total_credit_amount AS amount_payable,
            0 AS discount_total, 0 AS tax_amount, 0 AS exchange_credit_amount,
            exchange.created_by_user_id AS cashier, exchange.created_by_device_id AS device_id,
            exchange.created_at, exchange.completed_at, ${EXCHANGE_TIME_SQL} AS sale_time,
            credit.credit_number AS payment_number, credit.status AS payment_mode,
            credit.amount AS credit_amount, credit.available_amount, credit.consumed_by_sale_id,
            spender.invoice_number AS consumed_by_invoice_number,
            ${RETURNED_ROWS_SQL} AS line_count, ${RETURNED_UNITS_SQL} AS item_quantity
     ${found}
     ORDER BY sale_time DESC, exchange.exchange_number DESC
     LIMIT ${MOST_HISTORY_ROWS}`,
    params,
  );
  const totals = queryOne<Partial<SalesHistorySummary>>(
    `SELECT COUNT(*) AS invoice_count, ROUND(TOTAL(exchange.total_credit_amount), 2) AS exchange_total ${found}`,
    params,
  );
  return { rows, summary: { ...EMPTY_HISTORY_SUMMARY, ...totals } };
}
