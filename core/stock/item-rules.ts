// The rules about a physical item, as pieces of SQL. `itemId` is the expression of the surrounding query that names
// the item, such as `item.id` or `@id`; it is never outside input. The aliases used here all begin with `rule_`.

/** The state of the item's latest event; an item without events is "AVAILABLE". */
export function itemStateSql(itemId: string): string {
  return `COALESCE((
    SELECT rule_event.state
    FROM inventory_product_item_state_events rule_event
    WHERE rule_event.product_item_id = ${itemId}
    ORDER BY rule_event.created_at DESC, rule_event.id DESC
    LIMIT 1
  ), 'AVAILABLE')`;
}

/** An exchange took the item back from the bill line. `link` is an alias of `sales_invoice_product_items`. */
export function returnedByExchangeSql(link: string): string {
  return `EXISTS (
    SELECT 1
    FROM exchange_items rule_return
    JOIN exchanges rule_exchange ON rule_exchange.id = rule_return.exchange_id
    WHERE rule_return.original_sale_item_id = ${link}.invoice_item_id
      AND rule_return.original_product_item_id = ${link}.product_item_id
      AND rule_exchange.status IN ('CREDIT_ISSUED', 'CONSUMED')
  )`;
}

/**
 * The items that the inventory counts as sold: those on a bill that is not cancelled, unless an exchange took them
 * back. Unlike the till, the inventory includes bills that still await payment. It may be narrowed with `AND`.
 */
export const SOLD_ITEMS_SQL = `
  SELECT rule_link.product_item_id
  FROM sales_invoice_product_items rule_link
  JOIN sales_invoice_items rule_line ON rule_line.id = rule_link.invoice_item_id
  JOIN sales_invoices rule_bill ON rule_bill.id = rule_line.invoice_id
  WHERE rule_bill.workflow_status <> 'CANCELLED' AND NOT ${returnedByExchangeSql('rule_link')}`;

/** The same items, for reading them all: it looks up the few cancelled bills instead of every item's bill. */
export const EVERY_SOLD_ITEM_SQL = `
  SELECT rule_link.product_item_id
  FROM sales_invoice_product_items rule_link
  WHERE NOT ${returnedByExchangeSql('rule_link')} AND rule_link.invoice_item_id NOT IN (
    SELECT rule_line.id
    FROM sales_invoices rule_bill
    CROSS JOIN sales_invoice_items rule_line ON rule_line.invoice_id = rule_bill.id
    WHERE rule_bill.workflow_status = 'CANCELLED'
  )`;

export function soldForInventorySql(itemId: string): string {
  return `EXISTS (${SOLD_ITEMS_SQL} AND rule_link.product_item_id = ${itemId})`;
}

/** "SOLD" for an item that the inventory counts as sold, whatever its events say; otherwise its state. */
export function inventoryStatusSql(itemId: string): string {
  return `CASE WHEN ${soldForInventorySql(itemId)} THEN 'SOLD' ELSE ${itemStateSql(itemId)} END`;
}

export function availableForInventorySql(itemId: string): string {
  return `(${inventoryStatusSql(itemId)} = 'AVAILABLE')`;
}

/** The join condition between an item and the barcode row that it holds. `barcode` is an alias of `barcodes`. */
export function ownBarcodeSql(barcode: string, itemId: string): string {
  return `${barcode}.product_item_id = ${itemId} AND ${barcode}.is_primary = 1 AND ${barcode}.status = 'ACTIVE'`;
}

/** The barcode of a SKU whose units all carry the same one, else null. */
export function sharedBarcodeSql(skuId: string): string {
  return `(
    SELECT ${sharedBarcodeOfSql('rule_sku', 'rule_product')}
    FROM product_skus rule_sku
    CROSS JOIN products rule_product ON rule_product.id = rule_sku.product_id
    WHERE rule_sku.id = ${skuId}
  )`;
}

/** The same, for a query that has joined the SKU and its product under these aliases. */
export function sharedBarcodeOfSql(sku: string, product: string): string {
  return `IIF(${product}.barcode_mode = 'PER_SKU', NULLIF(${sku}.barcode_value, ''), NULL)`;
}

/**
 * The barcode that the item carries, or null when it has none in use. `item` is an alias of `product_items`.
 * A shared barcode is carried by every unit of its SKU alike. One of them holds its row, because label jobs must name
 * a row, but that sets the unit apart in nothing.
 */
export function itemBarcodeSql(item: string): string {
  return `COALESCE(
    (
      SELECT rule_row.barcode
      FROM barcodes rule_row
      WHERE rule_row.product_item_id = ${item}.id AND +rule_row.status = 'ACTIVE'
      ORDER BY rule_row.is_primary DESC, rule_row.created_at, rule_row.id
      LIMIT 1
    ),
    ${sharedBarcodeSql(item + '.product_sku_id')}
  )`;
}
