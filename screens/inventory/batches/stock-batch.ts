import { barcodeLookupCandidates } from '#common/barcodes/barcode-normalizer';
import type { StockBatch } from '#common/inventory/stock-records';
import { formatNumber, NO_VALUE } from '#screens/shared/format/numbers';
import { type BatchItem, itemsOfBatches, scannedItem } from '#screens/shared/stock/batch-items';
import type { Tone } from '#screens/shared/ui/tone';

const LOW_STOCK_BELOW = 5;

interface StockStatus {
  label: string;
  tone: Tone;
  rank: number;
}

const OUT_OF_STOCK: StockStatus = { label: 'Out of Stock', tone: 'danger', rank: 0 };
const LOW_STOCK: StockStatus = { label: 'Low Stock', tone: 'warning', rank: 1 };
const ACTIVE: StockStatus = { label: 'Active', tone: 'success', rank: 2 };

/** A batch has no id: this finds it again after a reload. */
export function batchKey(batch: StockBatch): string {
  return [batch.sourceType, batch.sourceId, batch.productSkuId, batch.purchaseCost, batch.sellingPrice].join(':');
}

export function stockStatus({ availableQuantity }: StockBatch): StockStatus {
  if (availableQuantity <= 0) {
    return OUT_OF_STOCK;
  }
  return availableQuantity < LOW_STOCK_BELOW ? LOW_STOCK : ACTIVE;
}

export function sourceTypeLabel({ sourceType }: StockBatch): string {
  return sourceType === 'OPENING_STOCK' ? 'Opening Stock' : 'Purchase Stock';
}

export function marginText({ marginPercent }: StockBatch): string {
  return marginPercent === null ? NO_VALUE : `${formatNumber(marginPercent, 2, 2)}%`;
}

/** The batch's item that the till would sell for this text. Leading zeros count, since people also search by numbers. */
export function itemWithBarcode(batch: StockBatch, scan: string): BatchItem | undefined {
  const items = itemsOfBatches([batch]);
  const matches = barcodeLookupCandidates(scan).map((form) => items.filter((item) => item.barcode === form));
  return scannedItem(matches.find((found) => found.length > 0) ?? []);
}

export function stockTotals(batches: readonly StockBatch[]) {
  const totals = { stock: 0, retailValue: 0, costValue: 0, potentialProfit: 0 };
  for (const { availableQuantity, sellingPrice, purchaseCost, profitPerUnit } of batches) {
    totals.stock += availableQuantity;
    totals.retailValue += sellingPrice * availableQuantity;
    totals.costValue += purchaseCost * availableQuantity;
    totals.potentialProfit += profitPerUnit * availableQuantity;
  }
  return totals;
}
