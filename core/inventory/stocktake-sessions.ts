import type { Stocktake, StocktakeItem } from '#common/inventory/stocktake';
import { trimmedText } from '#common/plain-values';
import { execute, queryAll, queryOne } from '#core/database/connection';
import { sourceLabel } from './source-label.ts';

export type StocktakeSession = Omit<Stocktake, 'items'>;

interface LineRow extends Omit<StocktakeItem, 'sourceLabel' | 'expected' | 'scanned'> {
  sourceType: string;
  purchaseNumber: string | null;
  expected: 0 | 1;
  scanned: 0 | 1;
}

export function readStocktake(id: string): Stocktake {
  const session = findSession(id);
  if (!session) {
    throw new Error('Stocktake session was not found.');
  }
  return { ...session, items: readLines(session.id) };
}

export function requireActiveSession(id: string): StocktakeSession {
  const session = findSession(id);
  if (session?.status !== 'IN_PROGRESS') {
    throw new Error('Active Stocktake session was not found.');
  }
  return session;
}

export function refreshStocktakeCounts(id: string): void {
  execute(
    `UPDATE inventory_stocktake_sessions
     SET (matched_count, missing_count, unexpected_count) = (
       SELECT COUNT(*) FILTER (WHERE expected = 1 AND scanned = 1),
              COUNT(*) FILTER (WHERE expected = 1 AND scanned = 0),
              COUNT(*) FILTER (WHERE expected = 0 AND scanned = 1)
       FROM inventory_stocktake_items
       WHERE stocktake_id = @id
     )
     WHERE id = @id`,
    { id },
  );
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

function readLines(stocktakeId: string): StocktakeItem[] {
  const rows = queryAll<LineRow>(
    `SELECT line.id, item.id AS productItemId, line.barcode, item.product_id AS productId,
            product.product_name AS productName, item.product_sku_id AS productSkuId, sku.sku_label AS variant,
            item.source_type AS sourceType, purchase.purchase_number AS purchaseNumber, line.expected, line.scanned,
            line.scan_result AS scanResult, line.original_status AS originalStatus, line.resolution
     FROM inventory_stocktake_items line
     JOIN product_items item ON item.id = line.product_item_id
     JOIN products product ON product.id = item.product_id
     JOIN product_skus sku ON sku.id = item.product_sku_id
     LEFT JOIN purchases purchase ON item.source_type = 'PURCHASE' AND purchase.id = item.source_id
     WHERE line.stocktake_id = ?
     ORDER BY line.scanned_at DESC NULLS LAST, line.barcode`,
    [stocktakeId],
  );
  return rows.map(toStocktakeItem);
}

// Written out field by field: every scan answers every line, and copying with a spread is several times slower.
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
