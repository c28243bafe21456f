/*
 * Searches the sales, payment, exchange and credit tables for records that contradict one another.
 * Each entry of OFFENDERS pairs a description with a query that must return no rows, so empty
 * tables pass. Amounts are compared with a small tolerance because sums of fractions are inexact.
 * TOTAL yields 0 where a LEFT JOIN finds nothing, so a bill without payments is still compared
 * rather than dropped as NULL.
 */
import { expect } from 'vitest';
import { queryAll } from '#core/database/connection';

/**
 * SQL text, not a value: a query that embeds it must name sales_invoices `bill`. SQLite evaluates
 * it to 1 or 0, which the queries also use as a number. A PAID bill with 450 payable thus needs
 * one completed payment of 450, while a CANCELLED one needs none and a sum of 0. Keep the brackets
 * where it is multiplied or joined with OR.
 */
const IS_PAID = `bill.workflow_status IN ('PAID', 'READY_FOR_DELIVERY', 'COMPLETED')`;

// Each query lists offenders. The rules are written out again here, so that a fault in the product's own cannot hide.
const OFFENDERS: Record<string, string> = {
  'units on more than one live bill': `
    SELECT link.product_item_id
    FROM sales_invoice_product_items link
    JOIN sales_invoice_items line ON line.id = link.invoice_item_id
    JOIN sales_invoices bill ON bill.id = line.invoice_id
    WHERE bill.workflow_status <> 'CANCELLED' AND NOT EXISTS (
      SELECT 1 FROM exchange_items
      WHERE original_sale_item_id = line.id AND original_product_item_id = link.product_item_id
    )
    GROUP BY link.product_item_id
    HAVING COUNT(*) > 1`,

  'units still reserved by a bill that no longer awaits payment': `
    SELECT bill.invoice_number
    FROM sales_stock_reservations reservation
    JOIN sales_invoices bill ON bill.id = reservation.invoice_id
    WHERE reservation.status = 'ACTIVE' AND (${IS_PAID} OR bill.workflow_status = 'CANCELLED')`,

  'bills whose totals are not the sums of their lines': `
    SELECT bill.invoice_number
    FROM sales_invoices bill
    JOIN sales_invoice_items line ON line.invoice_id = bill.id
    GROUP BY bill.id
    HAVING ABS(TOTAL(line.line_total) - bill.grand_total) > 0.005
        OR ABS(TOTAL(line.line_tax) - bill.tax_amount) > 0.005
        OR ABS(TOTAL(line.line_discount) - bill.discount_total) > 0.005`,

  'bills whose payments are not what was payable': `
    SELECT bill.invoice_number
    FROM sales_invoices bill
    LEFT JOIN sales_payments payment ON payment.invoice_id = bill.id AND payment.status = 'COMPLETED'
    GROUP BY bill.id
    HAVING COUNT(payment.id) <> (${IS_PAID})
        OR ABS(TOTAL(payment.amount) - (${IS_PAID}) * MAX(0, COALESCE(bill.amount_payable, bill.grand_total))) >= 0.01`,

  'payments whose cash and UPI parts do not add up': `
    SELECT payment_number FROM sales_payments
    WHERE ABS(cash_amount + upi_amount - IIF(payment_mode = 'CARD', 0, amount)) >= 0.02`,

  'bills that count on a credit that is not theirs alone': `
    SELECT bill.invoice_number
    FROM sales_invoices bill
    JOIN exchange_credits credit ON credit.id = bill.exchange_credit_id
    WHERE bill.workflow_status <> 'CANCELLED'
      AND IIF(${IS_PAID}, credit.consumed_by_sale_id, credit.reserved_by_sale_id) IS NOT bill.id`,

  'credits spent on a bill that is not paid': `
    SELECT credit.credit_number
    FROM exchange_credits credit
    JOIN sales_invoices bill ON bill.id = credit.consumed_by_sale_id
    WHERE NOT ${IS_PAID} OR credit.status <> 'CONSUMED' OR credit.available_amount <> 0`,

  'credits that are not worth the goods that came back': `
    SELECT credit.credit_number
    FROM exchange_credits credit
    LEFT JOIN exchange_items returned ON returned.exchange_id = credit.exchange_id
    GROUP BY credit.id
    HAVING ABS(TOTAL(returned.exchange_value) - credit.amount) > 0.005`,

  'bill lines that returned more than they sold': `
    SELECT line.product_name
    FROM sales_invoice_items line
    JOIN exchange_items returned ON returned.original_sale_item_id = line.id
    GROUP BY line.id
    HAVING TOTAL(returned.quantity) > line.quantity OR TOTAL(returned.exchange_value) > line.line_total + 0.005`,

  'bills that paid back more than was paid net of Return Cash': `
    SELECT bill.invoice_number
    FROM sales_invoices bill
    JOIN exchanges exchange ON exchange.original_sale_id = bill.id
    GROUP BY bill.id
    HAVING TOTAL(exchange.total_credit_amount) > (${IS_PAID}) * (bill.grand_total - bill.cash_return_amount) + 0.005`,
};

/**
 * Only reads, so it can run after any step. For a paid bill of 1000 with 100 returned in cash,
 * exchange credits of 900 pass and 901 are reported; for an unpaid bill the limit is 0.
 */
export function checkMoneyInvariants(): void {
  for (const [offence, sql] of Object.entries(OFFENDERS)) {
    // The key becomes the failure message and the returned rows identify the offenders, so a new
    // query should select something recognisable.
    expect(queryAll(sql), offence).toEqual([]);
  }
}
