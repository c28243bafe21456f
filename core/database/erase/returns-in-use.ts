// Returned units whose stock would no longer add up if the return were erased and what came after it stayed.
import type { TableRows } from './table-rows.ts';

const LATER_EVENT =
  'later.product_item_id = unit.id AND (later.created_at, later.id) > (returned.created_at, returned.id)';

/** With the sales kept, the unit is sold again. So nothing may have happened to it since. */
export const RETURNS_IN_USE_BESIDE_SALES = returnsWhere(`
  unit.product_sku_id <> inventory_stock_movements.product_sku_id
  OR EXISTS (SELECT 1 FROM inventory_product_item_state_events later WHERE ${LATER_EVENT})
  OR EXISTS (SELECT 1 FROM sales_stock_reservations held WHERE held.product_item_id = unit.id AND held.status = 'ACTIVE')
`);

/** Without its sales the unit is available as it was, unless it was sold damaged: then only the return made it so. */
export const RETURNS_IN_USE_BESIDE_STOCK = returnsWhere(`
  (
    SELECT earlier.state
    FROM inventory_product_item_state_events earlier
    WHERE earlier.product_item_id = unit.id AND ${outlivesSales('earlier')}
      AND (earlier.created_at, earlier.id) < (returned.created_at, returned.id)
    ORDER BY earlier.created_at DESC, earlier.id DESC
    LIMIT 1
  ) <> 'AVAILABLE'
  AND (
    unit.product_sku_id <> inventory_stock_movements.product_sku_id
    OR EXISTS (
      SELECT 1 FROM inventory_product_item_state_events later WHERE ${LATER_EVENT} AND ${outlivesSales('later')}
    )
  )
`);

function returnsWhere(inUse: string): TableRows {
  return {
    table: 'inventory_stock_movements',
    where: `source_type = 'EXCHANGE_RETURN' AND EXISTS (
      SELECT 1
      FROM inventory_product_item_state_events returned
      JOIN product_items unit ON unit.id = returned.product_item_id
      WHERE returned.movement_id = inventory_stock_movements.id AND (${inUse})
    )`,
  };
}

function outlivesSales(event: string): string {
  return `${event}.state <> 'SOLD' AND NOT EXISTS (
    SELECT 1
    FROM inventory_stock_movements traded
    WHERE traded.id = ${event}.movement_id AND traded.source_type IN ('EXCHANGE_RETURN', 'SALES_CANCEL')
  )`;
}
