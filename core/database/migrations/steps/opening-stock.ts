/*
 * Sets opening stock counted as physical items beside the opening quantity in the stock ledger,
 * and writes opening movements. `openingStockEntries` yields one entry for each product, SKU and
 * source; the caller works out a quantity from it and passes both to `addOpeningMovement`.
 */
import { randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';

/** The physical items of one opening stock entry, beside what the ledger holds for them. */
interface OpeningStockEntry {
  productId: string;
  skuId: string;
  sourceId: string;
  itemCount: number;
  /**
   * The lowest purchase price recorded on the items, else the SKU's price, else 0.
   */
  unitCost: number;
  receivedAt: number;
  /** Null when the ledger has no opening movement for the entry. */
  ledgerQuantity: number | null;
}

/**
 * The left join keeps items whose SKU row is gone. Items without a source id form a group too, but
 * their ledger quantity is null because SQL equality does not match nulls.
 */
export function openingStockEntries(database: Database): OpeningStockEntry[] {
  return database
    .prepare<[], OpeningStockEntry>(
      `SELECT item.product_id AS productId, item.product_sku_id AS skuId, item.source_id AS sourceId,
              COUNT(*) AS itemCount,
              COALESCE(MIN(item.purchase_price_snapshot), sku.purchase_price, 0) AS unitCost,
              MIN(item.created_at) AS receivedAt,
              (SELECT SUM(quantity_delta) FROM inventory_stock_movements movement
               WHERE movement.movement_type = 'OPENING' AND movement.source_type = 'OPENING_STOCK'
                 AND movement.product_sku_id = item.product_sku_id AND movement.source_id = item.source_id
              ) AS ledgerQuantity
       FROM product_items item
       LEFT JOIN product_skus sku ON sku.id = item.product_sku_id
       WHERE item.source_type = 'OPENING_STOCK'
       GROUP BY item.product_id, item.product_sku_id, item.source_id`,
    )
    .all();
}

/**
 * `quantity` is added to the ledger as it stands: 3 items at a unit cost of 250 give a value of
 * 750. A `receivedAt` of 0 is replaced by the current time.
 */
export function addOpeningMovement(
  database: Database,
  entry: OpeningStockEntry,
  quantity: number,
  notes: string,
): void {
  database
    .prepare(
      `INSERT INTO inventory_stock_movements (
         id, product_id, product_sku_id, movement_type, quantity_delta, value_delta, unit_cost,
         source_type, source_id, occurred_at, notes, created_at
       ) VALUES (
         @id, @productId, @skuId, 'OPENING', @quantity, @quantity * @unitCost, @unitCost,
         'OPENING_STOCK', @sourceId, @time, @notes, @time
       )`,
    )
    .run({ ...entry, id: randomUUID(), quantity, notes, time: entry.receivedAt || Date.now() });
}
