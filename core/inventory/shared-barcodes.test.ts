import { expect, it } from 'vitest';
import type { ProductSku } from '#common/catalogue/product';
import { execute, getDatabase } from '#core/database/connection';
import { migration091LabelsOfMovedUnits } from '#core/database/migrations/091-labels-of-moved-units';
import { lookupBarcode } from '#core/pos/lookup/barcode-lookup';
import { aProduct, aVerifiedPurchase } from '#tests/support/catalogue';
import {
  aLabelPrinter,
  endOf,
  labelService,
  pendingJobIds,
  printLabels,
  useVirtualPrinters,
} from '#tests/support/printers';
import { expectRefusal } from '#tests/support/refusals';
import { aSale, rowOf, sales } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, unitOf, unitsOf } from '#tests/support/stock';
import { labelData } from '../barcode-center/jobs/label-data.ts';

useShop();
useVirtualPrinters();

/** A product in two sizes that each share a barcode, with opening stock of the first. */
function socks(quantity: number) {
  const [medium, large] = aProduct({ barcodeMode: 'PER_SKU', variants: [{ size: 'M' }, { size: 'L' }] }).skus;
  if (!medium || !large) {
    throw new Error('The socks lack a size.');
  }
  if (quantity > 0) {
    inventory().createOpeningStock({ productSkuId: medium.id, quantity, unitCost: 50 });
  }
  return { medium, large, barcode: medium.barcodeValue ?? '' };
}

function sellByScanning(sku: ProductSku, most = Infinity) {
  const units = lookupBarcode(sku.barcodeValue ?? '', [])?.availableItems.slice(0, most) ?? [];
  return { ...aSale([rowOf(units.map(({ productItemId }) => ({ id: productItemId })))]), count: units.length };
}

const available = (sku: ProductSku) => batchOf(sku).availableProductItemIds;
const move = (productItemIds: string[], sku: ProductSku) =>
  inventory().updateItems({ productItemIds, targetProductSkuId: sku.id, reason: 'Size', reprint: true });
const pendingJobs = () => labelService().getPendingLabels();
const printPending = () => printLabels(pendingJobs().map(({ id }) => id));
const labelsWaiting = (sku: ProductSku) =>
  pendingJobs().flatMap((job) => (job.barcode === sku.barcodeValue ? job.remaining_copies : []));

it('sells, writes off and moves any of twenty units, with a label waiting for each that is left', () => {
  const { medium, large, barcode } = socks(20);

  const { invoiceId } = sellByScanning(medium, 10);
  expect(sales().getSale(invoiceId).items[0]?.barcodes).toBe(Array(10).fill(barcode).join(' · '));
  for (const productItemId of available(medium).slice(0, 3)) {
    inventory().createAdjustment({ productItemId, targetStatus: 'DAMAGED' });
  }
  expect(move(available(medium).slice(0, 2), large)).toMatchObject({ relabelCount: 2, reprintJobIds: [] });

  expect([labelsWaiting(medium), labelsWaiting(large)]).toEqual([[18], [1, 1]]);
  expect(batchOf(medium).unprintedBulkMoveProductItemIds).toHaveLength(5);
  expect([sellByScanning(medium).count, sellByScanning(large).count]).toEqual([5, 2]);
  expect(pendingJobs()).toEqual([]);
});

it.each(['removed', 'moved'])('leaves the waiting labels to the other units as the first ones are %s', (fate) => {
  const { medium, large } = socks(3);

  const waiting = unitsOf(medium).map(({ id: productItemId }) => {
    if (fate === 'removed') {
      inventory().removeItem({ productItemId, reason: 'Miscount' });
    } else {
      move([productItemId], large);
    }
    return labelsWaiting(medium);
  });
  inventory().addItems({ productSkuId: medium.id, quantity: 4, purchasePrice: 50, sellingPrice: 90, reason: 'Found' });

  expect([...waiting, labelsWaiting(medium)]).toEqual([[2], [1], [], [4]]);
});

it('acts on another unit of the batch when the till has sold the one that the screen picked', async () => {
  const { medium, large } = socks(6);
  inventory().addItems({ productSkuId: medium.id, quantity: 1, purchasePrice: 50, sellingPrice: 90, reason: 'Found' });
  await printPending();
  const [sold, second] = [unitOf(medium, 0), unitOf(medium, 1)];
  aSale([rowOf([sold])]);
  const change = { productItemId: sold.id, reason: 'Test' };

  inventory().createBulkAdjustment({
    selectionMethod: 'PRINTED',
    targetStatus: 'LOST',
    productId: medium.productId,
    productItemIds: [sold.id, second.id],
    reason: 'Test',
  });
  inventory().createAdjustment({ ...change, targetStatus: 'DAMAGED' });
  inventory().correctItem({ ...change, targetProductSkuId: large.id });
  inventory().removeItem(change);

  const batch = inventory()
    .getStockBatches()
    .find(({ productItemIds }) => productItemIds.includes(sold.id));
  expect(batch).toMatchObject({ availableQuantity: 0, soldQuantity: 1, lostQuantity: 2, damagedQuantity: 1 });
  expect(available(large)).toHaveLength(1);
  expectRefusal(
    () => inventory().removeItem(change),
    'Sold items cannot be deleted. Use the return/exchange workflow.',
  );
});

