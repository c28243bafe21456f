// The till's rules about a unit, as pieces of SQL. The surrounding query calls the unit `item`.
import { PAID_STATES_SQL } from '#core/sale-records/sale-conditions';
import { itemBarcodeSql, itemStateSql, returnedByExchangeSql } from '#core/stock/item-rules';

const IS_RESERVED_SQL = `EXISTS (
  SELECT 1 FROM sales_stock_reservations WHERE product_item_id = item.id AND status = 'ACTIVE'
)`;

/** Unlike the inventory, the till counts a unit as sold only once its bill is paid. */
const IS_SOLD_SQL = `EXISTS (
  SELECT 1
  FROM sales_invoice_product_items link
  CROSS JOIN sales_invoice_items line ON line.id = link.invoice_item_id
  CROSS JOIN sales_invoices bill ON bill.id = line.invoice_id
  WHERE link.product_item_id = item.id
    AND bill.workflow_status IN ${PAID_STATES_SQL}
    AND NOT ${returnedByExchangeSql('link')}
)`;

/** What a scan reports. A reserved unit shows its state. */
export const SCANNED_STATUS_SQL = `CASE WHEN ${IS_SOLD_SQL} THEN 'SOLD' ELSE ${itemStateSql('item.id')} END`;

/** What decides whether the unit may go on a bill. */
export const SALE_STATUS_SQL = `CASE WHEN ${IS_RESERVED_SQL} THEN 'RESERVED' ELSE ${SCANNED_STATUS_SQL} END`;

/** The state is asked first: it rules out a sold unit without a look at its bill. */
export const IS_AVAILABLE_SQL = `(
  ${itemStateSql('item.id')} = 'AVAILABLE' AND NOT ${IS_RESERVED_SQL} AND NOT ${IS_SOLD_SQL}
  AND ${itemBarcodeSql('item')} IS NOT NULL
)`;
