/** Pieces of SQL that several reads of bills and exchanges must agree on. */
import { EFFECTIVE_EXCHANGE_STATUSES } from '#common/sales/bill-reversal';
import { sharedBarcodeSql } from '#core/stock/item-rules';

export const PAID_STATES_SQL = `('PAID', 'READY_FOR_DELIVERY', 'COMPLETED')`;

export const EFFECTIVE_EXCHANGE_STATUSES_SQL = `('${EFFECTIVE_EXCHANGE_STATUSES.join(`', '`)}')`;

/** What names a unit to people: the barcode that it carries or, without one, its code. `item` is an alias. */
export function unitLabelSql(item: string): string {
  return `COALESCE(
    (SELECT barcode FROM barcodes WHERE product_item_id = ${item}.id AND is_primary = 1 LIMIT 1),
    ${sharedBarcodeSql(item + '.product_sku_id')}, ${item}.item_code, ${item}.id
  )`;
}

/** The sum of a column over everything that came back from the bill line called `line`. */
export function exchangedFromLineSql(column: 'quantity' | 'exchange_value'): string {
  return `(
    SELECT TOTAL(returned.${column})
    FROM exchange_items returned
    CROSS JOIN exchanges exchange ON exchange.id = returned.exchange_id
    WHERE returned.original_sale_item_id = line.id AND exchange.status IN ${EFFECTIVE_EXCHANGE_STATUSES_SQL}
  )`;
}

/** The number of returned rows and units of the exchange called `exchange`. */
export const RETURNED_ROWS_SQL = '(SELECT COUNT(*) FROM exchange_items WHERE exchange_id = exchange.id)';
export const RETURNED_UNITS_SQL = '(SELECT TOTAL(quantity) FROM exchange_items WHERE exchange_id = exchange.id)';
