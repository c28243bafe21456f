/*
 * Finishes a count: it turns the chosen resolutions into target states, books the items whose
 * state changes and closes the session. Only lines that need more than a plain "keep" are read one
 * by one, and one statement settles the rest. All checks come before the first write, and
 * everything runs in one transaction. A repeated completion writes nothing and answers the
 * finished session if its choices agree with the booked ones.
 */
import type { ItemState } from '#common/inventory/stock-records';
import {
  type CompleteStocktakeInput,
  MISSING_ITEM_RESOLUTIONS,
  type StocktakeResolution,
  type StocktakeSession,
  UNEXPECTED_ITEM_RESOLUTIONS,
} from '#common/inventory/stocktake';
import { isOneOf } from '#common/plain-values';
import { execute, queryAll, queryValue, transaction } from '#core/database/connection';
import { entriesOf } from './input-checks.ts';
import { findItems, type InventoryItem, inventoryStatus } from './inventory-item.ts';
import { bookStateChange } from './item-bookings.ts';
import { requireActiveSession, requireSession } from './stocktake-sessions.ts';

/** A line that was expected and not scanned, or scanned and not expected. */
interface Discrepancy {
  id: string;
  productItemId: string;
  /**
   * As recorded on the line. It is compared with the item's present barcode before a change is
   * booked.
   */
  barcode: string;
  /**
   * Taken from the expected flag. That is enough, as only lines whose expected and scanned flags
   * differ are read.
   */
  isMissing: 0 | 1;
  originalStatus: ItemState;
}

interface ResolvedDiscrepancy extends Discrepancy {
  resolution: StocktakeResolution;
  /**
   * Equal to the original status when there is nothing to book.
   */
  target: ItemState;
}

/** By item. */
type Resolutions = ReadonlyMap<string, StocktakeResolution>;

/**
 * Keeps the message short: with 12 outdated items it names ten and adds "and 2 more".
 */
const MOST_BARCODES_NAMED = 10;

/** Writes the resolved differences of a count to the ledger and the state history, all or none. */
export function completeStocktake(input: CompleteStocktakeInput): StocktakeSession {
  // If an item is sent twice, its last resolution counts.
  const resolutions = new Map(entriesOf(input.resolutions).map((entry) => [entry.productItemId, entry.resolution]));
  return transaction(() => {
    const session = requireSession(input.id);
    if (session.status === 'COMPLETED') {
      assertSameChoices(session.id, resolutions);
      return session;
    }
    const { id, stocktakeCode } = requireActiveSession(input.id);
    const lines = withResolutions(readDiscrepanciesNotKept(id, resolutions), resolutions);
    const changes = lines.filter((line) => line.target !== line.originalStatus);
    // Only items that change are looked up, so `settle` gets undefined for the other lines and
    // books nothing for them.
    const items = findItems(changes.map((line) => line.productItemId));
    refuseOutdatedChanges(changes, items);
    // One time for all bookings and for the session itself.
    const now = Date.now();
    for (const line of lines) {
      settle(line, items.get(line.productItemId), stocktakeCode, now);
    }
    // Has to follow the loop, as it fills every differing line that has no resolution yet.
    keepOtherLines(id);
    execute(`UPDATE inventory_stocktake_sessions SET status = 'COMPLETED', completed_at = ? WHERE id = ?`, [now, id]);
    return requireSession(id);
  });
}

/** A completion is repeated after a lost answer. Choices that were changed since must not pass for booked. */
function assertSameChoices(stocktakeId: string, resolutions: Resolutions): void {
  const lines = queryAll<{ productItemId: string; resolution: StocktakeResolution }>(
    `SELECT product_item_id AS productItemId, resolution
     FROM inventory_stocktake_items
     WHERE stocktake_id = ? AND resolution IS NOT NULL`,
    [stocktakeId],
  );
  const booked = new Map(lines.map(({ productItemId, resolution }) => [productItemId, resolution]));
  // Compares only the choices that were sent. One for an item without a resolved line finds
  // undefined and is refused too.
  if ([...resolutions].some(([productItemId, resolution]) => booked.get(productItemId) !== resolution)) {
    throw new Error('This Stocktake was completed already, with other choices. Correct those items in Inventory.');
  }
}

