import { randomUUID } from 'node:crypto';
import type { Stocktake, StocktakeSession } from '#common/inventory/stocktake';
import { trimmedText } from '#common/plain-values';
import { execute, queryOne, queryValue, transaction, updateRow } from '#core/database/connection';
import { availableForInventorySql, inventoryStatusSql, sharedBarcodeSql } from '#core/stock/item-rules';
import { findByScan } from '#core/stock/scanned-code';
import { isRemovedSql } from './item-removal.ts';
import { readStocktakeWithLine, requireActiveSession, requireSession } from './stocktake-sessions.ts';

/** What a barcode stands for: one item or, when it is shared, any unit of the SKU. */
interface ScannedGoods {
  barcode: string;
  productId: string;
  productSkuId: string;
  itemId: string | null;
}

const WRITTEN_OFF_SQL = `('DAMAGED', 'LOST', 'THEFT')`;
const NOT_COUNTED =
  'A replacement label stands for several items and cannot be counted. Leave the missing ones at "Keep Available".';

/** Of the items it answers only the scanned one. */
export function scanStocktake(id: string, scannedText: string): Stocktake {
  const scan = trimmedText(scannedText);
  if (!/^\d+$/.test(scan)) {
    throw new Error('Scan a valid numeric ProductItem barcode.');
  }

  return transaction(() => {
    const session = requireActiveSession(id);
    const goods = findByScan(scan, findGoodsWithBarcode);
    if (!goods) {
      throw new Error(findByScan(scan, findReplacementLabel) ? NOT_COUNTED : 'Barcode was not found.');
    }
    if (session.scope === 'PRODUCT' && goods.productId !== session.productId) {
      throw new Error('This barcode is outside the Stocktake product scope.');
    }
    const lineId =
      matchExpectedLine(session, goods.barcode) ??
      takeLineOfCorrectedUnit(session, goods) ??
      addUnexpectedLine(session, goods);
    if (!lineId) {
      throw new Error(`Barcode ${goods.barcode} has already been scanned.`);
    }
    return readStocktakeWithLine(session.id, lineId);
  });
}

export function cancelStocktake(id: string): StocktakeSession {
  const session = requireActiveSession(id);
  execute(`UPDATE inventory_stocktake_sessions SET status = 'CANCELLED', cancelled_at = ? WHERE id = ?`, [
    Date.now(),
    session.id,
  ]);
  return requireSession(session.id);
}

function findReplacementLabel(barcode: string): string | undefined {
  return queryValue<string>('SELECT id FROM shared_barcode_pools WHERE scan_code = ?', [barcode]);
}

function findGoodsWithBarcode(barcode: string): ScannedGoods | undefined {
  return queryOne<ScannedGoods>(
    `SELECT sku.barcode_value AS barcode, sku.product_id AS productId, sku.id AS productSkuId, NULL AS itemId
     FROM product_skus sku
     WHERE sku.barcode_value = @barcode COLLATE NOCASE AND ${sharedBarcodeSql('sku.id')} IS NOT NULL
       AND EXISTS (SELECT 1 FROM product_items item WHERE item.product_sku_id = sku.id AND NOT ${isRemovedSql('item.id')})
     UNION ALL
     SELECT scanned.barcode, item.product_id, item.product_sku_id, item.id
     FROM barcodes scanned
     CROSS JOIN product_items item ON item.id = scanned.product_item_id
     WHERE scanned.barcode = @barcode AND +scanned.status = 'ACTIVE' AND NOT ${isRemovedSql('item.id')}`,
    { barcode },
  );
}

