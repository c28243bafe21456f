/*
 * Checks that the stock records in the database agree with each other, whatever a test did before.
 * Each helper returns the rows that break one rule, and the check expects an empty list, so a
 * failure shows the offenders themselves. The ledger is compared first with the states of the
 * units and then with what scanning would sell. The last check makes sure that a scan value leads
 * to one thing only.
 */
import { expect } from 'vitest';
import { queryAll } from '#core/database/connection';
import { lookupBarcode } from '#core/pos/lookup/barcode-lookup';

/** A scan reads all units of its SKU, so scanning each of a great many would take too long. */
const MOST_SCANS_PER_SKU = 50;

export function checkStockInvariants(): void {
  expect(skusOutOfStep(), 'SKUs whose ledger quantity is not their number of available units').toEqual([]);
  expect(skusTheTillMiscounts(), 'SKUs whose ledger quantity is not what the till sells by scanning').toEqual([]);
  expect(ambiguousBarcodes(), 'scan values that stand for two things').toEqual([]);
}

// The state rule is written out again here, so that a fault in the product's own cannot hide.
function skusOutOfStep(): unknown[] {
  // Age 1 marks a unit's latest event, with the id settling equal times; a unit without events
  // counts as available. UNION ALL keeps the identical rows of several units, which UNION would
  // merge into one. It also brings in SKUs that have only movements or only units. With movements
  // of +5 and -1 and five units, one of them last in another state, both sums are 4 and the SKU is
  // not listed.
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

/** Left out are the units that an unpaid bill holds, and the SKUs whose barcodes were erased. */
function skusTheTillMiscounts(): unknown[] {
  // TOTAL gives 0 where SUM would give null for a SKU without movements. A held unit is subtracted
  // only while its latest state is AVAILABLE: a ledger of 5 with one such unit gives 4. Without
  // any barcode rows, GROUP_CONCAT is null and the SKU drops out.
  const skus = queryAll<{ id: string; booked: number; barcodes: string }>(
    `SELECT sku.id,
            (SELECT TOTAL(quantity_delta) FROM inventory_stock_movements WHERE product_sku_id = sku.id) - (
              SELECT COUNT(*)
              FROM product_items item
              JOIN sales_stock_reservations held ON held.product_item_id = item.id AND held.status = 'ACTIVE'
              WHERE item.product_sku_id = sku.id AND COALESCE((
                SELECT state FROM inventory_product_item_state_events
                WHERE product_item_id = item.id ORDER BY created_at DESC, id DESC
              ), 'AVAILABLE') = 'AVAILABLE'
            ) AS booked,
            IIF(product.barcode_mode = 'PER_SKU', sku.barcode_value, (
              SELECT GROUP_CONCAT(barcode)
              FROM barcodes JOIN product_items item ON item.id = product_item_id
              WHERE item.product_sku_id = sku.id
            )) AS barcodes
     FROM product_skus sku
     JOIN products product ON product.id = sku.product_id AND product.is_deleted = 0
     WHERE barcodes IS NOT NULL`,
  );
  // The limit counts barcodes, not units, and applies before any lookup. A SKU with one shared
  // barcode is therefore checked however many units it has.
  return skus
    .map(({ id, booked, barcodes }) => ({ id, booked, barcodes: barcodes.split(',') }))
    .filter(({ barcodes }) => barcodes.length <= MOST_SCANS_PER_SKU)
    .map((sku) => ({ ...sku, sellable: sku.barcodes.flatMap((barcode) => unitsSoldUnder(barcode, sku.id)).length }))
    .filter(({ booked, sellable }) => booked !== sellable);
}

function unitsSoldUnder(barcode: string, skuId: string): unknown[] {
  const match = lookupBarcode(barcode, []);
  const units = match?.skuId === skuId ? match.availableItems : [];
  // A barcode of one unit counts that unit alone, and a shared one counts all available units.
  // Three units with their own barcodes give 1 + 1 + 1 = 3; without this filter, each scan could
  // count all three and give 9.
  return units.filter(({ productItemId }) => productItemId === (match?.matchedProductItemId ?? productItemId));
}

/** A SKU's shared barcode and its row, held by a unit of that same SKU, are one thing. */
function ambiguousBarcodes(): unknown[] {
  // UNION drops repeated pairs of value and thing, so a value is listed only if it leads to two
  // different ids. A1 twice for one SKU is a single row, while A1 for two SKUs, or for a SKU and a
  // pool, is two.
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
