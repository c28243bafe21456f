import type { StockBatch } from '#common/inventory/stock-records';
import { compareText, sum } from '#common/plain-values';
import { colorAndSizeLabel } from '../shared/variant-choices';

interface PurchaseHistoryLine {
  variant: string;
  quantity: number;
  purchasePrice: number;
  sellingPrice: number;
  totalCost: number;
}

/** One purchase that delivered stock of the product. */
export interface PurchaseHistoryEntry {
  sourceId: string;
  purchaseNumber: string;
  supplierId: string | null;
  supplierName: string;
  sourceTimestamp: number;
  receivedQuantity: number;
  totalCost: number;
  variants: PurchaseHistoryLine[];
}

export interface SupplierHistoryRow {
  supplierName: string;
  purchaseCount: number;
  totalReceivedQuantity: number;
  latestPurchaseAt: number;
  latestPurchasePrice: number;
  averagePurchaseCost: number;
}

/** Newest first. */
export function buildPurchaseHistory(batches: readonly StockBatch[]): PurchaseHistoryEntry[] {
  const purchased = batches.filter((batch) => batch.sourceType === 'PURCHASE');
  return [...Map.groupBy(purchased, (batch) => batch.sourceId)]
    .map(([sourceId, delivered]) => {
      const [first] = delivered;
      const variants = delivered.map(lineOf).sort((left, right) => compareText(left.variant, right.variant));
      return {
        sourceId,
        purchaseNumber: first?.purchaseNumber || first?.sourceLabel || 'Purchase',
        supplierId: first?.supplierId ?? null,
        supplierName: first?.supplierName || 'Unknown supplier',
        sourceTimestamp: Math.max(...delivered.map((batch) => batch.sourceTimestamp)),
        receivedQuantity: sum(variants, (line) => line.quantity),
        totalCost: sum(variants, (line) => line.totalCost),
        variants,
      };
    })
    .sort((left, right) => right.sourceTimestamp - left.sourceTimestamp);
}

/** The history is newest first, so each supplier's first entry is its latest and the rows need no sorting. */
export function buildSupplierHistory(history: readonly PurchaseHistoryEntry[]): SupplierHistoryRow[] {
  const bySupplier = Map.groupBy(
    history,
    (entry) => entry.supplierId || `name:${entry.supplierName.trim().toLowerCase()}`,
  );
  return [...bySupplier.values()].map((entries) => ({
    supplierName: entries[0]?.supplierName ?? '',
    purchaseCount: entries.length,
    totalReceivedQuantity: sum(entries, (entry) => entry.receivedQuantity),
    latestPurchaseAt: entries[0]?.sourceTimestamp ?? 0,
    latestPurchasePrice: unitCost(entries.slice(0, 1)),
    averagePurchaseCost: unitCost(entries),
  }));
}

function unitCost(entries: readonly PurchaseHistoryEntry[]): number {
  const quantity = sum(entries, (entry) => entry.receivedQuantity);
  return quantity > 0 ? sum(entries, (entry) => entry.totalCost) / quantity : 0;
}

function lineOf(batch: StockBatch): PurchaseHistoryLine {
  return {
    variant: colorAndSizeLabel(batch),
    quantity: batch.receivedQuantity,
    purchasePrice: batch.purchaseCost,
    sellingPrice: batch.sellingPrice,
    totalCost: batch.purchaseCost * batch.receivedQuantity,
  };
}
