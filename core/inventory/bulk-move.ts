/*
 * Checks a request, picks the items it means, groups them and books each group inside one
 * transaction, so a refusal for one item or line undoes the whole move. Printed items are named by
 * the ids that were scanned; unprinted ones by a quantity per batch, of which the oldest are
 * taken. A group becomes a single negative movement, and the state recorded for each of its items
 * points to that movement. Labels are dealt with last, item by item, since what is still owed
 * depends on the new state.
 */
import { BULK_MOVE_STATUSES, type BulkAdjustmentInput, type BulkMoveLine } from '#common/inventory/stock-changes';
import type { StockMovement } from '#common/inventory/stock-records';
import { isCount, isOneOf } from '#common/plain-values';
import { transaction } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { queueLabelOfMovedItem } from '#core/stock/initial-label-queue-service';
import { recordItemState } from '#core/stock/item-state';
import { distinctIds, entriesOf, limitedNote } from './input-checks.ts';
import {
  adjustableItemsOfBatch,
  findScannedItems,
  type InventoryItem,
  isAdjustable,
  type LabelledItem,
} from './inventory-item.ts';
import { bookAdjustment } from './item-bookings.ts';
import { leaveReceiptJob, passCorrectedLabelOn, withdrawPendingLabels } from './label-withdrawal.ts';
import { requireMovement } from './stock-movements.ts';

type BulkMove = Pick<BulkAdjustmentInput, 'selectionMethod' | 'targetStatus' | 'productId' | 'reason'> & {
  note: string;
};

/**
 * Holds at least one item, so `bookGroup` can read SKU, source and cost from `group[0]` without a
 * check.
 */
type ItemGroup = [LabelledItem, ...LabelledItem[]];

/** Writes off many items of one product: one movement for each group of equal SKU, source and cost. */
export function createBulkAdjustment(input: BulkAdjustmentInput): StockMovement[] {
  const move = requireBulkMove(input);
  return transaction(() => {
    const items =
      move.selectionMethod === 'PRINTED'
        ? takeScannedItems(move.productId, distinctIds(input.productItemIds))
        : takeUnprintedItems(move.productId, entriesOf(input.lines));
    // Read once, so that all movements of one bulk move carry the same time.
    const now = Date.now();
    return groupForLedger(items).map((group) => bookGroup(group, move, now));
  });
}

function requireBulkMove(input: BulkAdjustmentInput): BulkMove {
  const { selectionMethod, targetStatus } = input;
  if (!isOneOf(['PRINTED', 'UNPRINTED'], selectionMethod)) {
    throw new Error('Select Printed Items or Unprinted Stock.');
  }
  if (!isOneOf(BULK_MOVE_STATUSES, targetStatus)) {
    throw new Error('Select Damaged, Lost or Other.');
  }
  const productId = requiredText(input.productId, 'Product');
  const reason = requiredText(input.reason, 'Bulk Move reason');
  const note = limitedNote(input.notes, 'Bulk Move note');
  // The note is already trimmed, so one made of spaces is refused here too.
  if (targetStatus === 'OTHER' && note === '') {
    throw new Error('Explain why these items are being moved to Other.');
  }
  return { selectionMethod, targetStatus, productId, reason, note };
}

function takeScannedItems(productId: string, ids: string[]): LabelledItem[] {
  if (ids.length === 0) {
    throw new Error('Scan at least one printed item.');
  }
  const items = findScannedItems(ids);
  // For a sold item with a shared barcode the map may hold another unit of its batch under the
  // scanned id. That unit is the one tested, and it needs a printed label as well.
  const isEligible = (item: InventoryItem | undefined): item is LabelledItem =>
    isAdjustable(item) && item.productId === productId && item.printedJobId !== null;
  // One ineligible id refuses the whole move. An unknown id has no barcode to show, hence the
  // general wording in the message.
  const refusedId = ids.find((id) => !isEligible(items.get(id)));
  if (refusedId !== undefined) {
    throw new Error(`${items.get(refusedId)?.barcode ?? 'A selected item'} is no longer eligible for Bulk Move.`);
  }
  return [...items.values()].filter(isEligible);
}

