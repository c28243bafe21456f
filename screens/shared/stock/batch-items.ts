import type { ItemState, StockBatch } from '#common/inventory/stock-records';

/** One physical item and the batch that gives it its variant, source and prices. */
export interface BatchItem {
  id: string;
  /** Its own or its SKU's; empty when it has neither. */
  barcode: string;
  status: ItemState;
  batch: StockBatch;
}

export function itemsOfBatches(batches: readonly StockBatch[]): BatchItem[] {
  return batches.flatMap((batch) =>
    batch.productItemIds.map((id, index) => ({
      id,
      barcode: batch.productItemBarcodes[index] ?? '',
      status: batch.productItemStatuses[index] ?? 'AVAILABLE',
      batch,
    })),
  );
}

export function barcodeOf(item: BatchItem): string {
  return item.barcode;
}

/** It is available, and its label hangs on it. */
export function isLabelled({ id, batch }: BatchItem): boolean {
  return batch.printedBulkMoveProductItemIds.includes(id);
}

/** Of the items that answer to one scan, the one that it stands for: a labelled one as long as there is one. */
export function scannedItem(matches: readonly BatchItem[]): BatchItem | undefined {
  return matches.find(isLabelled) ?? matches.find(({ status }) => status === 'AVAILABLE') ?? matches[0];
}
