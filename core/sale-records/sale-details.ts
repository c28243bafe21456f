import type { BillRow, PaymentRow } from '#common/sales/bill';
import type { AppliedExchangeCredit, SaleDetails, SaleDetailsLine, SaleExchange } from '#common/sales/sale-details';
import { queryAll, queryOne } from '#core/database/connection';
import { findBill } from './bill-records.ts';
import { exchangedFromLineSql, RETURNED_ROWS_SQL, RETURNED_UNITS_SQL, unitLabelSql } from './sale-conditions.ts';

export function findSaleDetails(idOrNumber: string): SaleDetails | null {
  const bill = findBill(idOrNumber);
  return bill ? saleDetailsOf(bill) : null;
}

export function saleDetailsOf(sale: BillRow): SaleDetails {
  return {
    sale,
    items: linesOf(sale.id),
    payment: completedPaymentOf(sale.id),
    exchanges: exchangesOf(sale.id),
    appliedExchangeCredit: sale.exchange_credit_id ? appliedCredit(sale.exchange_credit_id) : null,
  };
}

export function completedPaymentOf(billId: string): PaymentRow | null {
  const payment = queryOne<PaymentRow>(
    `SELECT * FROM sales_payments
     WHERE invoice_id = ? AND status = 'COMPLETED'
     ORDER BY completed_at DESC
     LIMIT 1`,
    [billId],
  );
  return payment ?? null;
}

function joinedOverUnitsSql(value: string, separator: string): string {
  return `(
    SELECT COALESCE(group_concat(${value}, '${separator}' ORDER BY item.created_at, item.id), '')
    FROM sales_invoice_product_items link
    CROSS JOIN product_items item ON item.id = link.product_item_id
    WHERE link.invoice_item_id = line.id
  )`;
}

const STATE_BEFORE_SALE_SQL = `(
  SELECT (
    SELECT earlier.state FROM inventory_product_item_state_events earlier
    WHERE earlier.product_item_id = sold.product_item_id AND earlier.created_at < sold.created_at
    ORDER BY earlier.created_at DESC, earlier.id DESC
    LIMIT 1
  )
  FROM sales_invoice_product_items link
  CROSS JOIN inventory_product_item_state_events sold ON sold.product_item_id = link.product_item_id
  WHERE link.invoice_item_id = line.id AND sold.state = 'SOLD'
  ORDER BY sold.created_at DESC, sold.id DESC
  LIMIT 1
)`;

function linesOf(billId: string): SaleDetailsLine[] {
  return queryAll<SaleDetailsLine>(
    `SELECT line.*, sku.model_name, color.name AS color_name, size.name AS size_name,
            ${joinedOverUnitsSql(unitLabelSql('item'), ' · ')} AS barcodes,
            ${joinedOverUnitsSql('item.id', '|')} AS product_item_ids,
            COALESCE(${STATE_BEFORE_SALE_SQL}, 'AVAILABLE') AS original_stock_status,
            ${exchangedFromLineSql('quantity')} AS exchanged_quantity,
            ROUND(${exchangedFromLineSql('exchange_value')}, 2) AS exchanged_value
     FROM sales_invoice_items line
     LEFT JOIN product_skus sku ON sku.id = line.product_sku_id
     LEFT JOIN masters color ON color.id = sku.color_id
     LEFT JOIN masters size ON size.id = sku.size_id
     WHERE line.invoice_id = ?
     ORDER BY line.line_number`,
    [billId],
  );
}

function exchangesOf(billId: string): SaleExchange[] {
  return queryAll<SaleExchange>(
    `SELECT exchange.id, exchange.exchange_number, exchange.status, exchange.total_credit_amount,
            exchange.created_at, exchange.completed_at,
            credit.credit_number, credit.status AS credit_status, credit.amount AS credit_amount,
            credit.available_amount, credit.consumed_by_sale_id,
            spender.invoice_number AS consumed_by_invoice_number,
            ${RETURNED_ROWS_SQL} AS returned_item_count,
            ${RETURNED_UNITS_SQL} AS returned_quantity
     FROM exchanges exchange
     LEFT JOIN exchange_credits credit ON credit.exchange_id = exchange.id
     LEFT JOIN sales_invoices spender ON spender.id = credit.consumed_by_sale_id
     WHERE exchange.original_sale_id = ?
     ORDER BY exchange.created_at DESC, exchange.exchange_number DESC`,
    [billId],
  );
}

function appliedCredit(creditId: string): AppliedExchangeCredit | null {
  const credit = queryOne<AppliedExchangeCredit>(
    `SELECT credit.*, exchange.exchange_number, exchange.original_invoice_number
     FROM exchange_credits credit
     JOIN exchanges exchange ON exchange.id = credit.exchange_id
     WHERE credit.id = ?`,
    [creditId],
  );
  return credit ?? null;
}
