/*
 * Checks how bulk moves choose units and what they write. Each test starts from six units, three
 * with printed labels and three whose labels still wait, and moves some of them by scanned ids or
 * by quantities. The results are read from the movements returned and from the lists and counts of
 * the batch. Refusals must leave the stock as it was.
 */
import { expect, it } from 'vitest';
import type { BulkAdjustmentInput } from '#common/inventory/stock-changes';
import { aStockedProduct } from '#tests/support/catalogue';
import { printLabels, useVirtualPrinters } from '#tests/support/printers';
import { expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, labelJobs, unitOf, unitsOf } from '#tests/support/stock';

useShop();
useVirtualPrinters();

/** Six units at cost 90, of which the first three have a printed label. */
async function halfPrintedStock() {
  const { id: productId, sku } = aStockedProduct({ quantity: 6, purchasePrice: 90 });
  const jobIds = labelJobs().map((job) => String(job['id']));
  await printLabels(jobIds.slice(0, 3));
  const ids = unitsOf(sku).map((unit) => unit.id);
  const { sourceType, sourceId } = batchOf(sku);
  // The defaults describe an unprinted move to DAMAGED, so each test names only what differs. They
  // hold neither lines nor scanned ids.
  const move = (input: Partial<BulkAdjustmentInput>) =>
    inventory().createBulkAdjustment({
      selectionMethod: 'UNPRINTED',
      targetStatus: 'DAMAGED',
      productId,
      reason: 'Flood',
      ...input,
    });
  // A line names its batch by variant and source. Prices or exact units are added by the tests
  // that need them.
  const line = (quantity: number) => ({ productSkuId: sku.id, sourceType, sourceId, quantity });
  return { sku, printed: ids.slice(0, 3), unprinted: ids.slice(3), move, line };
}

it('writes one movement for each cost among the scanned units', async () => {
  const { sku, printed, move } = await halfPrintedStock();
  // Raises the cost of the third printed unit to 95, so the scanned units no longer share one
  // cost.
  inventory().updateItems({ productItemIds: printed.slice(2), purchasePrice: 95, reason: 'Invoice' });

  // Every id is sent twice but counts once: two units at 90 give -180 and one at 95 gives -95.
  const movements = move({ selectionMethod: 'PRINTED', productItemIds: [...printed, ...printed], notes: 'Shelf 2' });

  // Sorted by cost, so that the test does not depend on the order of the movements.
  expect(movements.toSorted((first, second) => first.unitCost - second.unitCost)).toMatchObject([
    { valueDelta: -180, notes: 'BULK MOVE · 2 items → DAMAGED · Selection: PRINTED · Reason: Flood · Shelf 2' },
    { valueDelta: -95, notes: 'BULK MOVE · 1 item → DAMAGED · Selection: PRINTED · Reason: Flood · Shelf 2' },
  ]);
  // Damaged units with a printed label can still be reprinted, but they can no longer be bulk
  // moved.
  expect(batchOf(sku)).toMatchObject({
    reprintEligibleProductItemIds: printed.slice(0, 2),
    printedBulkMoveProductItemIds: [],
  });
});

it('takes quantities from the oldest units whose labels still wait', async () => {
  const { sku, printed, unprinted, move, line } = await halfPrintedStock();

  // The line of zero is passed over and does not spoil the move.
  move({ targetStatus: 'LOST', lines: [line(0), line(2)] });

  // The waiting units go in the order of their ids: the first two are lost and the third remains.
  expect(batchOf(sku)).toMatchObject({
    lostQuantity: 2,
    printedBulkMoveProductItemIds: printed,
    unprintedBulkMoveProductItemIds: unprinted.toSorted().slice(2),
  });
});

it('takes no other units when a move is repeated after a lost answer', async () => {
  const { sku, unprinted, move, line } = await halfPrintedStock();
  // The line names its units as well as their number. On the repeat those two are gone, and the
  // one that still waits must not be taken in their place.
  const lines = [{ ...line(2), productItemIds: unprinted.slice(0, 2) }];
  move({ lines });
  expectRefusal(() => move({ lines }), 'The selected items are no longer available. Refresh Inventory and try again.');
  expect(batchOf(sku).damagedQuantity).toBe(2);
});

it('takes a line from the batch whose prices it names', async () => {
  const { unprinted, move, line } = await halfPrintedStock();
  // This unit has the highest id and would be taken last by order alone, so a unit cost of 900
  // shows that the prices chose it.
  const dear = unprinted.toSorted().slice(2);
  inventory().updateItems({ productItemIds: dear, purchasePrice: 900, sellingPrice: 5000, reason: 'Invoice' });

  expect(move({ lines: [{ ...line(1), purchasePrice: 900, sellingPrice: 5000 }] })).toMatchObject([{ unitCost: 900 }]);
});

it('moves nothing when any part of the selection is refused', async () => {
  const { sku, printed, move, line } = await halfPrintedStock();
  // The sixth unit is one of the three whose label still waits, so a printed move must refuse it.
  const unprinted = unitOf(sku, 5);
  const scanned = (...ids: string[]) => ({ selectionMethod: 'PRINTED' as const, productItemIds: [...printed, ...ids] });

  // The cases share one stock, so each relies on the earlier ones having moved nothing: the third
  // still finds 3 unprinted units. Where several scanned ids are unfit, the first decides the
  // message; a known unit is named by its barcode, an unknown one cannot be.
  const cases: [Partial<BulkAdjustmentInput>, string][] = [
    [{ targetStatus: 'OTHER', lines: [line(1)] }, 'Explain why these items are being moved to Other.'],
    [{ lines: [line(1.5)] }, 'Enter at least one unprinted quantity.'],
    [{ lines: [line(1), line(5)] }, 'Only 3 unprinted available items are remain for a selected variant.'],
    [{ lines: [line(1), line(1)] }, 'The same ProductItem was selected more than once.'],
    [{ selectionMethod: 'PRINTED' }, 'Scan at least one printed item.'],
    [scanned(unprinted.id, 'unknown'), `${unprinted.barcode} is no longer eligible for Bulk Move.`],
    [scanned('unknown', unprinted.id), 'A selected item is no longer eligible for Bulk Move.'],
    [{ ...scanned(), productId: 'another' }, `${unitOf(sku, 0).barcode} is no longer eligible for Bulk Move.`],
  ];
  for (const [input, message] of cases) {
    expectRefusal(() => move(input), message);
  }
});
