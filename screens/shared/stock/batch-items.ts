import type { ItemState, StockBatch } from '#common/inventory/stock-records';

/** One physical item and the batch that gives it its variant, source and prices. */
export interface BatchItem {
  id: string;
  /** Empty when it has none of its own. */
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