/** A count that was not finished leaves most of the shop missing and kept. Of those lines only the ids are read. */
function readDiscrepanciesNotKept(stocktakeId: string, resolutions: Resolutions): Discrepancy[] {
  const itemsNotKept = (expected: 0 | 1, keep: StocktakeResolution) => {
    const ids = queryValue<string>(
      `SELECT json_group_array(product_item_id)
       FROM inventory_stocktake_items
       WHERE stocktake_id = ? AND expected = ? AND scanned = ?`,
      [stocktakeId, expected, 1 - expected],
    );
    // An item without any resolution passes this filter on purpose, so that withResolutions can
    // refuse the completion. Dropping it here would keep it silently.
    return JSON.parse(ids ?? '[]').filter((id: string) => resolutions.get(id) !== keep);
  };
  // The ids travel as one JSON value, so their number does not run into the limit on bound
  // parameters. The CROSS JOIN makes SQLite start from them and look up each line.
  return queryAll<Discrepancy>(
    `SELECT line.id, product_item_id AS productItemId, barcode, expected AS isMissing, original_status AS originalStatus
     FROM json_each(?) item
     CROSS JOIN inventory_stocktake_items line ON stocktake_id = ? AND product_item_id = item.value
     ORDER BY barcode`,
    [JSON.stringify([...itemsNotKept(1, 'KEEP_AVAILABLE'), ...itemsNotKept(0, 'KEEP_STATUS')]), stocktakeId],
  );
}

function withResolutions(lines: Discrepancy[], resolutions: Resolutions): ResolvedDiscrepancy[] {
  return lines.map((line) => {
    const resolution = resolutions.get(line.productItemId);
    if (resolution === undefined) {
      throw new Error('Resolve every missing and unexpected item before confirmation.');
    }
    const target = line.isMissing ? stateOfMissingItem(line, resolution) : stateOfUnexpectedItem(line, resolution);
    return { ...line, resolution, target };
  });
}

/** Only a change can be out of date. An item that is kept may have been sold, written off or moved meanwhile. */
function refuseOutdatedChanges(changes: ResolvedDiscrepancy[], items: Map<string, InventoryItem>): void {
  const outdated = changes.filter(({ productItemId, barcode, originalStatus }) => {
    const item = items.get(productItemId);
    // An item that was not found has no barcode to match and counts as outdated, so
    // inventoryStatus is never called without an item.
    return item?.barcode !== barcode || inventoryStatus(item) !== originalStatus;
  });
  if (outdated.length > 0) {
    const named = outdated.slice(0, MOST_BARCODES_NAMED).map((line) => line.barcode);
    const others = outdated.length > named.length ? ` and ${outdated.length - named.length} more` : '';
    const them = outdated.length === 1 ? 'it' : 'them';
    throw new Error(
      `${named.join(', ')}${others} changed status during Stocktake. Choose Keep for ${them} and confirm again.`,
    );
  }
}

/** `item` is given for a line that changes it. */
function settle(line: ResolvedDiscrepancy, item: InventoryItem | undefined, stocktakeCode: string, now: number): void {
  const { barcode, originalStatus, target } = line;
  if (item) {
    const heading = target === 'AVAILABLE' ? 'STOCKTAKE RESTORE' : 'STOCKTAKE VARIANCE';
    const notes = `${heading} · ${originalStatus} → ${target} · Barcode: ${barcode} · Reference: ${stocktakeCode}`;
    bookStateChange(item, target, notes, now);
  }
  // Also written when nothing was booked, for instance for an unexpected item that was available
  // already and is to be made available.
  execute('UPDATE inventory_stocktake_items SET resolution = ?, resolved_status = ? WHERE id = ?', [
    line.resolution,
    target,
    line.id,
  ]);
}

function keepOtherLines(stocktakeId: string): void {
  // Matched lines are left alone, since their two flags agree. The resolutions just written are
  // protected by the NULL check.
  execute(
    `UPDATE inventory_stocktake_items
     SET resolution = IIF(expected, 'KEEP_AVAILABLE', 'KEEP_STATUS'), resolved_status = original_status
     WHERE stocktake_id = ? AND expected <> scanned AND resolution IS NULL`,
    [stocktakeId],
  );
}

function stateOfMissingItem({ barcode }: Discrepancy, resolution: StocktakeResolution): ItemState {
  if (!isOneOf(MISSING_ITEM_RESOLUTIONS, resolution)) {
    throw new Error(`Invalid missing-item resolution for ${barcode}.`);
  }
  // Apart from KEEP_AVAILABLE, the resolutions for missing items are named like the states they
  // lead to.
  return resolution === 'KEEP_AVAILABLE' ? 'AVAILABLE' : resolution;
}

function stateOfUnexpectedItem({ barcode, originalStatus }: Discrepancy, resolution: StocktakeResolution): ItemState {
  if (!isOneOf(UNEXPECTED_ITEM_RESOLUTIONS, resolution)) {
    throw new Error(`Invalid unexpected-item resolution for ${barcode}.`);
  }
  // Asked before the check for SOLD, so a sold item that turned up can still be kept as it is.
  if (resolution === 'KEEP_STATUS') {
    return originalStatus;
  }
  // Throwing here undoes the whole completion, not just this line.
  if (originalStatus === 'SOLD') {
    throw new Error(`${barcode} is SOLD and must use the Sales Return/Correction workflow.`);
  }
  return 'AVAILABLE';
}
