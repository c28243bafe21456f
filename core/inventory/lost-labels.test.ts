import { expect, it } from 'vitest';
import { execute, queryAll } from '#core/database/connection';
import { aProduct, aStockedProduct } from '#tests/support/catalogue';
import { labelService, printLabels, useVirtualPrinters } from '#tests/support/printers';
import { expectRefusal } from '#tests/support/refusals';
import { till } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, labelJobs, unitOf } from '#tests/support/stock';

useShop();
useVirtualPrinters();

function replace(sku: { id: string }, copies: number, purchasePrice = batchOf(sku).purchaseCost) {
  return inventory().replaceLostLabels({ ...batchOf(sku), purchasePrice, copies, requestedBy: 'asha' });
}

it('gives a batch one scan code for all its replacement labels, and changes no stock', async () => {
  const { sku } = aStockedProduct({ quantity: 12 });
  await printLabels();
  execute(`UPDATE identity_counters SET current_number = 124 WHERE entity_type = 'BARCODE'`);
  const scanCode = '000000000125';

  const first = replace(sku, 10);
  const second = replace(sku, 1);

  expect(first).toMatchObject({ scanCode, reused: false, availableCount: 12 });
  expect(second).toMatchObject({ scanCode, reused: true, poolId: first.poolId });
  expect(labelJobs().slice(12)).toMatchObject([
    ...[4, 4, 2].map((copies, index) => ({
      id: first.jobIds[index],
      requested_copies: copies,
      barcode_override: scanCode,
    })),
    { requested_copies: 1, barcode_override: scanCode, reprint_reason: 'SHARED_LABEL_REPRINT' },
  ]);
  expect(queryAll('SELECT event_type, copies, requested_by FROM shared_barcode_audit ORDER BY rowid')).toEqual([
    { event_type: 'SHARED_LABEL_CREATED', copies: 10, requested_by: 'asha' },
    { event_type: 'SHARED_LABEL_REPRINT', copies: 1, requested_by: 'asha' },
  ]);
  expect(batchOf(sku)).toMatchObject({ sharedBarcodes: [scanCode], availableQuantity: 12 });
  expect(inventory().getMovements()).toHaveLength(1);
  expect(aProduct({ barcodeMode: 'PER_SKU' }).sku.barcodeValue).toBe('000000000126');
});

it('replaces only labels that were printed for available units of the exact batch', async () => {
  const { sku } = aStockedProduct({ quantity: 4 });
  const notPrinted = 'Initial labels have not been printed yet. Use Barcode Center Initial Print.';
  expectRefusal(() => replace(sku, 1), notPrinted);

  await printLabels();
  inventory().createAdjustment({ productItemId: unitOf(sku, 0).id, targetStatus: 'DAMAGED' });

  expectRefusal(() => replace(sku, 0), 'Number of lost labels must be at least 1.');
  expectRefusal(() => replace(sku, 1, 12.5), notPrinted);
  expectRefusal(() => replace(sku, 4), 'Only 3 eligible printed ProductItems are available in this stock scope.');

  // The template of the first print has no say in the next.
  execute('UPDATE barcode_templates SET is_active = 0');
  expect(replace(sku, 3).jobIds).toHaveLength(1);
});

it('sells a unit that lost its label before one that still waits for its first', async () => {
  const { sku } = aStockedProduct({ quantity: 3 });
  const [oldest, ...printed] = till().getAvailableProductItems(sku.id);
  const jobs = labelService().getPendingLabels();
  await printLabels(jobs.flatMap((job) => (job.product_item_id === oldest?.productItemId ? [] : job.id)));

  const { scanCode } = replace(sku, 2);

  expect(till().lookupBarcode(scanCode)?.availableItems).toEqual([...printed, oldest]);
});

it('tells who scans a replacement label in a stocktake not to write its item off', async () => {
  const { sku } = aStockedProduct({ quantity: 2 });
  await printLabels();
  const { scanCode } = replace(sku, 2);
  const { id } = inventory().startStocktake('ENTIRE_STORE');
  expectRefusal(
    () => inventory().scanStocktake(id, scanCode),
    'A replacement label stands for several items and cannot be counted. Leave the missing ones at "Keep Available".',
  );
});
