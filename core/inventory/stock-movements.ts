import type { StockMovement, StockSource } from '#common/inventory/stock-records';
import { queryAll, queryOne } from '#core/database/connection';
import { returnedByExchangeSql } from '#core/stock/item-rules';

const SELECT_MOVEMENTS = `
  SELECT movement.id, movement.product_id AS productId, movement.product_sku_id AS productSkuId,
         product.product_name AS productName, sku.sku_label AS skuLabel, movement.movement_type AS movementType,
         movement.quantity_delta AS quantityDelta, movement.value_delta AS valueDelta, movement.unit_cost AS unitCost,
         movement.source_type AS sourceType, movement.source_id AS sourceId, movement.occurred_at AS occurredAt,
         movement.notes
  FROM inventory_stock_movements movement
  JOIN products product ON product.id = movement.product_id
  JOIN product_skus sku ON sku.id = movement.product_sku_id`;

const NEWEST_FIRST = 'ORDER BY movement.occurred_at DESC, movement.created_at DESC, movement.rowid DESC';

export function readMovements(productSkuId?: string | null): StockMovement[] {
  return newestMovements(productSkuId ? 'product_sku_id = @productSkuId' : 'TRUE', { productSkuId });
}

/** The newest 500. They are picked before the names are joined, or SQLite would sort the whole ledger. */
function newestMovements(condition: string, values: object): StockMovement[] {
  return queryAll<StockMovement>(
    `${SELECT_MOVEMENTS}
     WHERE movement.rowid IN (
       SELECT rowid
       FROM inventory_stock_movements movement
       WHERE ${condition}
       ${NEWEST_FIRST}
       LIMIT 500
     )
     ${NEWEST_FIRST}`,
    values,
  );
}

export function requireMovement(id: string): StockMovement {
  const movement = queryOne<StockMovement>(`${SELECT_MOVEMENTS} WHERE movement.id = ?`, [id]);
  if (!movement) {
    throw new Error('Stock movement was not found.');
  }
  return movement;
}

export function readBatchMovements(source: StockSource): StockMovement[] {
  const { productSkuId, sourceType, sourceId } = source;
  const booked = newestMovements(
    'product_sku_id = @productSkuId AND source_type = @sourceType AND source_id = @sourceId',
    { productSkuId, sourceType, sourceId },
  );
  return [...booked, ...deriveSales(source)].sort((first, second) => second.occurredAt - first.occurredAt);
}

/** Units that wait for their payment may have been sold before, and come back since. */
const SOLD_REASON_SQL = `IIF(bill.workflow_status = 'AWAITING_PAYMENT', NULL, item.sold_reason)`;

/**
 * A sale is booked against its bill, so a batch's sales are traced through its items: one row for each bill line. A
 * sale that was undone is left out, as what undid it is not booked against the batch either.
 * The till begins the reason of a "SOLD" event with the state before the sale; only available units lowered the stock.
 */
function deriveSales(source: StockSource): StockMovement[] {
  return queryAll<StockMovement>(
    `WITH batch_item AS MATERIALIZED (
       SELECT item.id, item.product_id, item.product_sku_id,
              (SELECT event.reason
               FROM inventory_product_item_state_events event
               WHERE event.product_item_id = item.id AND event.state = 'SOLD'
               ORDER BY event.created_at DESC, event.id DESC
               LIMIT 1) AS sold_reason
       FROM product_items item
       WHERE item.product_sku_id = ? AND item.source_type = ? AND item.source_id = ?
     )
     SELECT 'sale:' || line.id AS id, product.id AS productId, sku.id AS productSkuId,
            product.product_name AS productName, sku.sku_label AS skuLabel, 'SALE' AS movementType,
            -COUNT(*) FILTER (WHERE ${SOLD_REASON_SQL} GLOB 'AVAILABLE*') AS quantityDelta,
            0 AS valueDelta, 0 AS unitCost, 'SALES_INVOICE' AS sourceType, bill.id AS sourceId,
            bill.completed_at AS occurredAt,
            bill.invoice_number || ' · ' || COALESCE(GROUP_CONCAT(${SOLD_REASON_SQL}, '; '), 'SOLD') AS notes
     FROM batch_item item
     CROSS JOIN sales_invoice_product_items link ON link.product_item_id = item.id
     JOIN sales_invoice_items line ON line.id = link.invoice_item_id
     JOIN sales_invoices bill ON bill.id = line.invoice_id
     JOIN products product ON product.id = item.product_id
     JOIN product_skus sku ON sku.id = item.product_sku_id
     WHERE bill.workflow_status <> 'CANCELLED' AND NOT ${returnedByExchangeSql('link')}
     GROUP BY line.id
     ORDER BY bill.completed_at DESC`,
    [source.productSkuId, source.sourceType, source.sourceId],
  );
}
