import { queueCorrectedLabel } from '#core/barcode-center/jobs/job-creation';
import { isBeingPrinted } from '#core/barcode-center/jobs/job-rows';
import type { InventoryItem } from './inventory-item.ts';
import { passCorrectedLabelOn } from './label-withdrawal.ts';
import { giveLabelOfItsOwn } from './receipt-label.ts';

/**
 * Queues a label that shows an item as it now is, and answers its job's id. Null when the item has none to replace, or
 * took another barcode and so has its new label waiting already.
 */
export function replacePrintedLabel(before: InventoryItem, after: InventoryItem, notes: string): string | null {
  if (after.barcode !== before.barcode) {
    return null;
  }
  if (after.sharesBarcode && after.openJobId !== null) {
    giveLabelOfItsOwn(after);
    return null;
  }
  if (after.sellingPrice !== before.sellingPrice) {
    passCorrectedLabelOn(before);
  }
  const outdatedJobId = after.printedJobId ?? (isBeingPrinted(after.openJobId) ? after.openJobId : null);
  return outdatedJobId === null ? null : queueCorrectedLabel(outdatedJobId, after.id, notes);
}
