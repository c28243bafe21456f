import type { RemoveItemResult } from '#common/inventory/stock-changes';
import type { BatchItem } from './batch-items';

export function removalNotice({ batch }: BatchItem, result: RemoveItemResult): string {
  if (batch.sharesBarcode) {
    return `One item removed. Barcode ${result.barcode} stays in use for the other items of this variant.`;
  }
  return result.labelWasPrinted
    ? `Item ${result.barcode} removed. Printed barcode history was retained as VOID.`
    : `Item ${result.barcode} removed from Inventory and the pending Barcode Center queue.`;
}
