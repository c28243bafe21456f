import type { StockBatch } from '#common/inventory/stock-records';
import { localDate } from '#common/local-date';
import { formatDay } from '#screens/shared/format/dates';
import { NO_VALUE } from '#screens/shared/format/numbers';
import { comparableCode, scannedCodeTest } from '#screens/shared/stock/barcode-candidates';
import { sourceTypeLabel } from './stock-batch';

/** A batch with what the search compares. It is built once per load, so that a keystroke only compares. */
export interface SearchableBatch {
  batch: StockBatch;
  text: string;
  codes: string[];
}

export function searchableBatches(batches: readonly StockBatch[]): SearchableBatch[] {
  // Writing a date costs more than all the rest, and a shop has far fewer days than batches.
  const dayTexts = new Map<string, string>();
  return batches.map((batch) => {
    const day = typeof batch.sourceDate === 'number' ? localDate(batch.sourceDate) : batch.sourceDate;
    const dayText = dayTexts.get(day) ?? formatDay(day);
    dayTexts.set(day, dayText);
    return searchableBatch(batch, dayText === NO_VALUE ? day : dayText);
  });
}

function searchableBatch(batch: StockBatch, dayText: string): SearchableBatch {
  const barcodes = [...batch.productItemBarcodes, ...batch.sharedBarcodes];
  const texts = [
    batch.productName,
    batch.productCode,
    batch.productId,
    batch.skuCode,
    batch.productSkuId,
    batch.skuLabel,
    batch.modelName,
    batch.colorName,
    batch.sizeName,
    batch.brandName,
    batch.categoryName,
    batch.sourceLabel,
    batch.sourceId,
    batch.purchaseNumber,
    batch.supplierName,
    sourceTypeLabel(batch),
    dayText,
    batch.purchaseCost,
    batch.sellingPrice,
    ...barcodes,
  ];
  return { batch, text: texts.join(' ').toLowerCase(), codes: barcodes.map(comparableCode) };
}

/** Every word must occur in the batch's texts or be a scan of one of its barcodes. */
export function batchSearch(query: string): (entry: SearchableBatch) => boolean {
  const words = query
    .toLowerCase()
    .split(/\s+/)
    .filter(Boolean)
    .map((word) => ({ word, isScanOf: scannedCodeTest(word) }));
  return ({ text, codes }) => words.every(({ word, isScanOf }) => text.includes(word) || codes.some(isScanOf));
}
