import type { BulkMoveLine } from '#common/inventory/stock-changes';
import type { StockBatch } from '#common/inventory/stock-records';
import { scannedBarcode } from '#common/barcodes/scanned-barcode';
import { itemsOfBatches } from '#screens/shared/stock/batch-items';

type ScanOutcome = { itemId: string } | { refusal: string };

/**
 * The item that a scan adds to a bulk move of the open batch's product, or why it adds none. Each scan of a barcode
 * that units share adds another of them, those of the open batch first.
 */
export function judgeBulkScan(
  scan: string,
  batches: readonly StockBatch[],
  openBatch: StockBatch,
  scannedIds: readonly string[],
): ScanOutcome {
  const stored = batches.flatMap((batch) => [...batch.productItemBarcodes, ...batch.sharedBarcodes]);
  const barcode = scannedBarcode(scan, stored) ?? scan;
  if (batches.some(({ sharedBarcodes }) => sharedBarcodes.includes(barcode))) {
    return { refusal: 'Shared label detected. Identify the item through the shared-label workflow.' };
  }
  const holders = batches.filter(({ productItemBarcodes }) => productItemBarcodes.includes(barcode));
  const ofProduct = holders.filter(({ productId }) => productId === openBatch.productId);
  const items = itemsOfBatches([openBatch, ...ofProduct]).filter((item) => item.barcode === barcode);
  if (items.length === 0) {
    return { refusal: holders.length > 0 ? 'This barcode belongs to another product.' : 'Barcode was not found.' };
  }
  const printed = items.filter(({ id, batch }) => batch.printedBulkMoveProductItemIds.includes(id));
  const next = printed.find(({ id }) => !scannedIds.includes(id));
  if (next) {
    return { itemId: next.id };
  }
  if (items.some(({ id, batch }) => batch.unprintedBulkMoveProductItemIds.includes(id))) {
    return { refusal: "This item's initial label has not been printed. Use Move Unprinted Stock instead." };
  }
  if (printed.length > 0) {
    return { refusal: 'This barcode is already included in this Bulk Move.' };
  }
  return { refusal: 'This item is already Sold, Lost, Damaged or otherwise unavailable.' };
}

export function bulkMoveLine(batch: StockBatch, quantity: number): BulkMoveLine {
  const { productSkuId, sourceType, sourceId, purchaseCost, sellingPrice } = batch;
  const productItemIds = batch.unprintedBulkMoveProductItemIds.slice(0, quantity);
  return { productSkuId, sourceType, sourceId, purchasePrice: purchaseCost, sellingPrice, quantity, productItemIds };
}
