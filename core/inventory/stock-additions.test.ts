/*
 * Tests the two manual ways of bringing in stock, opening stock and later additions, along with
 * the prices that units and SKUs end up with. Several tests send a request again under the same
 * source id, which must top up or reprice the earlier receipt instead of booking it twice. Results
 * are read back through batches, units, movements and the audit log, and the refusal tests vary
 * one field of a valid input at a time.
 */
import { expect, it } from 'vitest';
import { AuditLogService } from '#core/audit/audit-service';
import { execute, queryAll } from '#core/database/connection';
import { recordPurchaseReceipt } from '#core/stock/stock-receipt';
import { aProduct, aStockedProduct } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, unitsOf } from '#tests/support/stock';

useShop();

it("takes opening stock once, as its own source and at the SKU's selling price", () => {
  const { sku } = aProduct({ sellingPrice: 80 });
  // No selling price is given, so the batch takes the SKU's 80. Four units at a cost of 50 give
  // the value of 200.
  const input = { productSkuId: sku.id, quantity: 4, unitCost: 50 };

  const movement = inventory().createOpeningStock(input);

  expect(movement).toMatchObject({ movementType: 'OPENING', valueDelta: 200, notes: 'Opening stock' });
  expect(batchOf(sku)).toMatchObject({ sourceId: movement.id, purchaseCost: 50, sellingPrice: 80 });
  // Without a source id the second call counts as a new source, not as a repeat, and the SKU
  // already has a movement.
  expectRefusal(
    () => inventory().createOpeningStock(input),
    'Opening stock can only be set before the first stock movement. Use an adjustment instead.',
  );
});

it('adds once what is asked for again under the same source, and then only what is more', () => {
  // The SKU for opening stock must have no movements yet, while the one for the addition may
  // already hold a unit.
  const [opened, added] = [aProduct().sku, aStockedProduct({ quantity: 1 }).sku];
  const opening = { productSkuId: opened.id, quantity: 4, unitCost: 50, sourceId: 'form 1' };
  const addition = { productSkuId: added.id, quantity: 3, purchasePrice: 40, sellingPrice: 70, reason: 'Found' };

  const movement = inventory().createOpeningStock(opening);
  expect(inventory().createOpeningStock(opening)).toEqual(movement);
  // Four of the six were received before, so this call books two more.
  inventory().createOpeningStock({ ...opening, quantity: 6 });
  const answer = inventory().addItems({ ...addition, sourceId: 'form 1' });
  expect(inventory().addItems({ ...addition, sourceId: 'form 1' })).toEqual(answer);

  // The first SKU ends at 6, the second at 1 + 3 = 4. Both requests use the id 'form 1' without
  // mixing, because earlier receipts are looked up by SKU as well as by source.
  expect([opened, added].map((sku) => unitsOf(sku).length)).toEqual([6, 4]);
  expectRefusal(
    () => inventory().createOpeningStock({ ...opening, quantity: 5 }),
    '6 of these are in stock already. Enter 6, then remove those that are too many.',
  );
});

it('gives the units of a repeated addition the prices that were corrected meanwhile', () => {
  const [opened, added] = [aProduct().sku, aProduct().sku];
  const opening = { productSkuId: opened.id, quantity: 2, unitCost: 1000, sellingPrice: 1409, sourceId: 'form 1' };
  const addition = { productSkuId: added.id, quantity: 2, reason: 'Found', sourceId: 'form 1' };
  inventory().createOpeningStock(opening);
  inventory().addItems({ ...addition, purchasePrice: 1000, sellingPrice: 1409 });

  // The quantity is unchanged, so nothing is received and just the prices of the two units change.
  inventory().createOpeningStock({ ...opening, unitCost: 100, sellingPrice: 149 });
  // Two units are repriced and a third is received at the new prices, all under one source, which
  // is why there are still two batches in total.
  inventory().addItems({ ...addition, quantity: 3, purchasePrice: 100, sellingPrice: 149 });

  expect(inventory().getStockBatches()).toHaveLength(2);
  expect(batchOf(opened)).toMatchObject({ purchaseCost: 100, sellingPrice: 149, availableQuantity: 2 });
  expect(batchOf(added)).toMatchObject({ purchaseCost: 100, sellingPrice: 149, availableQuantity: 3 });
});