it('still has a label for a unit that comes back after the rest of its receipt has left', () => {
  const { medium, large } = socks(2);
  const { invoiceId } = sellByScanning(medium, 1);
  move(available(medium), large);

  sales().cancelCompletedSale(invoiceId);

  expect(labelsWaiting(medium)).toEqual([1]);
});

it("bills the last unit of a size under its new size's barcode, and gives it one label however often it moves", async () => {
  const { medium, large } = socks(1);
  await printPending();
  const { id } = unitOf(medium, 0);

  [large, medium, large].forEach((sku) => move([id], sku));

  expect(pendingJobs().map((job) => labelData(job, ''))).toMatchObject([{ size: 'L', barcode: large.barcodeValue }]);
  expect(batchOf(large).unprintedBulkMoveProductItemIds).toEqual([id]);
  await printPending();
  expect(batchOf(large).printedBulkMoveProductItemIds).toEqual([id]);
  move([id], medium);
  await printPending();
  move([id], large);
  expect(batchOf(large).unprintedBulkMoveProductItemIds).toEqual([id]);
  expect(sales().getSale(sellByScanning(large).invoiceId).items).toMatchObject([{ barcode: large.barcodeValue }]);
});

it("keeps a moved unit's label waiting while the till sells pieces that have theirs", async () => {
  const { medium, large } = socks(1);
  inventory().createOpeningStock({ productSkuId: large.id, quantity: 2, unitCost: 50 });
  await printPending();
  move(available(medium), large);

  sellByScanning(large, 2);

  expect(pendingJobs().map((job) => labelData(job, ''))).toMatchObject([{ size: 'L', barcode: large.barcodeValue }]);
});

it('sells a labelled piece at the price on it, and keeps the label that older stock still waits for', async () => {
  const { medium, barcode } = socks(1);
  const [olderJob] = pendingJobs();
  inventory().addItems({ productSkuId: medium.id, quantity: 1, purchasePrice: 50, sellingPrice: 90, reason: 'Found' });
  await printLabels(pendingJobs().flatMap(({ id }) => (id === olderJob?.id ? [] : id)));

  expect(lookupBarcode(barcode, [])?.sellingPrice).toBe(90);
  sellByScanning(medium, 1);

  expect(pendingJobs().map(({ id }) => id)).toEqual([olderJob?.id]);
});

it.each([
  { printed: 0, repriced: 1, waiting: [60, 90, 90] },
  { printed: 1, repriced: 1, waiting: [60] },
  { printed: 1, repriced: 3, waiting: [60] },
  { printed: 2, repriced: 3, waiting: [60, 60] },
])(
  'waits to print labels of the right price for three units, $printed typed and then $repriced repriced',
  async ({ printed, repriced, waiting }) => {
    const { medium } = socks(0);
    inventory().addItems({
      productSkuId: medium.id,
      quantity: 3,
      purchasePrice: 50,
      sellingPrice: 90,
      reason: 'Found',
    });
    if (printed > 0) {
      aLabelPrinter();
      await endOf(labelService().printJobs(pendingJobIds(), undefined, undefined, printed));
    }

    const productItemIds = available(medium).slice(0, repriced);
    inventory().updateItems({ productItemIds, sellingPrice: 60, reason: 'Sale', reprint: true });

    const prices = pendingJobs().flatMap((job) => Array(job.remaining_copies).fill(labelData(job, '').sellingPrice));
    expect(prices.toSorted()).toEqual(waiting);
  },
);

it('waits to correct every label that hangs, also a duplicate, and that of a piece marked down later', async () => {
  const { medium } = socks(3);
  const [firstJobId = ''] = pendingJobIds();
  const [soiled = '', ...others] = available(medium);
  const reprice = (productItemIds: string[], sellingPrice: number) =>
    inventory().updateItems({ productItemIds, sellingPrice, reason: 'Sale', reprint: true });
  aLabelPrinter();
  await endOf(labelService().printJobs([firstJobId], undefined, undefined, 1));
  await printLabels([labelService().reprint(firstJobId, 'OTHER', null, 1, null, soiled).id]);

  reprice([soiled, ...others], 60);
  reprice([soiled], 50);

  expect(
    pendingJobs()
      .map((job) => labelData(job, '').sellingPrice)
      .toSorted(),
  ).toEqual([50, 60, 60]);
});

