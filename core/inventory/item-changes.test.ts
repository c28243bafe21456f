/*
 * Runs changes to single items through the inventory and checks what they leave behind: movements,
 * stock levels, barcodes, label jobs, SKU prices and audit entries. Most tests start from
 * `aShirt`, whose units differ only in position until a change moves, reprices or removes one.
 * Units are looked up by position at the moment of the call, so a test that needs a unit's earlier
 * values reads them before changing it. The label tests print some labels first, because a printed
 * label and a waiting one are treated differently.
 */
import { describe, expect, it } from 'vitest';
import { CORRECTION_REASON } from '#common/labels/job-records';
import { AuditLogService } from '#core/audit/audit-service';
import { labelData } from '#core/barcode-center/jobs/label-data';
import { execute, queryAll } from '#core/database/connection';
import { readStockLevel } from '#core/stock/stock-ledger';
import { aProduct, aStockedProduct } from '#tests/support/catalogue';
import { labelService, printLabels, useVirtualPrinters } from '#tests/support/printers';
import { expectRefusal } from '#tests/support/refusals';
import { aSale, rowOf } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, labelJobs, unitOf, unitsOf } from '#tests/support/stock';

useShop();
useVirtualPrinters();

/** A product in two sizes, with opening stock of the first at cost 50. */
function aShirt(quantity: number, barcodeMode: 'PER_ITEM' | 'PER_SKU' = 'PER_ITEM') {
  const [medium, large] = aProduct({ barcodeMode, variants: [{ size: 'M' }, { size: 'L' }] }).skus;
  if (!medium || !large) {
    throw new Error('The shirt lacks a size.');
  }
  // Only the medium size gets stock, so whatever a test finds in the large one came there through
  // a change.
  inventory().createOpeningStock({ productSkuId: medium.id, quantity, unitCost: 50 });
  return { medium, large };
}

/**
 * In order of insertion, so that the positions match those of the units received.
 */
const barcodeRows = () => queryAll('SELECT barcode, status, product_item_id FROM barcodes ORDER BY rowid');

it('books a damaged, a corrected and a removed unit against their receipt', () => {
  const { medium, large } = aShirt(4);
  // Read before the first change, because a correction shifts the positions of the units behind
  // it.
  const [damaged, corrected, removed] = [unitOf(medium, 0), unitOf(medium, 1), unitOf(medium, 2)];

  inventory().createAdjustment({ productItemId: damaged.id, targetStatus: 'DAMAGED', notes: ' Torn ' });
  const correction = inventory().correctItem({
    productItemId: corrected.id,
    targetProductSkuId: large.id,
    reason: 'Tag',
  });
  const removal = inventory().removeItem({ productItemId: removed.id, reason: 'Miscount' });

  expect(correction.barcode).toBe(corrected.barcode);
  expect(removal).toEqual({ productItemId: removed.id, barcode: removed.barcode, labelWasPrinted: false });
  // Of four units one is damaged, one corrected and one removed, which leaves 1 × 50. The
  // corrected unit takes its cost of 50 along to the large size.
  expect(readStockLevel(medium.id)).toMatchObject({ quantityOnHand: 1, inventoryValue: 50 });
  expect(readStockLevel(large.id)).toMatchObject({ quantityOnHand: 1, inventoryValue: 50 });
  // Only the removed unit, the third, loses its barcode and its waiting label. The damaged one
  // keeps both.
  expect(barcodeRows()).toMatchObject(['ACTIVE', 'ACTIVE', 'VOID', 'ACTIVE'].map((status) => ({ status })));
  expect(labelJobs().map((job) => job['status'])).toEqual(['PENDING', 'PENDING', 'CANCELLED', 'PENDING']);

  const batch = batchOf(medium);
  // The corrected unit no longer counts as received here, but the removed one does: 4 - 1 = 3.
  // Index 2 now finds what was the fourth unit.
  expect(batch).toMatchObject({
    productItemBarcodes: [damaged.barcode, '', unitOf(medium, 2).barcode],
    productItemStatuses: ['DAMAGED', 'OTHER', 'AVAILABLE'],
    receivedQuantity: 3,
    availableQuantity: 1,
    damagedQuantity: 1,
  });
  // Newest first. The correction appears as the movement that left this batch, and the note " Torn
  // " has lost its spaces.
  expect(inventory().getBatchMovements(medium.id, batch.sourceType, batch.sourceId)).toMatchObject([
    { notes: `ITEM REMOVED · Barcode: ${removed.barcode} · Miscount` },
    { notes: `ITEM CORRECTION · ${medium.skuLabel} → ${large.skuLabel} · Tag` },
    { notes: `ITEM ADJUSTMENT · Barcode: ${damaged.barcode} · AVAILABLE → DAMAGED · Reason: DAMAGED · Note: Torn` },
    { notes: 'Opening stock' },
  ]);
});

