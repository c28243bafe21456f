/*
 * Checks the batch list and the stock summary on a shop filled by the support helpers: order,
 * sources, fallback prices and ledger totals.
 */
import { expect, it, vi } from 'vitest';
import { execute } from '#core/database/connection';
import { aProduct, aStockedProduct, aSupplier, aVerifiedPurchase } from '#tests/support/catalogue';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, unitsOf } from '#tests/support/stock';

useShop();

it('lists batches by product, opening stock first and then by purchase date, each with its source', () => {
  // Only Date is faked. It stands still, so the times stamped below equal `now` exactly.
  vi.useFakeTimers({ toFake: ['Date'] });
  const now = Date.now();
  const { id, sku } = aStockedProduct({ productName: 'Belt', purchasePrice: 0, sellingPrice: 20, quantity: 3 });
  const supplier = aSupplier({ supplierName: 'Kumar Textiles' });
  const line = { sku, quantity: 1, purchasePrice: 80, sellingPrice: 100 };
  // Booked before the purchase of the day before, so the order of entry cannot pass for the order
  // by date.
  const later = aVerifiedPurchase({ supplier, purchaseDate: '2026-03-02', lines: [line] });
  aVerifiedPurchase({ supplier, purchaseDate: '2026-03-01', lines: [line] });
  // Without NOCASE the capital B of "Belt" would sort before the small a.
  aStockedProduct({ productName: 'apron' });

  const [apron, ...belts] = inventory().getStockBatches();

  expect(apron?.productName).toBe('apron');
  // A cost of 0 leaves no margin to reckon, hence null. For the purchases, (100 - 80) / 80 gives
  // 25.
  expect(belts).toMatchObject([
    { sourceLabel: 'Opening Stock', sourceDate: now, supplierName: null, marginPercent: null, potentialProfit: 60 },
    { sourceDate: '2026-03-01', sourceTimestamp: now, marginPercent: 25 },
    { sourceDate: '2026-03-02', sourceLabel: later.purchaseNumber, supplierName: 'Kumar Textiles' },
  ]);
  // The query for one product is built differently, yet must find the same batches.
  expect(inventory().getStockBatches(id)).toEqual(belts);
});

it("prices units without recorded prices at their SKU's current ones", () => {
  const { sku } = aStockedProduct();
  execute('UPDATE product_items SET purchase_price_snapshot = NULL, selling_price_snapshot = NULL');
  execute('UPDATE product_skus SET purchase_price = 11, selling_price = 22');

  // All five units fall back to the same prices, so they stay one batch.
  expect(batchOf(sku)).toMatchObject({ purchaseCost: 11, sellingPrice: 22, receivedQuantity: 5 });
});

it('sums the ledger for every SKU, with or without stock', () => {
  const { sku } = aStockedProduct({ productName: 'Belt', purchasePrice: 50, quantity: 4 });
  const shared = aProduct({ productName: 'Socks', barcodeMode: 'PER_SKU' }).sku;
  // The summary picks by creation time and then by id. The smallest id stands for that here.
  const [oldest] = unitsOf(sku).toSorted((first, second) => (first.id < second.id ? -1 : 1));

  expect(inventory().getStockSummary()).toMatchObject([
    { quantityOnHand: 4, averageUnitCost: 50, productItemId: oldest?.id, primaryBarcode: oldest?.barcode },
    {
      quantityOnHand: 0,
      averageUnitCost: 0,
      lastMovementAt: null,
      primaryBarcode: shared.barcodeValue,
      primaryBarcodeId: null,
    },
  ]);
});