it('keeps the corrected label of a repriced unit that the till books for another piece', async () => {
  const { medium } = socks(2);
  await printPending();
  inventory().updateItems({ productItemIds: available(medium), sellingPrice: 90, reason: 'Sale', reprint: true });
  const next = lookupBarcode(medium.barcodeValue ?? '', [])?.availableItems[0]?.productItemId;
  await printLabels(pendingJobs().flatMap((job) => (job.product_item_id === next ? [] : job.id)));

  sellByScanning(medium, 1);
  expect(pendingJobs().map((job) => labelData(job, '').sellingPrice)).toEqual([90]);
  sellByScanning(medium);
  expect(pendingJobs()).toEqual([]);
});

it.each(['damaged', 'removed'])(
  'keeps the corrected label of a repriced unit that is %s for another piece',
  async (fate) => {
    const { medium } = socks(2);
    await printPending();
    inventory().updateItems({ productItemIds: available(medium), sellingPrice: 90, reason: 'Sale', reprint: true });
    const [relabelled, waiting] = pendingJobs();
    await printLabels([relabelled?.id ?? '']);

    const productItemId = waiting?.product_item_id ?? '';
    if (fate === 'damaged') {
      inventory().createAdjustment({ productItemId, targetStatus: 'DAMAGED' });
    } else {
      inventory().removeItem({ productItemId, reason: 'Miscount' });
    }

    expect(pendingJobs().map((job) => labelData(job, '').sellingPrice)).toEqual([90]);
  },
);

it('withdraws as many labels as unprinted units are written off together, and returns that of a restored one', () => {
  const { medium, barcode } = socks(12);
  const { sourceType, sourceId, productId } = batchOf(medium);
  inventory().createBulkAdjustment({
    selectionMethod: 'UNPRINTED',
    targetStatus: 'LOST',
    productId,
    reason: 'Flood',
    lines: [{ productSkuId: medium.id, sourceType, sourceId, quantity: 5 }],
  });
  expect(labelsWaiting(medium)).toEqual([7]);

  const { id } = inventory().startStocktake('ENTIRE_STORE');
  inventory().scanStocktake(id, barcode);
  const [lost] = inventory().scanStocktake(id, barcode).items;
  const productItemId = lost?.productItemId ?? '';
  inventory().completeStocktake({ id, resolutions: [{ productItemId, resolution: 'RESTORE_AVAILABLE' }] });
  expect(labelsWaiting(medium)).toEqual([1, 7]);
});

it('gives a label to each unsold unit that an earlier version moved without one', async () => {
  const { medium, large } = socks(5);
  await printPending();
  const [sold = '', removed = '', unlabelled = '', labelled = ''] = available(medium);
  const reprice = (sellingPrice: number) =>
    inventory().updateItems({ productItemIds: [unlabelled], sellingPrice, reason: 'Sale', reprint: true });
  reprice(90);
  move([sold, removed, unlabelled], large);
  aSale([rowOf([{ id: sold }])]);
  inventory().removeItem({ productItemId: removed, reason: 'Miscount' });
  execute(`DELETE FROM barcode_print_jobs WHERE source = 'MANUAL'`);
  execute(`UPDATE barcode_print_jobs SET status = 'PENDING', remaining_copies = 1 WHERE source = 'REPRINT'`);
  execute('DELETE FROM barcodes WHERE barcode = ?', [large.barcodeValue]);
  const upgrade = () => migration091LabelsOfMovedUnits.up(getDatabase());

  upgrade();
  move([labelled], large);
  upgrade();

  expect([labelsWaiting(medium), labelsWaiting(large)]).toEqual([[], [1, 1]]);
  await printPending();
  const movable = inventory()
    .getStockBatches()
    .flatMap((batch) => (batch.productSkuId === large.id ? batch.printedBulkMoveProductItemIds : []));
  expect(movable.toSorted()).toEqual([unlabelled, labelled].toSorted());
  reprice(80);
  expect(labelsWaiting(large)).toEqual([1]);
});

