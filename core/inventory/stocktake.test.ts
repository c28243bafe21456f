/*
 * Runs whole stocktakes through the inventory service: stock is created, a session is started,
 * barcodes are scanned, and the differences are resolved or the session is cancelled. The checks
 * compare the session's lines and counts, the stock movements and the final item statuses.
 * Together they hold the rule that counting leaves stock alone and only completion may change it.
 */
import { expect, it, vi } from 'vitest';
import { encodeEan13 } from '#common/barcodes/ean13-encoder';
import type { StocktakeResolution } from '#common/inventory/stocktake';
import { aStockedProduct } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, type StockedUnit, unitOf } from '#tests/support/stock';

useShop();

/**
 * Takes pairs of a unit and its resolution. With no pairs it sends an empty list, which is enough
 * where the session itself should be refused.
 */
function complete(id: string, ...choices: [StockedUnit, StocktakeResolution][]) {
  const resolutions = choices.map(([unit, resolution]) => ({ productItemId: unit.id, resolution }));
  return inventory().completeStocktake({ id, resolutions });
}

it('writes the resolved differences of a count, and nothing before', () => {
  // A second product in stock, which a count of scope PRODUCT has to leave out of its expected
  // items.
  aStockedProduct();
  const { id: productId, sku } = aStockedProduct({ quantity: 4, purchasePrice: 50 });
  const [first, second, missing, damaged] = [unitOf(sku, 0), unitOf(sku, 1), unitOf(sku, 2), unitOf(sku, 3)];
  // Only Date is faked, so the clock stands still until a test step moves it while real timers
  // keep running.
  vi.useFakeTimers({ toFake: ['Date'] });
  // Damaged before the count starts, so 3 of the 4 units are expected and this one is not.
  inventory().createAdjustment({ productItemId: damaged.id, targetStatus: 'DAMAGED' });

  const { id } = inventory().startStocktake('PRODUCT', productId);
  for (const unit of [first, damaged, second]) {
    // Lines are sorted by scan time. Without the extra second all three scans would tie and fall
    // back to barcode order.
    vi.setSystemTime(Date.now() + 1000);
    inventory().scanStocktake(id, ` ${unit.barcode} `);
  }

  // Two of the 3 expected units were scanned, which leaves 1 missing. The damaged unit counts as
  // unexpected and stays outside those 3. The last scan comes first, and the unit that was never
  // scanned comes last.
  expect(inventory().getStocktake(id)).toMatchObject({
    expectedCount: 3,
    matchedCount: 2,
    missingCount: 1,
    unexpectedCount: 1,
    items: [
      { barcode: second.barcode, scanResult: 'MATCHED', expected: true, sourceLabel: 'Opening Stock' },
      { barcode: damaged.barcode, scanResult: 'UNEXPECTED', expected: false, originalStatus: 'DAMAGED' },
      { barcode: first.barcode, scanResult: 'MATCHED' },
      { barcode: missing.barcode, scanResult: null, scanned: false },
    ],
  });
  // Both movements date from before the count, so starting and scanning have added none.
  expect(inventory().getMovements(sku.id)).toHaveLength(2);

  expect(complete(id, [missing, 'LOST'], [damaged, 'RESTORE_AVAILABLE']).status).toBe('COMPLETED');

  const reference = 'Reference: STK000001';
  // Newest movements come first, so the slice drops the two old ones. Each unit cost 50, hence
  // plus 50 for the restored unit and minus 50 for the lost one.
  expect(inventory().getMovements(sku.id).slice(0, -2)).toMatchObject([
    { valueDelta: 50, notes: `STOCKTAKE RESTORE · DAMAGED → AVAILABLE · Barcode: ${damaged.barcode} · ${reference}` },
    { valueDelta: -50, notes: `STOCKTAKE VARIANCE · AVAILABLE → LOST · Barcode: ${missing.barcode} · ${reference}` },
  ]);
  expect(batchOf(sku).productItemStatuses).toEqual(['AVAILABLE', 'AVAILABLE', 'LOST', 'AVAILABLE']);
});

