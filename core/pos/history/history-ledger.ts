import { RETURN_ROW_PREFIX } from '#common/sales/sales-history';
import { PAID_STATES_SQL, RETURNED_ROWS_SQL, RETURNED_UNITS_SQL } from '#core/sale-records/sale-conditions';
import { BILL_TIME_SQL, EXCHANGE_TIME_SQL, inWindowSql } from './history-window.ts';

const BILLS_SQL = `
  SELECT bill.id, bill.id AS detail_sale_id, bill.invoice_number, bill.workflow_status,
         IIF(bill.exchange_credit_amount > 0, 'EXCHANGE', 'SALE') AS bill_type,
         bill.subtotal, bill.discount_total, bill.tax_amount, bill.grand_total,
         bill.amount_payable, bill.exchange_credit_amount,
         bill.cashier, bill.device_id, bill.print_status,
         bill.created_at, bill.completed_at, bill.delivered_at, bill.cancelled_at, ${BILL_TIME_SQL} AS sale_time,
         payment.payment_mode, payment.reference_number, payment.payment_number,
         payment.cash_amount, payment.upi_amount,
         bill.cash_return_amount + IIF(
           bill.exchange_credit_id IS NOT NULL AND bill.amount_payable < 0
             AND bill.workflow_status IN ${PAID_STATES_SQL},
           -bill.amount_payable,
           0
         ) AS cash_paid_back,
         NULL AS returned_rows, NULL AS returned_units
  FROM sales_invoices bill
  LEFT JOIN sales_payments payment ON payment.invoice_id = bill.id AND payment.status = 'COMPLETED'
  WHERE ${inWindowSql(BILL_TIME_SQL)}`;

/** The same columns, in the same order. */
const CASH_REFUNDS_SQL = `
  SELECT '${RETURN_ROW_PREFIX}' || exchange.id, exchange.original_sale_id, exchange.exchange_number, 'COMPLETED',
         'RETURN',
         -exchange.total_credit_amount, 0, 0, -exchange.total_credit_amount,
         -exchange.total_credit_amount, 0,
         exchange.created_by_user_id, exchange.created_by_device_id, NULL,
         exchange.created_at, exchange.completed_at, NULL, NULL, ${EXCHANGE_TIME_SQL},
         'CASH', exchange.exchange_number, exchange.exchange_number,
         -exchange.total_credit_amount, 0,
         0,
         ${RETURNED_ROWS_SQL}, ${RETURNED_UNITS_SQL}
  FROM exchanges exchange
  CROSS JOIN exchange_credits credit ON credit.exchange_id = exchange.id
  WHERE ${inWindowSql(EXCHANGE_TIME_SQL)}
    AND exchange.status = 'CONSUMED' AND exchange.settlement_type = 'CASH_REFUND'
    AND credit.status = 'CONSUMED' AND credit.consumed_by_sale_id IS NULL`;

/**
 * Every bill of the time window with its payment, and a negative row for every exchange refunded in cash, so that
 * refunds lower the day's totals without any bill being changed. It is materialised so that the window, and not
 * some filter, decides which rows are read.
 */
export const SALES_HISTORY_LEDGER_SQL = `ledger AS MATERIALIZED (${BILLS_SQL} UNION ALL ${CASH_REFUNDS_SQL})`;
