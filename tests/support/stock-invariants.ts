import { expect } from 'vitest';
import { queryAll } from '#core/database/connection';

export function checkStockInvariants(): void {
  expect(skusOutOfStep(), 'SKUs whose ledger quantity is not their number of available units').toEqual([]);
  expect(ambiguousBarcodes(), 'scan values that stand for two things').toEqual([]);
}

// The state rule is written out again here, so that a fault in the product's own cannot hide.
function skusOutOfStep(): unknown[] {
  return queryAll(
    `WITH event AS (
       SELECT product_item_id, state,
              ROW_NUMBER() OVER (PARTITION BY product_item_id ORDER BY created_at DESC, id DESC) AS age
       FROM inventory_product_item_state_events
     ),
     entry AS (
       SELECT product_sku_id, quantity_delta AS booked, 0 AS available FROM inventory_stock_movements
       UNION ALL
       SELECT product_sku_id, 0, 1
       FROM product_items
       WHERE id NOT IN (SELECT product_item_id FROM event WHERE age = 1 AND state <> 'AVAILABLE')
     )
     SELECT product_sku_id, SUM(booked) AS booked, SUM(available) AS available
     FROM entry
     GROUP BY product_sku_id
     HAVING SUM(booked) <> SUM(available)`,
  );
}

/** A SKU's shared barcode and its row, held by a unit of that same SKU, are one thing. */
function ambiguousBarcodes(): unknown[] {
  return queryAll(
    `WITH meaning AS (
       SELECT barcode.barcode AS value, item.product_sku_id AS thing
       FROM barcodes barcode
       JOIN product_items item ON item.id = barcode.product_item_id
       WHERE barcode.status = 'ACTIVE'
       UNION
       SELECT barcode_value, id FROM product_skus WHERE barcode_value <> '' AND is_deleted = 0
       UNION
       SELECT scan_code, id FROM shared_barcode_pools
     )
     SELECT value FROM meaning GROUP BY value HAVING COUNT(*) > 1`,
  );
}
