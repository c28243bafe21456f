import type { ItemState } from '#common/inventory/stock-records';
import {
  type CompleteStocktakeInput,
  MISSING_ITEM_RESOLUTIONS,
  type Stocktake,
  type StocktakeResolution,
  UNEXPECTED_ITEM_RESOLUTIONS,
} from '#common/inventory/stocktake';
import { isOneOf } from '#common/plain-values';
import { execute, queryAll, transaction } from '#core/database/connection';
import { entriesOf } from './input-checks.ts';
import { findItems, type InventoryItem, inventoryStatus } from './inventory-item.ts';
import { bookStateChange } from './item-bookings.ts';
import { readStocktake, refreshStocktakeCounts, requireActiveSession } from './stocktake-sessions.ts';

/** A line that was expected and not scanned, or scanned and not expected. */
interface Discrepancy {
  id: string;
  productItemId: string;
  barcode: string;
  isMissing: 0 | 1;
  originalStatus: ItemState;
}

interface ResolvedDiscrepancy extends Discrepancy {
  resolution: StocktakeResolution;
}

/** Writes the resolved differences of a count to the ledger and the state history, all or none. */
export function completeStocktake(input: CompleteStocktakeInput): Stocktake {
  return transaction(() => {
    const { id, stocktakeCode } = requireActiveSession(input.id);
    const lines = withResolutions(readDiscrepancies(id), input);
    const items = findItems(lines.map((line) => line.productItemId));
    const now = Date.now();
    for (const line of lines) {
      settle(line, items.get(line.productItemId), stocktakeCode, now);
    }
    refreshStocktakeCounts(id);
    execute(`UPDATE inventory_stocktake_sessions SET status = 'COMPLETED', completed_at = ? WHERE id = ?`, [now, id]);
    return readStocktake(id);
  });
}

function readDiscrepancies(stocktakeId: string): Discrepancy[] {
  return queryAll<Discrepancy>(
    `SELECT id, product_item_id AS productItemId, barcode, expected AS isMissing, original_status AS originalStatus
     FROM inventory_stocktake_items
     WHERE stocktake_id = ? AND expected <> scanned
     ORDER BY barcode`,
    [stocktakeId],
  );
}

function withResolutions(lines: Discrepancy[], input: CompleteStocktakeInput): ResolvedDiscrepancy[] {
  const resolutions = new Map(entriesOf(input.resolutions).map((entry) => [entry.productItemId, entry.resolution]));
  return lines.map((line) => {
    const resolution = resolutions.get(line.productItemId);
    if (resolution === undefined) {
      throw new Error('Resolve every missing and unexpected item before confirmation.');
    }
    return { ...line, resolution };
  });
}

function settle(line: ResolvedDiscrepancy, item: InventoryItem | undefined, stocktakeCode: string, now: number): void {
  const { barcode, originalStatus } = line;
  if (!item || inventoryStatus(item) !== originalStatus) {
    throw new Error(`${barcode} changed status during Stocktake. Review the session again.`);
  }
  const target = line.isMissing ? stateOfMissingItem(line) : stateOfUnexpectedItem(line);
  if (target !== originalStatus) {
    const heading = target === 'AVAILABLE' ? 'STOCKTAKE RESTORE' : 'STOCKTAKE VARIANCE';
    const notes = `${heading} · ${originalStatus} → ${target} · Barcode: ${barcode} · Reference: ${stocktakeCode}`;
    bookStateChange(item, target, notes, now);
  }
  execute('UPDATE inventory_stocktake_items SET resolution = ?, resolved_status = ? WHERE id = ?', [
    line.resolution,
    target,
    line.id,
  ]);
}

function stateOfMissingItem({ resolution, barcode }: ResolvedDiscrepancy): ItemState {
  if (!isOneOf(MISSING_ITEM_RESOLUTIONS, resolution)) {
    throw new Error(`Invalid missing-item resolution for ${barcode}.`);
  }
  return resolution === 'KEEP_AVAILABLE' ? 'AVAILABLE' : resolution;
}

function stateOfUnexpectedItem({ resolution, barcode, originalStatus }: ResolvedDiscrepancy): ItemState {
  if (!isOneOf(UNEXPECTED_ITEM_RESOLUTIONS, resolution)) {
    throw new Error(`Invalid unexpected-item resolution for ${barcode}.`);
  }
  if (resolution === 'KEEP_STATUS') {
    return originalStatus;
  }
  if (originalStatus === 'SOLD') {
    throw new Error(`${barcode} is SOLD and must use the Sales Return/Correction workflow.`);
  }
  return 'AVAILABLE';
}
