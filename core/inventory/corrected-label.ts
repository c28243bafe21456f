import { queueCorrectedLabel } from '#core/barcode-center/jobs/job-creation';
import type { InventoryItem } from './inventory-item.ts';

/**
 * Queues a label that shows an item as it now is, and answers its job's id. Null when the item has none to replace, or
 * took another barcode and so has its new label waiting already.
 */
export function replacePrintedLabel(before: InventoryItem, after: InventoryItem, notes: string): string | null {
  const { printedJobId } = after;
  return printedJobId !== null && after.barcode === before.barcode
    ? queueCorrectedLabel(printedJobId, after.id, notes)
    : null;
}
