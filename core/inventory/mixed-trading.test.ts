import fc from 'fast-check';
import { expect, it } from 'vitest';
import type { ProductSku } from '#common/catalogue/product';
import type { StockBatch } from '#common/inventory/stock-records';
import type { StocktakeResolution } from '#common/inventory/stocktake';
import { sum } from '#common/plain-values';
import { aProduct, aVerifiedPurchase } from '#tests/support/catalogue';
import { labelService, pendingJobIds, printLabels, useVirtualPrinters } from '#tests/support/printers';
import { anExchange, aSale, rowOf, sales } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { inventory } from '#tests/support/stock';
import { checkStockInvariants } from '#tests/support/stock-invariants';
import { labelData } from '../barcode-center/jobs/label-data.ts';

useShop();
useVirtualPrinters();

const STEPS = 250;

/** A shop with one product in each barcode mode, whose every step must be accepted. */
class MixedTrade {
  private readonly skus = (['PER_ITEM', 'PER_SKU'] as const).flatMap(
    (barcodeMode) => aProduct({ barcodeMode, variants: ['S', 'M', 'L'].map((size) => ({ size })) }).skus,
  );
  private readonly saleIds: string[] = [];
  private readonly rolls: number[];

  constructor(seed: number) {
    this.rolls = fc.sample(fc.noBias(fc.nat()), { seed, numRuns: STEPS * 50 });
  }

  async step(): Promise<void> {
    const batch = this.pick(
      inventory()
        .getStockBatches()
        .filter((stocked) => stocked.availableQuantity > 0),
    );
    const steps = batch ? [...this.generalSteps(), ...this.stepsOn(batch)] : [() => this.receive()];
    await this.pick(steps)?.();
  }

  private generalSteps(): (() => unknown)[] {
    const undo = (undoSale: (saleId: string) => unknown) => () => this.saleIds.splice(-1).map(undoSale);
    return [
      () => this.receive(),
      () => this.receive(),
      undo((saleId) => sales().cancelCompletedSale(saleId)),
      undo((saleId) => anExchange(saleId)),
      () => pendingJobIds().length > 0 && printLabels(pendingJobIds().slice(0, this.pick([1, 3, 50]))),
    ];
  }

  private stepsOn(batch: StockBatch): (() => unknown)[] {
    const productItemId = this.pick(batch.availableProductItemIds) ?? '';
    const change = { productItemId, productItemIds: [productItemId], reason: 'Test', reprint: true };
    const sibling = this.pick(
      this.skus.filter((sku) => sku.productId === batch.productId && sku.id !== batch.productSkuId),
    );
    const move = { targetProductSkuId: sibling?.id ?? '' };
    const sell = () => this.saleIds.push(aSale([rowOf([{ id: productItemId }])]).invoiceId);
    return [
      sell,
      sell,
      () => inventory().correctItem({ ...change, ...move }),
      () => inventory().updateItems({ ...change, ...move, productItemIds: batch.availableProductItemIds }),
      () => expect(inventory().updateItems({ ...change, sellingPrice: this.pick([150, 200]) }).printError).toBeNull(),
      () => inventory().createAdjustment({ productItemId, targetStatus: 'DAMAGED' }),
      () => inventory().removeItem(change),
      () => this.bulkMove(batch, productItemId),
      () => this.count(batch, sell),
    ];
  }

  private receive(): void {
    const line = (sku: ProductSku) => ({ sku, quantity: this.pick([1, 2, 4]), sellingPrice: this.pick([200, 300]) });
    aVerifiedPurchase({ lines: [1, 2].flatMap(() => this.pick(this.skus) ?? []).map(line) });
  }

  private bulkMove(batch: StockBatch, id: string): void {
    inventory().createBulkAdjustment({
      selectionMethod: batch.printedBulkMoveProductItemIds.includes(id) ? 'PRINTED' : 'UNPRINTED',
      targetStatus: 'LOST',
      productId: batch.productId,
      reason: 'Test',
      productItemIds: [id],
      lines: [{ ...batch, purchasePrice: batch.purchaseCost, quantity: 1 }],
    });
  }

  /** Scans one batch while the till sells, writes off one missing item and restores what turned up. */
  private count(batch: StockBatch, sell: () => void): void {
    const { id } = inventory().startStocktake('PRODUCT', batch.productId);
    sell();
    for (const barcode of new Set(batch.productItemBarcodes.filter(Boolean))) {
      inventory().scanStocktake(id, barcode);
    }
    const differences = inventory()
      .getStocktake(id)
      .items.filter((line) => line.expected !== line.scanned);
    const lost = this.pick(differences.filter((line) => line.expected));
    const resolutions = differences.map((line) => {
      const ofMissing = line === lost ? 'LOST' : 'KEEP_AVAILABLE';
      const ofUnexpected = line.originalStatus === 'SOLD' ? 'KEEP_STATUS' : 'RESTORE_AVAILABLE';
      const resolution: StocktakeResolution = line.expected ? ofMissing : ofUnexpected;
      return { productItemId: line.productItemId, resolution };
    });
    inventory().completeStocktake({ id, resolutions });
  }

  private pick<Value>(values: readonly Value[]): Value | undefined {
    return values[(this.rolls.pop() ?? 0) % values.length];
  }
}

function checkEveryUnitHasItsLabel(): void {
  const pending = labelService().getPendingLabels();
  for (const [skuId, batches] of Map.groupBy(inventory().getStockBatches(), (batch) => batch.productSkuId)) {
    const jobs = pending.filter((job) => job.product_sku_id === skuId);
    const printed = sum(batches, (batch) => batch.printedBulkMoveProductItemIds.length);
    const unprinted = sum(batches, (batch) => batch.unprintedBulkMoveProductItemIds.length);
    expect(printed + unprinted).toBe(sum(batches, (batch) => batch.availableQuantity));
    expect(sum(jobs, (job) => job.remaining_copies)).toBeGreaterThanOrEqual(unprinted);
    for (const label of jobs.map((job) => labelData(job, ''))) {
      expect(label.size).toBe(batches[0]?.sizeName);
      expect(batches.flatMap((batch) => batch.productItemBarcodes)).toContain(label.barcode);
    }
  }
  const corrected = pending.filter((job) => job.reprint_reason !== null).map((job) => job.product_item_id);
  expect(corrected).toEqual([...new Set(corrected)]);
}

it.each([1, 2, 3])(
  'keeps the ledger, the till and the labels in step through mixed trade (seed %i)',
  async (seed) => {
    const trade = new MixedTrade(seed);
    for (let step = 0; step < STEPS; step += 1) {
      await trade.step();
      checkStockInvariants();
      checkEveryUnitHasItsLabel();
    }
  },
  120_000,
);