it('takes "printed" and the price of a label from the receipt, whoever holds the barcode', async () => {
  const { medium, large } = socks(2);
  const lines = [300, 400].map((sellingPrice) => ({ sku: medium, quantity: 3, sellingPrice }));
  const { id: sourceId } = aVerifiedPurchase({ lines });
  const batchAt = (price: number) =>
    inventory()
      .getStockBatches()
      .find((batch) => batch.productSkuId === medium.id && batch.sellingPrice === price);
  const printedJobId = pendingJobs().find((job) => job.selling_price === 300)?.id ?? '';
  await printLabels([printedJobId]);
  aSale([rowOf([unitOf(medium, 0), unitOf(medium, 1)])]);
  move([unitOf(medium, 2).id], large);
  sellByScanning(large);
  aSale([rowOf([unitOf(medium, 4)])]);

  expect(batchAt(300)?.printedBulkMoveProductItemIds).toHaveLength(2);
  expect(batchAt(400)?.printedBulkMoveProductItemIds).toEqual([]);
  const batch = { productId: medium.productId, productSkuId: medium.id, sourceType: 'PURCHASE', sourceId };
  const lost = inventory().replaceLostLabels({ ...batch, purchasePrice: 100, sellingPrice: 300, copies: 2 });
  const [repricedId, otherId] = batchAt(300)?.availableProductItemIds ?? [];
  const replacement = labelService()
    .getQueue()
    .filter(({ id }) => lost.jobIds.includes(id));
  expect(replacement.map((job) => labelData(job, ''))).toMatchObject([{ sellingPrice: 300, size: 'M' }]);

  const productItemIds = [repricedId ?? '', ...(batchAt(400)?.availableProductItemIds ?? [])];
  inventory().updateItems({ productItemIds, sellingPrice: 250, reason: 'Sale', reprint: true });
  expect(pendingJobs().map((job) => [job.source, labelData(job, '').sellingPrice])).toEqual([
    ['REPRINT', 250],
    ['PURCHASE', 250],
  ]);
  const duplicate = labelService().reprint(printedJobId, 'LOST_LABEL', null, 1, null, otherId);
  expect(labelData(duplicate, '').sellingPrice).toBe(300);
});

it('counts a shared barcode on one line, and restores a lost unit from a further scan', () => {
  const { medium, barcode } = socks(4);
  sellByScanning(medium, 1);
  const [lostId = ''] = available(medium);
  inventory().createAdjustment({ productItemId: lostId, targetStatus: 'LOST' });
  const { id, items } = inventory().getStocktake(inventory().startStocktake('ENTIRE_STORE').id);
  expect(items).toMatchObject([{ barcode, expected: true }]);
  aSale([rowOf(items.map((line) => ({ id: line.productItemId })))]);

  expect(inventory().scanStocktake(id, barcode)).toMatchObject({ matchedCount: 1, unexpectedCount: 0 });
  expect(inventory().scanStocktake(id, barcode)).toMatchObject({ matchedCount: 1, unexpectedCount: 1 });
  expectRefusal(() => inventory().scanStocktake(id, barcode), `Barcode ${barcode} has already been scanned.`);
  inventory().completeStocktake({ id, resolutions: [{ productItemId: lostId, resolution: 'RESTORE_AVAILABLE' }] });

  expect(available(medium)).toHaveLength(2);
});

it('never finds a removed unit in a count', () => {
  const { medium, barcode } = socks(1);
  inventory().removeItem({ productItemId: unitOf(medium, 0).id, reason: 'Miscount' });
  const { id } = inventory().startStocktake('ENTIRE_STORE');

  expectRefusal(() => inventory().scanStocktake(id, barcode), 'Barcode was not found.');
});

it.each([
  [1, 'before its scan', { matchedCount: 1, unexpectedCount: 0, missingCount: 0 }],
  [1, 'after its scan', { matchedCount: 1, unexpectedCount: 0, missingCount: 0 }],
  [2, 'before its scan', { matchedCount: 1, unexpectedCount: 1, missingCount: 0 }],
  [2, 'after its scan', { matchedCount: 1, unexpectedCount: 1, missingCount: 0 }],
])('counts one of %i units under the size that it was corrected to %s', (quantity, time, counts) => {
  const { medium, large, barcode } = socks(quantity);
  const { id } = inventory().startStocktake('ENTIRE_STORE');
  const scan = (code: string | null) => inventory().scanStocktake(id, code ?? '');
  const correct = () =>
    inventory().correctItem({ productItemId: unitOf(medium, 0).id, targetProductSkuId: large.id, reason: 'Size' });

  if (time === 'after its scan') {
    scan(barcode);
    correct();
  } else {
    correct();
    if (quantity === 2) {
      scan(barcode);
    }
  }
  expect(scan(large.barcodeValue).items).toMatchObject([{ barcode: large.barcodeValue, variant: large.skuLabel }]);

  expect(inventory().getStocktake(id)).toMatchObject(counts);
  expectRefusal(() => scan(large.barcodeValue), `Barcode ${large.barcodeValue} has already been scanned.`);
});
