import { openWindow } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import { gs1CheckDigit } from '#common/barcodes/check-digit';
import { encodeEan13 } from '#common/barcodes/ean13-encoder';
import type { StockMovement } from '#common/inventory/stock-records';
import { VIRTUAL_LABEL_PRINTER } from '#core/spooler/virtual-printers';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { aProduct, aStockedProduct, aSupplier, aVerifiedPurchase } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { barcodesIn, printLabels, useVirtualPrinters } from '#tests/support/printers';
import { aSale, rowOf } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, unitOf } from '#tests/support/stock';
import { BulkMoveStore } from './bulk-move/bulk-move-store';
import { InventoryStore } from './inventory-store';
import { DeleteItemStore } from './item-changes/delete-item-store';
import { ReprintStore } from './relabelling/reprint-store';
import { StocktakeStore } from './stocktake/stocktake-store';

const shop = useShop();
const printers = useVirtualPrinters();
beforeEach(() => chooseMode(shop, 'SINGLE'));

async function openScreen(sku?: { id: string }, query = '') {
  const window = openWindow(shop.bridge, [
    InventoryStore,
    BulkMoveStore,
    DeleteItemStore,
    ReprintStore,
    StocktakeStore,
  ]);
  const store = window.get(InventoryStore);
  await store.refresh();
  store.query.set(query);
  if (sku) {
    await store.openRow(batchOf(sku));
  }
  return { window, store };
}

test('the search needs every word, follows a scanner value and narrows the totals', async () => {
  const kurta = aStockedProduct({ productName: 'Kurta', quantity: 2 });
  const saree = aProduct({ productName: 'Silk Saree', purchasePrice: 900, sellingPrice: 1500 });
  aVerifiedPurchase({
    supplier: aSupplier({ supplierName: 'Jaipur Prints' }),
    lines: [{ sku: saree.sku, quantity: 3 }],
  });
  const { barcode } = unitOf(kurta.sku, 0);
  const { store } = await openScreen();
  const found = (query: string) => {
    store.query.set(query);
    return store.visibleRows().map(({ productName }) => productName);
  };

  expect(found('jaipur kurta')).toEqual([]);
  expect(found(`${barcode}${gs1CheckDigit(barcode)}`)).toEqual(['Kurta']);
  await store.openRow(batchOf(kurta.sku));
  expect(store.availableItem()?.barcode).toBe(barcode);

  expect(found(' JAIPUR  31 mar 1500 ')).toEqual(['Silk Saree']);
  expect(store.totals()).toEqual({ stock: 3, retailValue: 4500, costValue: 2700, potentialProfit: 1800 });
  store.sourceFilter.set('OPENING_STOCK');
  expect(found('jaipur')).toEqual([]);
});

test('equal batches keep their order in both directions, and a missing margin is the lowest', async () => {
  aStockedProduct({ productName: 'Shirt 10' });
  aStockedProduct({ productName: 'shirt 9' });
  aStockedProduct({ productName: 'Sample', purchasePrice: 0 });
  const { store } = await openScreen();
  const names = () => store.visibleRows().map(({ productName }) => productName);
  const shirts = store.rows().flatMap(({ productName }) => (productName === 'Sample' ? [] : [productName]));

  store.sorting.toggle('product');
  expect(names()).toEqual(['Sample', 'shirt 9', 'Shirt 10']);
  store.sorting.toggle('margin');
  expect(names()).toEqual(['Sample', ...shirts]);
  store.sorting.toggle('margin');
  expect(names()).toEqual([...shirts, 'Sample']);
});

