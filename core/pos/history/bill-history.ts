import { barcodeLookupCandidates } from '#common/barcodes/barcode-normalizer';
import { optionalText } from '#common/plain-values';
import {
  type BillHistoryRow,
  EMPTY_HISTORY_SUMMARY,
  type SalesHistory,
  type SalesHistoryFilter,
  type SalesHistorySummary,
} from '#common/sales/sales-history';
import { queryAll, queryOne } from '#core/database/connection';
import { PAID_STATES_SQL } from '#core/sale-records/sale-conditions';
import { SALES_HISTORY_LEDGER_SQL } from './history-ledger.ts';
import { historyWindow, MOST_HISTORY_ROWS, numberOrNull } from './history-window.ts';

const PAYABLE_SQL = 'COALESCE(amount_payable, grand_total)';

const STATUS_MATCHES_SQL = `CASE @status
  WHEN 'ALL' THEN workflow_status NOT IN ('DRAFT', 'HELD')
  WHEN 'COMPLETED' THEN
    workflow_status = 'COMPLETED' OR (workflow_status IN ${PAID_STATES_SQL} AND exchange_credit_amount > 0)
  ELSE workflow_status = @status
END`;

// A line stores the barcode of one of its garments only. The others are found by their whole code, as a scanner reads it.
const LINES_BY_GARMENT_SQL = `
  SELECT link.invoice_item_id
  FROM scanned
  CROSS JOIN barcodes own ON own.barcode = scanned.code COLLATE NOCASE AND own.is_primary = 1
  CROSS JOIN sales_invoice_product_items link ON link.product_item_id = own.product_item_id`;

// The lines are tested with EXISTS: a join would count only the matching lines, and multiply the summary.
const SEARCH_MATCHES_SQL = `
  payment_number LIKE @pattern OR reference_number LIKE @pattern OR cashier LIKE @pattern OR device_id LIKE @pattern
  OR ledger.invoice_number LIKE @pattern OR ledger.invoice_number IN (SELECT code FROM scanned)
  OR EXISTS (
    SELECT 1 FROM sales_invoice_items line
    WHERE line.invoice_id = ledger.id AND (
      line.product_name LIKE @pattern OR line.variant_label LIKE @pattern
      OR line.barcode LIKE @pattern OR line.barcode IN (SELECT code FROM scanned)
      OR line.id IN (${LINES_BY_GARMENT_SQL})
    )
  )`;

const FOUND_SQL = `
  WITH ${SALES_HISTORY_LEDGER_SQL},
  scanned AS MATERIALIZED (SELECT value AS code FROM json_each(@codes)),
  found AS (
    SELECT * FROM ledger
    WHERE ${STATUS_MATCHES_SQL}
      AND @paymentMode IN ('ALL', payment_mode)
      AND (@billType NOT IN ('SALE', 'EXCHANGE', 'RETURN') OR bill_type = @billType)
      AND (@cashier IS NULL OR instr(lower(cashier), lower(@cashier)))
      AND (@deviceId IS NULL OR instr(lower(device_id), lower(@deviceId)))
      AND (@minAmount IS NULL OR ${PAYABLE_SQL} >= @minAmount)
      AND (@maxAmount IS NULL OR ${PAYABLE_SQL} <= @maxAmount)
      AND (NOT @discountedOnly OR discount_total > 0)
      AND (
        @gstRate IS NULL
        OR EXISTS (SELECT 1 FROM sales_invoice_items WHERE invoice_id = ledger.id AND tax_rate = @gstRate)
      )
      AND (@pattern IS NULL OR ${SEARCH_MATCHES_SQL})
  )`;

const ROWS_SQL = `
  ${FOUND_SQL}
  SELECT id, detail_sale_id, invoice_number, workflow_status, bill_type,
         subtotal, discount_total, tax_amount, grand_total, amount_payable, exchange_credit_amount,
         cashier, device_id, print_status, created_at, completed_at, delivered_at, cancelled_at, sale_time,
         payment_mode, reference_number, payment_number,
         COALESCE(returned_rows, (SELECT COUNT(*) FROM sales_invoice_items WHERE invoice_id = shown.id)) AS line_count,
         COALESCE(
           returned_units,
           (SELECT TOTAL(quantity) FROM sales_invoice_items WHERE invoice_id = shown.id)
         ) AS item_quantity
  FROM (SELECT * FROM found ORDER BY sale_time DESC, invoice_number DESC LIMIT ${MOST_HISTORY_ROWS}) shown
  ORDER BY sale_time DESC, invoice_number DESC`;

const IS_PAID_SQL = `workflow_status IN ${PAID_STATES_SQL}`;

function paidTotalSql(amount: string): string {
  return `ROUND(TOTAL(${amount}) FILTER (WHERE ${IS_PAID_SQL}), 2)`;
}

const SUMMARY_SQL = `
  ${FOUND_SQL}
  SELECT COUNT(*) AS invoice_count,
         ${paidTotalSql(PAYABLE_SQL)} AS total_sales,
         ${paidTotalSql('discount_total')} AS total_discount,
         ${paidTotalSql('tax_amount')} AS total_tax,
         COALESCE(AVG(${PAYABLE_SQL}) FILTER (WHERE ${IS_PAID_SQL}), 0) AS average_bill,
         ${paidTotalSql('COALESCE(cash_amount, 0) - cash_paid_back')} AS cash_total,
         ${paidTotalSql('upi_amount')} AS upi_total,
         ${paidTotalSql(`IIF(payment_mode = 'CARD', MAX(0, ${PAYABLE_SQL}), 0)`)} AS card_total,
         ${paidTotalSql('exchange_credit_amount')} AS exchange_total
  FROM found`;

export function billHistory(filter: SalesHistoryFilter): SalesHistory {
  const search = optionalText(filter.search);
  const params = {
    ...historyWindow(filter),
    status: optionalText(filter.status) ?? 'ALL',
    paymentMode: optionalText(filter.paymentMode) ?? 'ALL',
    billType: optionalText(filter.billType) ?? 'ALL',
    cashier: optionalText(filter.cashier),
    deviceId: optionalText(filter.deviceId),
    minAmount: numberOrNull(filter.minAmount),
    maxAmount: numberOrNull(filter.maxAmount),
    discountedOnly: Number(filter.discountedOnly === true),
    gstRate: numberOrNull(filter.gstRate),
    pattern: search && `%${search}%`,
    codes: JSON.stringify(barcodeLookupCandidates(search ?? '')),
  };
  return {
    rows: queryAll<BillHistoryRow>(ROWS_SQL, params),
    summary: { ...EMPTY_HISTORY_SUMMARY, ...queryOne<Partial<SalesHistorySummary>>(SUMMARY_SQL, params) },
  };
}
