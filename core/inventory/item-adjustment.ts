/*
 * Takes a single available item out of stock for a stated cause, with one movement of -1. The
 * request's form is checked before the transaction, the item's state within it.
 */
import { ADJUSTMENT_STATUSES, type AdjustmentInput } from '#common/inventory/stock-changes';
import type { StockMovement } from '#common/inventory/stock-records';
import { isOneOf } from '#common/plain-values';
import { transaction } from '#core/database/connection';
import { limitedNote, requireChosen } from './input-checks.ts';
import { findScannedItem, isAdjustable } from './inventory-item.ts';
import { bookStateChange } from './item-bookings.ts';
import { requireMovement } from './stock-movements.ts';

export function createAdjustment(input: AdjustmentInput): StockMovement {
  const productItemId = requireChosen(input.productItemId, 'Select or scan an available ProductItem barcode.');
  const status = input.targetStatus;
  if (!isOneOf(ADJUSTMENT_STATUSES, status)) {
    throw new Error('Select Damaged, Lost, Theft or Other.');
  }
  const note = limitedNote(input.notes, 'Adjustment note');

  return transaction(() => {
    // May answer another unit of the batch when a shared barcode was sold, so what follows must
    // use `item`, not `productItemId`.
    const item = findScannedItem(productItemId);
    if (!isAdjustable(item)) {
      throw new Error('The selected ProductItem is no longer available. Refresh Inventory and try again.');
    }
    // The status doubles as the reason and so appears twice, as in "AVAILABLE → LOST · Reason:
    // LOST".
    const change = `ITEM ADJUSTMENT · Barcode: ${item.barcode} · AVAILABLE → ${status} · Reason: ${status}`;
    return requireMovement(bookStateChange(item, status, note ? `${change} · Note: ${note}` : change));
  });
}