test('a shared barcode stands for the available units of the open batch, one after another', async () => {
  const { sku } = aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 2 });
  aVerifiedPurchase({ lines: [{ sku, quantity: 4, sellingPrice: 350 }] });
  await printLabels();
  aSale([rowOf([unitOf(sku, 0), unitOf(sku, 2)])]);
  const barcode = sku.barcodeValue ?? '';
  const { window, store } = await openScreen(sku);
  const [reprint, deletion, bulk] = [window.get(ReprintStore), window.get(DeleteItemStore), window.get(BulkMoveStore)];
  const openPurchase = () => store.openRow(store.rows()[1] ?? expect.unreachable());
  expect(store.availableItem()).toBeUndefined();
  store.query.set(barcode);

  await openPurchase();
  reprint.openReprint();
  reprint.reason.set('LOST_LABEL');
  await reprint.submitReprint();
  expect(printers.labelJobs().at(-1)).toContain('350');
  deletion.openDelete();
  deletion.reason.set('Entered twice');
  await deletion.deleteItem();
  expect(store.feedback.success()).toContain('stays in use');

  await openPurchase();
  bulk.openBulk();
  expect([1, 2, 3, 4].map(() => bulk.addBulkScan(barcode))).toEqual([true, true, true, false]);
  bulk.removeScanned(unitOf(sku, 1).id);
  await bulk.saveBulk();
  expect(store.rows().map((batch) => [batch.availableQuantity, batch.damagedQuantity])).toEqual([
    [1, 0],
    [0, 2],
  ]);
});

test('a changed item is read again with its product alone, and every other row stays', async () => {
  aStockedProduct({ productName: 'Apron' });
  const { id, sku } = aStockedProduct({ productName: 'Kurta', quantity: 2 });
  aStockedProduct({ productName: 'Shirt' });
  const { window, store } = await openScreen(sku, unitOf(sku, 0).barcode);
  const reads = vi.spyOn(shop.bridge.inventory, 'getStockBatches');
  const deletion = window.get(DeleteItemStore);
  deletion.openDelete();
  deletion.reason.set('Entered twice');
  await deletion.deleteItem();

  expect(reads.mock.calls).toEqual([[id]]);
  expect(store.rows()).toEqual(await shop.bridge.inventory.getStockBatches());
});

test('a late or failed load never leaves the movements of another variant', async () => {
  const { sku, skus } = aStockedProduct({ variants: [{ size: 'M' }, { size: 'L' }] });
  const { window, store } = await openScreen(sku);
  const late = Promise.withResolvers<StockMovement[]>();
  const earlier = [...store.movements()];
  vi.spyOn(window.get(InventoryClient), 'getBatchMovements')
    .mockReturnValueOnce(late.promise)
    .mockRejectedValueOnce(new Error(''));

  const overtaken = store.selectRelated(sku.id);
  await store.selectRelated(skus[1]?.id ?? '');
  late.resolve(earlier);
  await overtaken;

  expect(store.movements()).toEqual([]);
  expect(store.feedback.error()).toBe('Unable to load stock movements.');
});

test('unprinted batches that differ only in price each give their own quantity', async () => {
  const { sku } = aStockedProduct({ quantity: 5 });
  inventory().updateItems({ productItemIds: [unitOf(sku, 0).id], sellingPrice: 250, reason: 'Repriced' });
  const { window, store } = await openScreen(sku);
  const bulk = window.get(BulkMoveStore);

  bulk.openBulk();
  bulk.chooseMethod('UNPRINTED');
  bulk.unprintedRows().forEach((batch) => bulk.setBulkValue(batch, '2.7'));
  bulk.status.set('OTHER');
  expect(bulk.canReview()).toBe(false);
  bulk.status.set('LOST');
  await bulk.saveBulk();

  expect(store.feedback.success()).toBe('3 physical items moved to LOST.');
  expect(store.totals().stock).toBe(2);
});

test('a bulk move says why it refuses a scan, and keeps its items when the core refuses it', async () => {
  const { sku } = aStockedProduct({ quantity: 2 });
  const other = aStockedProduct();
  await printLabels();
  inventory().createAdjustment({ productItemId: unitOf(sku, 1).id, targetStatus: 'LOST' });
  aVerifiedPurchase({ lines: [{ sku }] });
  const { window, store } = await openScreen(sku);
  const bulk = window.get(BulkMoveStore);
  bulk.openBulk();
  bulk.chooseMethod('PRINTED');

  for (const [barcode, refusal] of [
    [encodeEan13(unitOf(sku, 0).barcode).encodedValue, ''],
    [unitOf(sku, 0).barcode, 'This barcode is already included in this Bulk Move.'],
    [unitOf(sku, 1).barcode, 'This item is already Sold, Lost, Damaged or otherwise unavailable.'],
    [unitOf(sku, 2).barcode, "This item's initial label has not been printed. Use Move Unprinted Stock instead."],
    [unitOf(other.sku, 0).barcode, 'This barcode belongs to another product.'],
    ['999', 'Barcode was not found.'],
  ] as const) {
    expect([bulk.addBulkScan(barcode), bulk.scanError()]).toEqual([refusal === '', refusal]);
  }

  inventory().createAdjustment({ productItemId: unitOf(sku, 0).id, targetStatus: 'LOST' });
  bulk.review();
  await bulk.saveBulk();
  expect(store.feedback.error()).not.toBe('');
  expect([bulk.open(), bulk.step(), bulk.bulkTotal()]).toEqual([true, 'PRINTED', 1]);
});

