/*
 * Words the notices shown after items were removed, from the batch, the result of the removal and
 * the barcodes of void labels.
 */
import type { RemoveItemResult } from '#common/inventory/stock-changes';
import type { BatchItem } from './batch-items';

export function removalNotice({ batch }: BatchItem, result: RemoveItemResult): string {
  // This has to come first: for a shared barcode the answer is the same whether or not the label
  // was printed.
  if (batch.sharesBarcode) {
    return `One item removed. Barcode ${result.barcode} stays in use for the other items of this variant.`;
  }
  return result.labelWasPrinted
    ? `Item ${result.barcode} removed. Printed barcode history was retained as VOID.`
    : `Item ${result.barcode} removed from Inventory and the pending Barcode Center queue.`;
}

/** Empty when no label is void. */
export function voidLabelsNotice(barcodes: readonly string[]): string {
  return barcodes.length > 0
    ? `Take off the labels of the removed items, which are void now: ${barcodes.join(', ')}`
    : '';
}