/** By the barcode, so that the scan matches whatever has become of the line's unit. */
function matchExpectedLine(session: StocktakeSession, barcode: string): string | undefined {
  const lineId = queryValue<string>(
    `UPDATE inventory_stocktake_items
     SET scanned = 1, scan_result = 'MATCHED', scanned_at = ?
     WHERE stocktake_id = ? AND barcode = ? AND +scanned = 0
     RETURNING id`,
    [Date.now(), session.id, barcode],
  );
  if (lineId) {
    const counts = { matched_count: session.matchedCount + 1, missing_count: session.missingCount - 1 };
    updateRow('inventory_stocktake_sessions', session.id, counts);
  }
  return lineId;
}

/**
 * A unit whose size was corrected during the count still has its line under the barcode that it carried before. Once
 * scanned, that line passes to another unit with the former barcode, if there is one. Else it becomes the line of the new
 * barcode: a missing line cannot pass on, as the screen settles it by the unit that it had at the start.
 */
function takeLineOfCorrectedUnit(session: StocktakeSession, goods: ScannedGoods): string | undefined {
  const line = queryOne<{ id: string; wasScanned: 0 | 1; fellowId: string | null }>(
    `SELECT line.id, line.scanned AS wasScanned, (
       SELECT fellow.id
       FROM product_skus former
       CROSS JOIN product_items fellow ON fellow.product_sku_id = former.id
       WHERE line.scanned = 1 AND former.product_id = corrected.product_id AND former.barcode_value = line.barcode
         AND ${availableForInventorySql('fellow.id')}
         AND NOT EXISTS (
           SELECT 1 FROM inventory_stocktake_items WHERE stocktake_id = @stocktakeId AND product_item_id = fellow.id
         )
       LIMIT 1
     ) AS fellowId
     FROM product_items corrected
     CROSS JOIN inventory_stocktake_items line
       ON line.stocktake_id = @stocktakeId AND line.product_item_id = corrected.id
     WHERE @itemId IS NULL AND corrected.product_sku_id = @productSkuId AND line.barcode <> @barcode
     LIMIT 1`,
    { ...goods, stocktakeId: session.id },
  );
  if (!line) {
    return undefined;
  }
  if (line.fellowId) {
    updateRow('inventory_stocktake_items', line.id, { product_item_id: line.fellowId });
    return undefined;
  }
  updateRow('inventory_stocktake_items', line.id, { barcode: goods.barcode });
  return line.wasScanned ? line.id : matchExpectedLine(session, goods.barcode);
}

/**
 * Answers nothing when the barcode has no unit left to stand for. A shared one stands for an available unit before any
 * other, and once it has its line only for a written-off unit, which can then be restored.
 */
function addUnexpectedLine(session: StocktakeSession, goods: ScannedGoods): string | undefined {
  const hasLine = (condition: string) =>
    `EXISTS (SELECT 1 FROM inventory_stocktake_items line WHERE line.stocktake_id = @stocktakeId AND ${condition})`;
  const lineId = queryValue<string>(
    `INSERT INTO inventory_stocktake_items (
       id, stocktake_id, product_item_id, barcode, expected, scanned, scan_result, original_status, scanned_at
     )
     SELECT @id, @stocktakeId, item.id, @barcode, 0, 1, 'UNEXPECTED', ${inventoryStatusSql('item.id')} AS status, @now
     FROM product_items item
     WHERE ${goods.itemId === null ? 'item.product_sku_id = @productSkuId' : 'item.id = @itemId'}
       AND NOT ${hasLine('line.product_item_id = item.id')} AND NOT ${isRemovedSql('item.id')}
       AND (status IN ${WRITTEN_OFF_SQL} OR NOT ${hasLine('line.barcode = @barcode')})
     ORDER BY status <> 'AVAILABLE', status NOT IN ${WRITTEN_OFF_SQL}, status <> 'SOLD', item.created_at, item.id
     LIMIT 1
     RETURNING id`,
    { ...goods, id: randomUUID(), stocktakeId: session.id, now: Date.now() },
  );
  if (lineId) {
    updateRow('inventory_stocktake_sessions', session.id, { unexpected_count: session.unexpectedCount + 1 });
  }
  return lineId;
}