test('a duplicate that the printer refuses keeps its dialog, and the item can then be deleted', async () => {
  const { sku } = aStockedProduct({ quantity: 2 });
  const { barcode } = unitOf(sku, 1);
  await printLabels();
  const { window, store } = await openScreen(sku, barcode);
  const reprint = window.get(ReprintStore);
  reprint.openReprint();
  reprint.reason.set('LOST_LABEL');
  reprint.copies.set(2);

  printers.setFault(VIRTUAL_LABEL_PRINTER, 'OFFLINE');
  await reprint.submitReprint();
  expect([reprint.open(), store.feedback.error() !== '']).toEqual([true, true]);
  printers.clearFaults();
  await reprint.submitReprint();
  expect(store.feedback.success()).toBe('2 duplicate labels printed successfully.');
  expect(barcodesIn(printers.labelJobs().at(-1))).toEqual([barcode, barcode]);

  const deletion = window.get(DeleteItemStore);
  deletion.openDelete();
  deletion.reason.set('Entered twice');
  await deletion.deleteItem();
  expect(store.feedback.success()).toBe(`Item ${barcode} removed. Printed barcode history was retained as VOID.`);
  expect([store.selected(), deletion.open()]).toEqual([undefined, false]);
});

test('a stocktake keeps its choices, asks before dropping scans, and can be left once it ended elsewhere', async () => {
  const { items } = aStockedProduct({ quantity: 3 });
  const { window } = await openScreen();
  const count = window.get(StocktakeStore);
  const answerCancelling = async (answer: string | null) => {
    const cancelling = count.cancelStocktake();
    await expect.poll(window.get(MessageBoxes).current).toBeDefined();
    window.get(MessageBoxes).current()?.answer(answer);
    await cancelling;
  };
  count.openStocktake();
  await count.startStocktake();

  count.resolve(count.differences()[0] ?? expect.unreachable(), 'THEFT');
  await count.scanStocktake(items[2]?.barcode ?? '');
  await answerCancelling(null);
  await count.reviewStocktake();
  expect(count.differences().map((item) => count.resolutionOf(item))).toEqual(['THEFT', 'KEEP_AVAILABLE']);
  expect(count.statusChanges()).toBe(1);

  inventory().cancelStocktake(count.stocktake()?.id ?? '');
  await answerCancelling('');
  expect(count.open()).toBe(false);
  count.openStocktake();
  await count.startStocktake();
  expect(count.statusChanges()).toBe(0);
});

test('a stocktake can be left although the Main / Host does not answer', async () => {
  aStockedProduct();
  const { window } = await openScreen();
  const count = window.get(StocktakeStore);
  count.openStocktake();
  await count.startStocktake();
  vi.spyOn(shop.bridge.inventory, 'cancelStocktake').mockRejectedValue(new Error('Cannot reach Main / Host.'));
  const ask = vi.spyOn(window.get(MessageBoxes), 'confirm').mockResolvedValue(true);
  await count.cancelStocktake();
  expect([count.open(), ask.mock.lastCall?.[0]]).toEqual([false, expect.stringContaining('Cannot reach Main / Host.')]);
});

test('a stocktake scan is answered with its own line, or with all when an earlier answer was lost', async () => {
  const { sku } = aStockedProduct({ quantity: 4 });
  const [first, unheard, third] = [unitOf(sku, 0), unitOf(sku, 1), unitOf(sku, 2)];
  const scans = vi.spyOn(shop.bridge.inventory, 'scanStocktake');
  const count = (await openScreen()).window.get(StocktakeStore);
  count.openStocktake();
  await count.startStocktake();

  await count.scanStocktake(first.barcode);
  inventory().scanStocktake(count.stocktake()?.id ?? '', unheard.barcode);
  await count.scanStocktake(third.barcode);

  expect(scans.mock.settledResults.map(({ value }) => value.items.length)).toEqual([1, 4]);
  expect(count.tally().variants()).toMatchObject([{ expected: 4, scanned: 3 }]);
  expect(count.differences()).toMatchObject([{ barcode: unitOf(sku, 3).barcode }]);
});