function takeUnprintedItems(productId: string, lines: BulkMoveLine[]): LabelledItem[] {
  // Lines that fail `isCount` are dropped silently; the move is refused only when none is left.
  const wanted = lines.filter((line) => isCount(line.quantity));
  if (wanted.length === 0) {
    throw new Error('Enter at least one unprinted quantity.');
  }
  const items = wanted.flatMap((line) => oldestUnprintedItems(productId, line));
  // Two lines can reach the same unit, for example when one gives no price and so admits every
  // batch of the source. Five picked items with four different ids are refused, or one unit would
  // leave the stock twice.
  if (new Set(items.map((item) => item.id)).size < items.length) {
    throw new Error('The same ProductItem was selected more than once.');
  }
  return items;
}

function oldestUnprintedItems(productId: string, line: BulkMoveLine): LabelledItem[] {
  // Without a list the whole batch qualifies. An empty list is still a list: it admits nothing, so
  // the line is refused.
  const named = line.productItemIds && new Set(line.productItemIds);
  const items = adjustableItemsOfBatch(productId, line).filter(
    (item) => item.printedJobId === null && item.openJobId !== null && (named?.has(item.id) ?? true),
  );
  if (named && items.length < line.quantity) {
    throw new Error('The selected items are no longer available. Refresh Inventory and try again.');
  }
  if (items.length < line.quantity) {
    const itemsAre = items.length === 1 ? 'item is' : 'items are';
    throw new Error(`Only ${items.length} unprinted available ${itemsAre} remain for a selected variant.`);
  }
  return items.slice(0, line.quantity);
}

function groupForLedger(items: LabelledItem[]): ItemGroup[] {
  const groups = new Map<string, ItemGroup>();
  for (const item of items) {
    // Cost belongs to the key because a movement has one unit cost: three items at 50 and two at
    // 60 give movements of -3 and -2.
    const key = JSON.stringify([item.productSkuId, item.sourceType, item.sourceId, item.cost]);
    const group = groups.get(key);
    if (group) {
      group.push(item);
    } else {
      groups.set(key, [item]);
    }
  }
  return [...groups.values()];
}

function bookGroup(group: ItemGroup, move: BulkMove, occurredAt: number): StockMovement {
  const notes = describeMove(move, group.length);
  // Comes before the loop, because each item's state needs the movement's id.
  const movementId = bookAdjustment(group[0], -group.length, notes, occurredAt);
  for (const item of group) {
    const reason = `${notes} · Barcode: ${item.barcode}`;
    recordItemState({ productItemId: item.id, state: move.targetStatus, reason, movementId });
    passCorrectedLabelOn(item);
    if (move.selectionMethod === 'UNPRINTED') {
      withdrawLabelOf(item, move.targetStatus);
    }
  }
  return { ...requireMovement(movementId), productName: '', skuLabel: '' };
}

/** What the receipt no longer owes waits for the unit itself, in case it is restored. */
function withdrawLabelOf(item: LabelledItem, state: BulkMove['targetStatus']): void {
  // In the other states an item with its own barcode is left alone here. One that shares its SKU's
  // barcode is queued by itself, but only if `leaveReceiptJob` agrees.
  if (state === 'OTHER') {
    withdrawPendingLabels(item, 'Inventory item written off');
  } else if (item.sharesBarcode && leaveReceiptJob(item)) {
    queueLabelOfMovedItem(item.id, item.productSkuId);
  }
}

function describeMove({ targetStatus, selectionMethod, reason, note }: BulkMove, count: number): string {
  const items = count === 1 ? '1 item' : `${count} items`;
  const text = `BULK MOVE · ${items} → ${targetStatus} · Selection: ${selectionMethod} · Reason: ${reason}`;
  return note ? `${text} · ${note}` : text;
}
