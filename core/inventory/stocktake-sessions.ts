/*
 * Reads stocktake sessions and their lines from the database and writes nothing. Every session
 * lookup goes through one query that trims the id, and the two require functions turn its empty
 * result into an error. Lines come from one query whose filter the caller picks, and each row is
 * then reshaped into the item that callers get.
 */
import type { Stocktake, StocktakeItem, StocktakeSession } from '#common/inventory/stocktake';
import { STOCKTAKE_HAS_ENDED } from '#common/known-failures';
import { trimmedText } from '#common/plain-values';
import { queryEach, queryOne } from '#core/database/connection';
import { sourceLabel } from './source-label.ts';

/**
 * The row as SQLite gives it: flags are 0 or 1, and the source is two raw columns that
 * toStocktakeItem folds into one sourceLabel.
 */
interface LineRow extends Omit<StocktakeItem, 'sourceLabel' | 'expected' | 'scanned'> {
  sourceType: string;
  purchaseNumber: string | null;
  expected: 0 | 1;
  scanned: 0 | 1;
}

export function readStocktake(id: string): Stocktake {
  const session = requireSession(id);
  // Takes the id from the stored session, because the argument may still carry the spaces that
  // findSession trims.
  return { ...session, items: readLines('line.stocktake_id = ?', session.id) };
}

/**
 * The counts describe the whole session, but items holds just the line with this id, which spares
 * reading a line for every unit. It is empty when no line matches.
 */
export function readStocktakeWithLine(id: string, lineId: string): Stocktake {
  return { ...requireSession(id), items: readLines('line.id = ?', lineId) };
}

export function requireSession(id: string): StocktakeSession {
  const session = findSession(id);
  if (!session) {
    throw new Error('Stocktake session was not found.');
  }
  return session;
}

export function requireActiveSession(id: string): StocktakeSession {
  const session = findSession(id);
  // An unknown id gives undefined here, so it is refused with the same text as a session that has
  // ended.
  if (session?.status !== 'IN_PROGRESS') {
    throw new Error(STOCKTAKE_HAS_ENDED);
  }
  return session;
}

function findSession(id: string): StocktakeSession | undefined {
  return queryOne<StocktakeSession>(
    `SELECT id, stocktake_code AS stocktakeCode, scope, product_id AS productId, status,
            expected_count AS expectedCount, matched_count AS matchedCount, missing_count AS missingCount,
            unexpected_count AS unexpectedCount,
            started_at AS startedAt, completed_at AS completedAt, cancelled_at AS cancelledAt
     FROM inventory_stocktake_sessions
     WHERE id = ?`,
    [trimmedText(id)],
  );
}

/**
 * The condition becomes part of the SQL text and only the value is bound, so pass a fixed fragment
 * with exactly one placeholder. Lines scanned last come first, unscanned ones go to the end, and
 * the barcode settles ties.
 */
function readLines(condition: string, value: string): StocktakeItem[] {
  const rows = queryEach<LineRow>(
    `SELECT line.id, item.id AS productItemId, line.barcode, item.product_id AS productId,
            product.product_name AS productName, item.product_sku_id AS productSkuId, sku.sku_label AS variant,
            item.source_type AS sourceType, purchase.purchase_number AS purchaseNumber, line.expected, line.scanned,
            line.scan_result AS scanResult, line.original_status AS originalStatus, line.resolution
     FROM inventory_stocktake_items line
     JOIN product_items item ON item.id = line.product_item_id
     JOIN products product ON product.id = item.product_id
     JOIN product_skus sku ON sku.id = item.product_sku_id
     LEFT JOIN purchases purchase ON item.source_type = 'PURCHASE' AND purchase.id = item.source_id
     WHERE ${condition}
     ORDER BY line.scanned_at DESC NULLS LAST, line.barcode`,
    [value],
  );
  return Array.from(rows, toStocktakeItem);
}

// Written out field by field: a count may have a line for every unit, and copying with a spread is several times slower.
function toStocktakeItem(row: LineRow): StocktakeItem {
  return {
    id: row.id,
    productItemId: row.productItemId,
    barcode: row.barcode,
    productId: row.productId,
    productName: row.productName,
    productSkuId: row.productSkuId,
    variant: row.variant,
    sourceLabel: sourceLabel(row.sourceType, row.purchaseNumber),
    expected: row.expected === 1,
    scanned: row.scanned === 1,
    scanResult: row.scanResult,
    originalStatus: row.originalStatus,
    resolution: row.resolution,
  };
}