test('a stocktake names the sold garment that hangs in the place of a missing one', async () => {
  const { sku } = aStockedProduct({ quantity: 3 });
  const sold = unitOf(sku, 1);
  aSale([rowOf([sold])]);
  const count = (await openScreen()).window.get(StocktakeStore);
  count.openStocktake();
  await count.startStocktake();
  expect(count.tally().standIns().size).toBe(0);

  await count.scanStocktake(sold.barcode);
  const [missing] = count.tally().missing();
  expect([...count.tally().standIns()]).toEqual([[missing?.id, sold.barcode]]);
});

test('a stocktake names the replacement labels that hang in the place of missing garments', async () => {
  const { sku } = aStockedProduct({ quantity: 3 });
  await printLabels();
  const { scanCode } = inventory().replaceLostLabels({ ...batchOf(sku), purchasePrice: 100, copies: 1 });
  const count = (await openScreen()).window.get(StocktakeStore);
  count.openStocktake();
  await count.startStocktake();
  await count.scanStocktake(scanCode);
  expect([...count.tally().standIns().values()]).toEqual([scanCode]);
});

test('a refused stocktake scan stays listed when the next one is counted', async () => {
  const { barcode } = unitOf(aStockedProduct().sku, 0);
  const count = (await openScreen()).window.get(StocktakeStore);
  count.openStocktake();
  await count.startStocktake();

  await Promise.all(['999', barcode].map(count.scanStocktake));

  expect(count.tally().recent()).toMatchObject([{ barcode }, { barcode: '999', refusal: 'Barcode was not found.' }]);
});

test('a stocktake marks the missing item whose scan did not get through', async () => {
  const { sku } = aStockedProduct({ quantity: 2 });
  const { barcode } = unitOf(sku, 0);
  const count = (await openScreen()).window.get(StocktakeStore);
  count.openStocktake();
  await count.startStocktake();
  vi.spyOn(shop.bridge.inventory, 'scanStocktake').mockRejectedValueOnce(new Error('Cannot reach Main / Host.'));

  await count.scanStocktake(`${barcode}${gs1CheckDigit(barcode)}`);
  await count.reviewStocktake();
  expect(count.tally().missing()).toHaveLength(2);
  expect([...count.tally().refusedBarcodes()]).toEqual([barcode]);
});

test('a stocktake is completed after a size was corrected during the count', async () => {
  const [medium = expect.unreachable(), large = expect.unreachable()] = aProduct({
    barcodeMode: 'PER_SKU',
    variants: [{ size: 'M' }, { size: 'L' }],
  }).skus;
  inventory().createOpeningStock({ productSkuId: medium.id, quantity: 3, unitCost: 50 });
  const count = (await openScreen()).window.get(StocktakeStore);
  count.openStocktake();
  await count.startStocktake();

  inventory().correctItem({ productItemId: unitOf(medium, 0).id, targetProductSkuId: large.id, reason: 'Size' });
  await count.scanStocktake(large.barcodeValue ?? '');
  await count.reviewStocktake();
  await count.completeStocktake();

  expect([count.feedback.error(), count.open()]).toEqual(['', false]);
});

test('a stocktake is reviewed with its last scan, also when the answer to that was lost', async () => {
  const { sku } = aStockedProduct({ quantity: 1 });
  const { id: productItemId, barcode } = unitOf(sku, 0);
  inventory().createAdjustment({ productItemId, targetStatus: 'LOST' });
  const count = (await openScreen()).window.get(StocktakeStore);
  count.openStocktake();
  await count.startStocktake();

  inventory().scanStocktake(count.stocktake()?.id ?? '', barcode);
  await count.reviewStocktake();
  expect(count.differences()).toMatchObject([{ barcode, expected: false }]);
  await count.completeStocktake();

  expect(count.open()).toBe(false);
});