it('accepts each barcode of the counted product once, in every form that the till knows', () => {
  const { id: productId, sku } = aStockedProduct();
  const { barcode } = unitOf(sku, 0);
  const foreign = unitOf(aStockedProduct().sku, 0);
  const { id } = inventory().startStocktake('PRODUCT', productId);
  const asEan13 = encodeEan13(barcode).encodedValue;
  // The first scan uses the EAN-13 form, so the repeats below, including the one stripped of
  // leading zeros, must all lead back to the same barcode.
  inventory().scanStocktake(id, asEan13);

  const cases: [string, string][] = [
    ['12-3', 'Scan a valid numeric ProductItem barcode.'],
    ['999999999999', 'Barcode was not found.'],
    [foreign.barcode, 'This barcode is outside the Stocktake product scope.'],
    ...[barcode, asEan13, String(Number(barcode))].map((form): [string, string] => [
      form,
      `Barcode ${barcode} has already been scanned.`,
    ]),
  ];
  for (const [scan, message] of cases) {
    expectRefusal(() => inventory().scanStocktake(id, scan), message);
  }
});

it('completes whole or not at all, and lets an item that changed meanwhile be kept', () => {
  const { sku } = aStockedProduct({ quantity: 2 });
  const [first, second] = [unitOf(sku, 0), unitOf(sku, 1)];
  const { id } = inventory().startStocktake('ENTIRE_STORE');

  // The second unit is missing too but has no resolution, so the valid choice for the first must
  // not be written either.
  expectRefusal(() => complete(id, [first, 'LOST']), 'Resolve every missing and unexpected item before confirmation.');
  expectRefusal(
    () => complete(id, [first, 'LOST'], [second, 'KEEP_STATUS']),
    `Invalid missing-item resolution for ${second.barcode}.`,
  );
  // The session recorded this unit as AVAILABLE. Its status now differs, so LOST no longer fits
  // and only keeping it is accepted.
  inventory().createAdjustment({ productItemId: second.id, targetStatus: 'THEFT' });
  expectRefusal(
    () => complete(id, [first, 'LOST'], [second, 'LOST']),
    `${second.barcode} changed status during Stocktake. Choose Keep for it and confirm again.`,
  );

  complete(id, [first, 'LOST'], [second, 'KEEP_AVAILABLE']);
  // Keeping leaves the unit at THEFT, the status it got during the count, and does not set it back
  // to AVAILABLE.
  expect(batchOf(sku).productItemStatuses).toEqual(['LOST', 'THEFT']);
});

it('writes nothing for differences that are kept, and ends a session once', () => {
  const { sku } = aStockedProduct({ quantity: 1 });
  // The cancelled session still uses up code 1, which is why the next one is STK000002.
  const cancelled = inventory().cancelStocktake(inventory().startStocktake('ENTIRE_STORE').id);
  const { id, stocktakeCode } = inventory().startStocktake('ENTIRE_STORE');
  // Stocked after the start, so it has no expected line and its scan is unexpected although it is
  // available.
  const lateArrival = unitOf(aStockedProduct({ quantity: 1 }).sku, 0);
  inventory().scanStocktake(id, lateArrival.barcode);

  complete(id, [unitOf(sku, 0), 'KEEP_AVAILABLE'], [lateArrival, 'RESTORE_AVAILABLE']);
  const { items } = inventory().getStocktake(id);

  expect(stocktakeCode).toBe('STK000002');
  expect(items.map((item) => item.resolution)).toEqual(['RESTORE_AVAILABLE', 'KEEP_AVAILABLE']);
  // Sending the same choices again is accepted and writes nothing, while different choices are
  // refused.
  complete(id, [unitOf(sku, 0), 'KEEP_AVAILABLE'], [lateArrival, 'RESTORE_AVAILABLE']);
  expectRefusal(
    () => complete(id, [unitOf(sku, 0), 'LOST']),
    'This Stocktake was completed already, with other choices. Correct those items in Inventory.',
  );
  expect(inventory().getMovements()).toHaveLength(2);
  expectRefusal(() => inventory().cancelStocktake(id), 'Active Stocktake session was not found.');
  expectRefusal(() => complete(cancelled.id), 'Active Stocktake session was not found.');
});