it('lets a SKU bear the prices at which it was last received, and leaves those of the older units', () => {
  const { sku } = aStockedProduct({ quantity: 1, sellingPrice: 200 });
  // This leaves the existing unit without a selling price of its own. The receipt below must give
  // it the SKU's old 200 before the SKU moves to 249, or the older unit would follow the new
  // price.
  execute('UPDATE product_items SET selling_price_snapshot = NULL');
  recordPurchaseReceipt({
    id: 'purchase',
    purchaseNumber: 'PUR000001',
    items: [
      {
        id: 'line',
        productId: sku.productId,
        productSkuId: sku.id,
        quantity: 1,
        purchasePrice: 150,
        sellingPrice: 249,
      },
    ],
  });
  // A manual addition at 99 prices its own unit but leaves the SKU at the 249 of the purchase.
  inventory().addItems({ productSkuId: sku.id, quantity: 1, purchasePrice: 150, sellingPrice: 99, reason: 'Faded' });

  const column = (query: string) => queryAll<{ price: number }>(query).map(({ price }) => price);
  expect(column('SELECT selling_price AS price FROM product_skus')).toEqual([249]);
  expect(column('SELECT selling_price_snapshot AS price FROM product_items ORDER BY 1')).toEqual([99, 200, 249]);
});

it('refuses unusable opening stock', () => {
  const valid = { productSkuId: aProduct().sku.id, quantity: 4, unitCost: 50 };
  // Each entry overrides one field of the valid input. The quantity 2.5 is finite and above zero,
  // so it passes the opening check and is refused further in. A null selling price is refused too,
  // since the SKU's price stands in just for an omitted one.
  const cases: [object, string][] = [
    [{ productSkuId: ' ' }, 'Select an SKU to set opening stock.'],
    [{ quantity: 0 }, 'Opening quantity must be greater than zero.'],
    [{ quantity: 2.5 }, 'Physical item quantity must be a positive whole number.'],
    [{ unitCost: -1 }, 'Opening unit cost must be zero or greater.'],
    [{ sellingPrice: null }, 'Opening selling price must be zero or greater.'],
    [{ productSkuId: 'unknown' }, 'Selected SKU was not found.'],
  ];
  for (const [fault, message] of cases) {
    expectRefusal(() => inventory().createOpeningStock({ ...valid, ...fault }), message);
  }
});

it('books each manual addition as a batch of its own and audits it on the SKU', () => {
  const { sku } = aProduct();
  const input = { productSkuId: sku.id, quantity: 3, purchasePrice: 40, sellingPrice: 70, reason: ' Found ' };
  // Neither call names a source, so the same input sent twice makes two batches and six units,
  // unlike a repeat under one source id.
  inventory().addItems(input);

  const { createdCount, barcodes } = inventory().addItems(input);

  // The first three units belong to the earlier addition. The comparison also needs the remaining
  // units to come in barcode order, since the other side is sorted.
  const addedUnits = unitsOf(sku).slice(3);
  expect(createdCount).toBe(3);
  expect(barcodes.toSorted()).toEqual(addedUnits.map((unit) => unit.barcode));
  expect(inventory().getStockBatches()).toHaveLength(2);
  // The newest movement is expected first. Its value is 3 × 40 = 120, and the reason has lost its
  // surrounding spaces.
  expect(inventory().getMovements(sku.id)[0]).toMatchObject({
    movementType: 'ADJUSTMENT',
    sourceType: 'OPENING_STOCK',
    valueDelta: 120,
    notes: 'MANUAL STOCK ADD · 3 item(s) · Found',
  });
  expect(AuditLogService.getInstance().getByEntity('PRODUCT_SKU', sku.id)[0]).toMatchObject({
    action: 'UPDATE',
    newValue: { action: 'MANUAL_STOCK_ADD', quantity: 3, purchasePrice: 40, sellingPrice: 70, reason: 'Found' },
  });
});

it('refuses an unusable manual addition', () => {
  const valid = { productSkuId: aProduct().sku.id, quantity: 3, purchasePrice: 40, sellingPrice: 70, reason: 'Found' };
  // Number.MAX_VALUE is finite and positive, so its refusal shows that prices have an upper limit
  // as well as a lower one.
  const cases: [object, string][] = [
    [{ productSkuId: '' }, 'Select a variant.'],
    [{ quantity: 1.5 }, 'Quantity must be a positive whole number.'],
    [{ purchasePrice: Number.NaN }, 'Purchase price must be zero or greater.'],
    [{ purchasePrice: Number.MAX_VALUE }, 'Purchase price must be zero or greater.'],
    [{ sellingPrice: -1 }, 'Selling price must be zero or greater.'],
    [{ reason: ' ' }, 'Reason is required.'],
    [{ productSkuId: 'unknown' }, 'Selected variant was not found.'],
  ];
  for (const [fault, message] of cases) {
    expectRefusal(() => inventory().addItems({ ...valid, ...fault }), message);
  }
});
