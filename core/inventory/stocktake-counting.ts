import { randomUUID } from 'node:crypto';
import type { ItemState } from '#common/inventory/stock-records';
import type { Stocktake, StocktakeScope } from '#common/inventory/stocktake';
import { isOneOf, trimmedText } from '#common/plain-values';
import { execute, insertRow, queryAll, queryOne, queryValue, transaction } from '#core/database/connection';
import { availableForInventorySql, inventoryStatusSql, ownBarcodeSql } from '#core/stock/item-rules';
import { requireText } from './input-checks.ts';
import { readStocktake, refreshStocktakeCounts, requireActiveSession } from './stocktake-sessions.ts';

interface LabelledItem {
  id: string;
  barcode: string;
}

interface ScannedItem extends LabelledItem {
  productId: string;
  status: ItemState;
}

/** Records which items should be on the shelves. Counting changes no stock. */
export function startStocktake(scope: StocktakeScope, productId?: string | null): Stocktake {
  if (!isOneOf(['ENTIRE_STORE', 'PRODUCT'], scope)) {
    throw new Error('Select Entire Store or Product.');
  }
  const countedProductId = scope === 'PRODUCT' ? requireText(productId, 'Select a product.') : null;

  return transaction(() => {
    const id = randomUUID();
    const items = expectedItems(countedProductId);
    insertRow('inventory_stocktake_sessions', {
      id,
      stocktake_code: nextStocktakeCode(),
      scope,
      product_id: countedProductId,
      status: 'IN_PROGRESS',
      expected_count: items.length,
      started_at: Date.now(),
    });
    for (const item of items) {
      insertExpectedLine(id, item);
    }
    refreshStocktakeCounts(id);
    return readStocktake(id);
  });
}

/** The scan must equal an item's own barcode exactly: a count identifies units, so no other form is tried. */
export function scanStocktake(id: string, scannedText: string): Stocktake {
  const barcode = trimmedText(scannedText);
  if (!/^\d+$/.test(barcode)) {
    throw new Error('Scan a valid numeric ProductItem barcode.');
  }

  return transaction(() => {
    const session = requireActiveSession(id);
    const item = requireItemWithBarcode(barcode);
    if (session.scope === 'PRODUCT' && item.productId !== session.productId) {
      throw new Error('This barcode is outside the Stocktake product scope.');
    }
    if (!recordScan(session.id, item)) {
      throw new Error(`Barcode ${barcode} has already been scanned.`);
    }
    refreshStocktakeCounts(session.id);
    return readStocktake(session.id);
  });
}

export function cancelStocktake(id: string): Stocktake {
  const session = requireActiveSession(id);
  execute(`UPDATE inventory_stocktake_sessions SET status = 'CANCELLED', cancelled_at = ? WHERE id = ?`, [
    Date.now(),
    session.id,
  ]);
  return readStocktake(session.id);
}

function nextStocktakeCode(): string {
  const highest = queryValue<number | null>(
    'SELECT MAX(CAST(SUBSTR(stocktake_code, 4) AS INTEGER)) FROM inventory_stocktake_sessions',
  );
  return `STK${String((highest ?? 0) + 1).padStart(6, '0')}`;
}

function expectedItems(productId: string | null): LabelledItem[] {
  return queryAll<LabelledItem>(
    `SELECT item.id, barcode.barcode
     FROM product_items item
     JOIN barcodes barcode ON ${ownBarcodeSql('barcode', 'item.id')}
     WHERE ${productId === null ? 'TRUE' : 'item.product_id = @productId'} AND ${availableForInventorySql('item.id')}
     ORDER BY item.created_at, item.id`,
    { productId },
  );
}

function insertExpectedLine(stocktakeId: string, item: LabelledItem): void {
  execute(
    `INSERT INTO inventory_stocktake_items (
       id, stocktake_id, product_item_id, barcode, expected, scanned, original_status
     ) VALUES (?, ?, ?, ?, 1, 0, 'AVAILABLE')`,
    [randomUUID(), stocktakeId, item.id, item.barcode],
  );
}

function requireItemWithBarcode(barcode: string): ScannedItem {
  const item = queryOne<ScannedItem>(
    `SELECT item.id, barcode.barcode, item.product_id AS productId, ${inventoryStatusSql('item.id')} AS status
     FROM barcodes barcode
     JOIN product_items item ON ${ownBarcodeSql('barcode', 'item.id')}
     WHERE barcode.barcode = ?`,
    [barcode],
  );
  if (!item) {
    throw new Error('Barcode was not found.');
  }
  return item;
}

/** Matches the item's expected line, or adds an unexpected one. Answers false for an item that was scanned before. */
function recordScan(stocktakeId: string, item: ScannedItem): boolean {
  const changedLines = execute(
    `INSERT INTO inventory_stocktake_items (
       id, stocktake_id, product_item_id, barcode, expected, scanned, scan_result, original_status, scanned_at
     ) VALUES (?, ?, ?, ?, 0, 1, 'UNEXPECTED', ?, ?)
     ON CONFLICT (stocktake_id, product_item_id) DO UPDATE
       SET scanned = 1, scan_result = 'MATCHED', scanned_at = excluded.scanned_at
       WHERE scanned = 0`,
    [randomUUID(), stocktakeId, item.id, item.barcode, item.status, Date.now()],
  );
  return changedLines > 0;
}