it('changes only available units, and only within their product', () => {
  const { medium, large } = aShirt(2);
  const [damaged, sound] = [unitOf(medium, 0), unitOf(medium, 1)];
  const other = aStockedProduct().sku;
  inventory().createAdjustment({ productItemId: damaged.id, targetStatus: 'DAMAGED' });
  const correct = (productItemId: string, targetProductSkuId: string, reason = 'Tag') =>
    inventory().correctItem({ productItemId, targetProductSkuId, reason });
  const reprice = (productItemIds: string[], sellingPrice: number | null = 10) =>
    inventory().updateItems({ productItemIds, sellingPrice, reason: 'Sale' });
  // One more than the limit of 200.
  const manyIds = Array.from({ length: 201 }, (_, index) => `item-${index}`);

  // Each entry is a function, so nothing runs before the loop below. The reasons of 501 and 500
  // characters test both sides of the limit: the second passes and fails only on the unknown item.
  // Likewise `slice(1)` leaves 200 ids, and " item-1 " repeats one of them once trimmed, so that
  // list passes the limit and is refused because the items do not exist.
  const cases: [() => unknown, string][] = [
    [() => correct(damaged.id, large.id), 'Only AVAILABLE items can be corrected. Current status: DAMAGED.'],
    [() => correct(sound.id, medium.id), 'Select a different variant.'],
    [() => correct(sound.id, other.id), 'The selected target variant is not available for this product.'],
    [() => correct(sound.id, large.id, 'x'.repeat(501)), 'Correction reason cannot exceed 500 characters.'],
    [() => correct('unknown', large.id, 'x'.repeat(500)), 'Physical item was not found.'],
    [() => reprice([sound.id, damaged.id]), `Only AVAILABLE items can be changed. ${damaged.barcode} is DAMAGED.`],
    [() => reprice([sound.id, unitOf(other, 0).id]), 'Selected items must belong to the same product.'],
    [() => reprice([sound.id], -1), 'Selling price must be zero or greater.'],
    [() => reprice([sound.id], null), 'Enter a purchase price, selling price or select a target variant.'],
    [() => reprice(manyIds), 'Update a maximum of 200 physical items at a time.'],
    [() => reprice([...manyIds.slice(1), ' item-1 ']), 'One or more selected physical items were not found.'],
    [
      () => inventory().removeItem({ productItemId: damaged.id, reason: 'Gone' }),
      'Only AVAILABLE items can be deleted. Current status: DAMAGED.',
    ],
    [
      () => inventory().createAdjustment({ productItemId: damaged.id, targetStatus: 'LOST' }),
      'The selected ProductItem is no longer available. Refresh Inventory and try again.',
    ],
  ];
  for (const [change, message] of cases) {
    expectRefusal(change, message);
  }
});

// The margin is reckoned on cost. A price of 200 covers the corrected 130 and stays: 70 / 130 =
// 53.85 %. A price of 19 does not, so the 250 given with the correction replaces it: 120 / 130 =
// 92.31 %.
it.each([
  { sellingPrice: 200, proposed: { purchase_price: 130, selling_price: 200, margin_percent: 53.85 } },
  { sellingPrice: 19, proposed: { purchase_price: 130, selling_price: 250, margin_percent: 92.31 } },
])('proposes a corrected cost once no unsold piece has the wrong one, and $sellingPrice if it covers that', (fault) => {
  const { sku } = aStockedProduct({ quantity: 3, purchasePrice: 13, sellingPrice: fault.sellingPrice });
  // This unit keeps the wrong cost of 13 to the end; being sold, it must not hold the proposal
  // back.
  aSale([rowOf([unitOf(sku, 0)])]);
  const prices = () => queryAll('SELECT purchase_price, selling_price, margin_percent FROM product_skus');
  const correct = (unit: number, purchasePrice: number) =>
    inventory().updateItems({
      productItemIds: [unitOf(sku, unit).id],
      purchasePrice,
      sellingPrice: 250,
      reason: 'Typo',
    });

  correct(1, 130);
  // Unit 2 is still unsold at 13, so the SKU keeps its old cost.
  expect(prices()).toMatchObject([{ purchase_price: 13 }]);
  correct(2, 130);
  expect(prices()).toEqual([fault.proposed]);
  // Only one of the two unsold pieces now costs 125, so the SKU stays at 130.
  correct(1, 125);
  expect(prices()).toMatchObject([{ purchase_price: 130 }]);
});

