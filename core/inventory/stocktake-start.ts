import { randomUUID } from 'node:crypto';
import type { StocktakeScope, StocktakeSession } from '#common/inventory/stocktake';
import { isOneOf } from '#common/plain-values';
import { execute, insertRow, queryOne, queryValue, transaction } from '#core/database/connection';
import { availableForInventorySql, EVERY_SOLD_ITEM_SQL, itemBarcodeSql, itemStateSql } from '#core/stock/item-rules';
import { requireChosen } from './input-checks.ts';
import { requireSession } from './stocktake-sessions.ts';

interface ExpectedItems {
  count: number;
  /** As JSON, which goes from SQL to SQL unparsed. */
  idsByBarcode: string;
}

/** One item for each barcode that should be on the shelves: beside MIN, SQLite takes the oldest unit's id. */
export function readExpectedItems(scope: StocktakeScope, productId?: string | null): ExpectedItems {
  const countedProductId = countedProductOf(scope, productId);
  const isOnTheShelf = countedProductId
    ? `item.product_id = @countedProductId AND ${availableForInventorySql('item.id')}`
    : `item.id NOT IN (${EVERY_SOLD_ITEM_SQL}) AND ${itemStateSql('item.id')} = 'AVAILABLE'`;
  const expected = queryOne<ExpectedItems>(
    `SELECT COUNT(*) AS count, json_group_object(barcode, id) AS idsByBarcode
     FROM (
       SELECT item.id, ${itemBarcodeSql('item')} AS barcode, MIN(item.created_at)
       FROM product_items item
       WHERE ${isOnTheShelf}
       GROUP BY barcode
       HAVING barcode IS NOT NULL
     )`,
    { countedProductId },
  );
  return expected ?? { count: 0, idsByBarcode: '{}' };
}

/**
 * Records which items should be on the shelves. Counting changes no stock. The items may have been read a moment
 * before: a unit that was sold since is like one that is sold during the count.
 */
export function startStocktake(
  scope: StocktakeScope,
  productId?: string | null,
  expected = readExpectedItems(scope, productId),
): StocktakeSession {
  return transaction(() => {
    const id = randomUUID();
    insertRow('inventory_stocktake_sessions', {
      id,
      stocktake_code: nextStocktakeCode(),
      scope,
      product_id: countedProductOf(scope, productId),
      status: 'IN_PROGRESS',
      expected_count: expected.count,
      missing_count: expected.count,
      started_at: Date.now(),
    });
    insertExpectedLines(id, expected);
    return requireSession(id);
  });
}

function countedProductOf(scope: StocktakeScope, productId?: string | null): string | null {
  if (!isOneOf(['ENTIRE_STORE', 'PRODUCT'], scope)) {
    throw new Error('Select Entire Store or Product.');
  }
  return scope === 'PRODUCT' ? requireChosen(productId, 'Select a product.') : null;
}

function nextStocktakeCode(): string {
  const highest = queryValue<number | null>(
    'SELECT MAX(CAST(SUBSTR(stocktake_code, 4) AS INTEGER)) FROM inventory_stocktake_sessions',
  );
  return `STK${String((highest ?? 0) + 1).padStart(6, '0')}`;
}

/** The lines' ids are one random id counted up, so that they fill their index in order. */
function insertExpectedLines(stocktakeId: string, { idsByBarcode }: ExpectedItems): void {
  execute(
    `INSERT INTO inventory_stocktake_items (
       id, stocktake_id, product_item_id, barcode, expected, scanned, original_status
     )
     SELECT printf('%.24s%012x', @anyId, item.id), @stocktakeId, item.value, item.key, 1, 0, 'AVAILABLE'
     FROM json_each(@idsByBarcode) item`,
    { anyId: randomUUID(), stocktakeId, idsByBarcode },
  );
}
