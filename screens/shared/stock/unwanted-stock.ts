import type { StockBatch } from '#common/inventory/stock-records';

/**
 * An attempt whose answer was lost may have added stock to a variant that the repeat leaves out. It must not stay there
 * unseen.
 */
export function refuseUnwantedStock(
  batches: readonly StockBatch[],
  sourceId: string | undefined,
  wantedSkuIds: readonly (string | undefined)[],
): void {
  const unwanted = batches.find(
    (batch) => batch.sourceId === sourceId && batch.availableQuantity > 0 && !wantedSkuIds.includes(batch.productSkuId),
  );
  if (unwanted) {
    const { availableQuantity, skuLabel } = unwanted;
    throw new Error(
      `${availableQuantity} of ${skuLabel} are in stock already, from the attempt before. Enter them again as they were, then remove those that are too many.`,
    );
  }
}