it('queues one label with the new size for a corrected unit whose label was printed', async () => {
  const { medium, large } = aShirt(2);
  // Prints the first of the two labels, which leaves one unit of each kind for the corrections.
  await printLabels([labelService().getPendingLabels()[0]?.id ?? '']);
  for (const { id: productItemId } of unitsOf(medium)) {
    inventory().correctItem({ productItemId, targetProductSkuId: large.id, reason: 'Tag' });
  }
  const waiting = labelService().getPendingLabels();
  // The printed unit gets a new job with the correction reason. The other still waits for its
  // first label, which has no reprint reason. Sorting keeps the order of the queue out of the
  // test.
  expect(waiting.map(({ reprint_reason }) => reprint_reason).toSorted()).toEqual([CORRECTION_REASON, null]);
  // The first label was queued while its unit was still medium, yet it must show the new size too.
  expect(waiting.map((job) => labelData(job, '').size)).toEqual(['L', 'L']);
});

describe('updateItems', () => {
  it('writes no ledger row for prices alone, and books a change of SKU out at the old cost and in at the new', () => {
    const { medium, large } = aShirt(1);
    const { id, barcode } = unitOf(medium, 0);

    inventory().updateItems({ productItemIds: [id], purchasePrice: 55, sellingPrice: 99, reason: 'Invoice' });
    // The one row is the opening stock.
    expect(inventory().getMovements()).toHaveLength(1);
    inventory().updateItems({ productItemIds: [id], purchasePrice: 60, targetProductSkuId: large.id, reason: 'Size' });

    // Newest first, so the incoming half precedes the outgoing one. The unit leaves at 55, the
    // cost set by the first update, not at the 50 it was received for.
    expect(inventory().getMovements().slice(0, 2)).toMatchObject([
      { productSkuId: large.id, quantityDelta: 1, valueDelta: 60 },
      { productSkuId: medium.id, quantityDelta: -1, valueDelta: -55 },
    ]);
    // The second update names no selling price, so the 99 of the first moves along to the new SKU.
    expect(batchOf(large)).toMatchObject({ purchaseCost: 60, sellingPrice: 99 });
    expect(AuditLogService.getInstance().getByEntity('PRODUCT_ITEM', id)[0]).toMatchObject({
      oldValue: { productSkuId: medium.id, purchasePrice: 55, sellingPrice: 99, barcode },
      newValue: { productSkuId: large.id, purchasePrice: 60, sellingPrice: 99, barcode, reason: 'Size' },
    });
  });

  it('keeps one corrected label waiting for each printed one, and saves the update even when it cannot', async () => {
    const { medium } = aShirt(2);
    await printLabels([String(labelJobs()[0]?.['id'])]);
    // Names both units, though only the first has a printed label to replace.
    const update = { productItemIds: unitsOf(medium).map((unit) => unit.id), reason: 'Sale', reprint: true };

    const queued = inventory().updateItems({ ...update, sellingPrice: 150 });
    expect(queued.printError).toBeNull();
    // Skips the two jobs of the opening stock; a single reprint follows, for the printed unit.
    expect(labelJobs().slice(2)).toMatchObject([
      { id: queued.reprintJobIds[0], product_item_id: unitOf(medium, 0).id, source: 'REPRINT', reprint_notes: 'Sale' },
    ]);

    // The reprint has not been printed yet, so a further change of price must reuse its job and
    // bring it to 145 rather than queue a second one.
    expect(inventory().updateItems({ ...update, sellingPrice: 145 }).reprintJobIds).toEqual(queued.reprintJobIds);
    expect(labelService().getPendingLabels()).toMatchObject([
      { id: queued.reprintJobIds[0], selling_price: 145 },
      { source: 'OPENING_STOCK' },
    ]);

    // With the corrected label printed, the next change has to queue a new one.
    await printLabels(queued.reprintJobIds);
    // Leaves no default and no active printer. Queueing must work all the same, as the job can
    // wait.
    execute('DELETE FROM printer_profile_defaults');
    execute('UPDATE printer_profiles SET is_active = 0');
    const withoutPrinter = inventory().updateItems({ ...update, sellingPrice: 142 });
    expect(withoutPrinter).toMatchObject({ reprintJobIds: [expect.any(String)], printError: null });

    // A waiting job would be reused without an insert, and the trigger below would never fire.
    labelService().cancelJob(withoutPrinter.reprintJobIds[0] ?? '');
    // Makes every insert of a print job fail, so that the queueing breaks while the update itself
    // can succeed.
    execute(
      `CREATE TEMP TRIGGER no_room BEFORE INSERT ON barcode_print_jobs BEGIN SELECT RAISE(ABORT, 'Disk full'); END`,
    );
    const unqueued = inventory().updateItems({ ...update, sellingPrice: 140 });
    expect(unqueued).toMatchObject({ updatedCount: 2, reprintJobIds: [] });
    // The failure is reported in the result instead of being thrown, and the price of 140 is saved
    // regardless.
    expect(unqueued.printError).toBe('Disk full');
    expect(batchOf(medium).sellingPrice).toBe(140);
  });
});
