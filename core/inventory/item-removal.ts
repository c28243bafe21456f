import type { RemoveItemInput, RemoveItemResult } from '#common/inventory/stock-changes';
import { transaction } from '#core/database/connection';
import { voidOwnBarcode } from '#core/stock/item-barcodes';
import { requireChosen, requireReason } from './input-checks.ts';
import { type InventoryItem, requireItem } from './inventory-item.ts';
import { auditItem } from './item-audit.ts';
import { bookStateChange } from './item-bookings.ts';
import { withdrawPendingLabels } from './label-withdrawal.ts';

const REMOVAL_HEADING = 'ITEM REMOVED';

/** A removed item reads "OTHER" like one that was written off, but never comes back. */
export function isRemovedSql(itemId: string): string {
  return `COALESCE((
    SELECT removal.reason LIKE '${REMOVAL_HEADING} %'
    FROM inventory_product_item_state_events removal
    WHERE removal.product_item_id = ${itemId}
    ORDER BY removal.created_at DESC, removal.id DESC
    LIMIT 1
  ), FALSE)`;
}

/** Takes an item out of stock for good. Its record and history stay. */
export function removeItem(input: RemoveItemInput): RemoveItemResult {
  const productItemId = requireChosen(input.productItemId, 'Select or scan the physical item to delete.');
  const reason = requireReason(input.reason, 'Delete reason');

  return transaction(() => {
    const item = requireRemovableItem(productItemId);
    const { barcode } = item;
    const labelWasPrinted = item.printedJobId !== null;

    bookStateChange(item, 'OTHER', `${REMOVAL_HEADING} · Barcode: ${barcode ?? '—'} · ${reason}`);
    withdrawPendingLabels(item, 'Inventory item removed');
    if (!item.sharesBarcode) {
      voidOwnBarcode(item.id);
    }
    auditItem(
      item.id,
      'DELETE',
      { barcode, status: 'AVAILABLE' },
      { status: 'OTHER', removed: true, reason, labelWasPrinted },
    );
    return { productItemId: item.id, barcode: barcode ?? '', labelWasPrinted };
  });
}

function requireRemovableItem(id: string): InventoryItem {
  const item = requireItem(id);
  if (item.isSold) {
    throw new Error('Sold items cannot be deleted. Use the return/exchange workflow.');
  }
  if (item.state !== 'AVAILABLE') {
    throw new Error(`Only AVAILABLE items can be deleted. Current status: ${item.state}.`);
  }
  return item;
}
