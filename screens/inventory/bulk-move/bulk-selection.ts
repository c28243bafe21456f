import type { BulkMoveLine } from '#common/inventory/stock-changes';
import type { StockBatch } from '#common/inventory/stock-records';
import { itemWithBarcode } from '../batches/stock-batch';

type ScanOutcome = { itemId: string } | { refusal: string };

/** The item that a scan adds to a bulk move of one product, or why it adds none. */
export function judgeBulkScan(
  barcode: string,
  batches: readonly StockBatch[],
  productId: string,
  scannedIds: readonly string[],
): ScanOutcome {
  if (batches.some(({ sharedBarcodes }) => sharedBarcodes.includes(barcode))) {
    return { refusal: 'Shared label detected. Identify the item through the shared-label workflow.' };
  }
  const holders = batches.filter(({ productItemBarcodes }) => productItemBarcodes.includes(barcode));
  const batch = holders.find((holder) => holder.productId === productId);
  const item = batch && itemWithBarcode(batch, barcode);
  if (!item) {
    return { refusal: holders.length > 0 ? 'This barcode belongs to another product.' : 'Barcode was not found.' };
  }
  if (scannedIds.includes(item.id)) {
    return { refusal: 'This barcode is already included in this Bulk Move.' };
  }
  if (batch.unprintedBulkMoveProductItemIds.includes(item.id)) {
    return { refusal: "This item's initial label has not been printed. Use Move Unprinted Stock instead." };
  }
  if (!batch.printedBulkMoveProductItemIds.includes(item.id)) {
    return { refusal: 'This item is already Sold, Lost, Damaged or otherwise unavailable.' };
  }
  return { itemId: item.id };
}

/** A line names no price, so batches of one variant and source that differ only in price share one. */
export function bulkMoveLines(
  batches: readonly StockBatch[],
  quantityOf: (batch: StockBatch) => number,
): BulkMoveLine[] {
  const lines = new Map<string, BulkMoveLine>();
  for (const batch of batches) {
    const { productSkuId, sourceType, sourceId } = batch;
    const key = [productSkuId, sourceType, sourceId].join(':');
    const quantity = (lines.get(key)?.quantity ?? 0) + quantityOf(batch);
    lines.set(key, { productSkuId, sourceType, sourceId, quantity });
  }
  return [...lines.values()].filter(({ quantity }) => quantity > 0);
}
