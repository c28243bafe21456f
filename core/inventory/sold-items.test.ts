/*
 * Checks what inventory reports and permits once units have been put on a bill. Each test stocks a
 * fresh SKU, runs sales, exchanges, cancellations or adjustments through the shared helpers, and
 * then compares the batch counts with the ledger movements or the refusal messages. The steps
 * within a test build on each other, so changing one shifts the numbers expected after it.
 */
import { expect, it } from 'vitest';
import { sum } from '#common/plain-values';
import { readStockLevel, recordMovement } from '#core/stock/stock-ledger';
import { aStockedProduct } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import {
  anExchange,
  anUnpaidBill,
  aSale,
  damagedRowOf,
  freezeClock,
  moveClock,
  rowOf,
  sales,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, unitOf, unitsOf } from '#tests/support/stock';

useShop();

it('counts a unit as sold until an exchange takes it back or its bill is cancelled', () => {
  const { sku } = aStockedProduct({ quantity: 10 });
  const sold = unitsOf(sku).slice(0, 2);
  const saleId = aSale([rowOf(sold)]).invoiceId;
  expect(batchOf(sku)).toMatchObject({ availableQuantity: 8, soldQuantity: 2 });

  anExchange(saleId);
  expect(batchOf(sku)).toMatchObject({ availableQuantity: 9, soldQuantity: 1 });

  // The exchange put one of the two sold units back. Looking it up among the available ids finds
  // it without assuming which one was chosen.
  const returned = sold.filter((unit) => batchOf(sku).availableProductItemIds.includes(unit.id));
  const resale = aSale([rowOf(returned)]);
  expect(batchOf(sku)).toMatchObject({ availableQuantity: 8, soldQuantity: 2 });

  sales().cancelCompletedSale(resale.invoiceId);
  // Nine are expected because the cancelled resale freed its unit, which leaves one of the ten
  // sold.
  expect(inventory().startStocktake('ENTIRE_STORE').expectedCount).toBe(9);
  for (const unit of returned) {
    inventory().createAdjustment({ productItemId: unit.id, targetStatus: 'DAMAGED' });
  }
  const { sourceType, sourceId, ...batch } = batchOf(sku);
  expect(batch).toMatchObject({ availableQuantity: 8, soldQuantity: 1, damagedQuantity: 1 });
  const movements = inventory().getBatchMovements(sku.id, sourceType, sourceId);
  // The ledger must agree with the 8 available: 10 - 2 sold + 1 exchanged - 1 resold + 1 cancelled
  // - 1 damaged.
  expect(sum(movements, ({ quantityDelta }) => quantityDelta)).toBe(8);
});

it('keeps its hands off a unit whose bill awaits payment, though the ledger still holds it', () => {
  const { sku } = aStockedProduct({ quantity: 1 });
  const { id: productItemId, barcode } = unitOf(sku, 0);
  anUnpaidBill([rowOf(unitsOf(sku))]);
  const { id } = inventory().startStocktake('ENTIRE_STORE');
  // The unit is scanned into an open stocktake first, because the last case below tries to
  // complete that stocktake with a resolution for it.
  inventory().scanStocktake(id, barcode);
  // One object serves three operations, each of which names the unit or its target through
  // different fields.
  const change = { productItemId, productItemIds: [productItemId], targetProductSkuId: sku.id, reason: 'Tag' };

  expect(batchOf(sku)).toMatchObject({ productItemStatuses: ['SOLD'], unprintedBulkMoveProductItemIds: [] });
  // The unit's status is already SOLD while the ledger still counts it, so refusals that relied on
  // the quantity on hand would let this unit through.
  expect(readStockLevel(sku.id).quantityOnHand).toBe(1);
  const cases: [() => unknown, string][] = [
    [
      () => inventory().correctItem(change),
      'Sold items cannot be corrected from Inventory. Use the return/exchange workflow.',
    ],
    [() => inventory().updateItems(change), `Sold item ${barcode} cannot be changed.`],
    [() => inventory().removeItem(change), 'Sold items cannot be deleted. Use the return/exchange workflow.'],
    [
      () => inventory().createAdjustment({ productItemId, targetStatus: 'LOST' }),
      'The selected ProductItem is no longer available. Refresh Inventory and try again.',
    ],
    [
      () => inventory().completeStocktake({ id, resolutions: [{ productItemId, resolution: 'RESTORE_AVAILABLE' }] }),
      `${barcode} is SOLD and must use the Sales Return/Correction workflow.`,
    ],
  ];
  // The cases share one unit, so each relies on the refusals before it having left that unit as it
  // was.
  for (const [operation, message] of cases) {
    expectRefusal(operation, message);
  }
});

it("shows a batch's sales by bill line, counting only units that were available", () => {
  // The clock is moved between events so that their order in time is definite, as the list below
  // is expected newest first.
  freezeClock();
  const { sku } = aStockedProduct({ quantity: 4 });
  const damaged = unitOf(sku, 2);
  inventory().createAdjustment({ productItemId: damaged.id, targetStatus: 'DAMAGED' });
  moveClock();
  const saleId = aSale([rowOf(unitsOf(sku).slice(0, 2))]).invoiceId;
  moveClock();
  aSale([damagedRowOf([damaged])]);
  moveClock();
  // The same row is billed twice: first on a sale that is cancelled, then on the bill left unpaid.
  const backInStock = rowOf([unitOf(sku, 3)]);
  sales().cancelCompletedSale(aSale([backInStock]).invoiceId);
  moveClock();
  anUnpaidBill([backInStock]);
  const { sourceType, sourceId } = batchOf(sku);

  // The array must match in length too, so the cancelled bill, number 3 of the four, may not
  // appear. The unpaid bill and the damaged unit's sale each count 0, and the sale of two
  // available units counts -2.
  expect(inventory().getBatchMovements(sku.id, sourceType, sourceId)).toMatchObject([
    { movementType: 'SALE', quantityDelta: 0, notes: '260902000004 · SOLD' },
    { movementType: 'SALE', quantityDelta: 0, notes: expect.stringMatching(/^260902000002 · DAMAGED/) },
    { sourceId: saleId, quantityDelta: -2, notes: expect.stringMatching(/^260902000001 · AVAILABLE.*; AVAILABLE/) },
    { movementType: 'ADJUSTMENT' },
    { movementType: 'OPENING' },
  ]);
});

it('keeps the receipt of a batch in its history, however often its SKU has moved since', () => {
  const { sku } = aStockedProduct({ quantity: 1 });
  const { sourceType, sourceId } = batchOf(sku);
  // The deltas alternate between +1 and -1, so the level swings between 1 and 2 and ends where it
  // began. These movements carry another source, so a history that took the SKU's latest movements
  // before filtering by batch could lose the opening one.
  for (let sale = 0; sale < 500; sale += 1) {
    recordMovement({
      productId: sku.productId,
      productSkuId: sku.id,
      quantityDelta: sale % 2 === 0 ? 1 : -1,
      unitCost: 0,
      movementType: 'ADJUSTMENT',
      sourceType: 'INVENTORY_ADJUSTMENT',
      sourceId: String(sale),
      notes: '',
    });
  }
  expect(inventory().getBatchMovements(sku.id, sourceType, sourceId)).toMatchObject([{ movementType: 'OPENING' }]);
});
