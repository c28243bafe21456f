/*
 * Checks what receiving stock leaves behind: ledger totals, units, barcodes, label jobs and item
 * states. The fixtures make products and purchases, and the assertions read the results through
 * the services or straight from the tables. Barcode allocation is steered by setting its counter,
 * and the order of state changes by holding the clock.
 */
import { describe, expect, it, vi } from 'vitest';
import { barcodeLookupCandidates } from '#common/barcodes/barcode-normalizer';
import { execute, queryAll, transaction } from '#core/database/connection';
import { aProduct, aStockedProduct, aVerifiedPurchase } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { inventory, labelJobs, unitOf, unitsOf } from '#tests/support/stock';
import { allocateBarcode } from './barcode-allocator.ts';
import { readItemState, recordItemState } from './item-state.ts';
import { readStockLevel } from './stock-ledger.ts';
import { recordPurchaseReceipt } from './stock-receipt.ts';

useShop();

function setBarcodeCounter(value: number): void {
  execute(`UPDATE identity_counters SET current_number = ? WHERE entity_type = 'BARCODE'`, [value]);
}

describe('receiving a purchase', () => {
  it('gives every unit the prices of its receipt, a barcode that scans as itself and a pending label', () => {
    const { sku } = aProduct();
    aVerifiedPurchase({ lines: [{ sku, quantity: 5, purchasePrice: 90, sellingPrice: 129 }] });
    aVerifiedPurchase({ lines: [{ sku, quantity: 10, purchasePrice: 110, sellingPrice: 149 }] });
    aVerifiedPurchase({ lines: [{ sku, quantity: 8, purchasePrice: 110, sellingPrice: 149 }] });

    // Potential profit is the margin times the units received: 5 × (129 − 90) = 195 and 8 × (149 −
    // 110) = 312. Receipts at equal prices stay separate batches.
    expect(inventory().getStockBatches()).toMatchObject([
      { receivedQuantity: 5, purchaseCost: 90, sellingPrice: 129, potentialProfit: 195 },
      { receivedQuantity: 10, purchaseCost: 110, sellingPrice: 149 },
      { receivedQuantity: 8, purchaseCost: 110, sellingPrice: 149, potentialProfit: 312 },
    ]);
    // The value is 5 × 90 + 10 × 110 + 8 × 110 = 2430, at purchase and not selling prices.
    expect(readStockLevel(sku.id)).toEqual({ quantityOnHand: 23, inventoryValue: 2430, averageUnitCost: 2430 / 23 });
    expect(labelJobs()).toMatchObject(
      unitsOf(sku).map(({ id }) => ({ product_item_id: id, status: 'PENDING', template_id: 'UNRESOLVED' })),
    );
    expect(labelJobs()).toHaveLength(23);
    for (const { barcode } of unitsOf(sku)) {
      expect(barcode).toMatch(/^\d{12}$/);
      // findByScan tries the candidates in order, so the exact code must come first or a scan
      // could find another unit.
      expect(barcodeLookupCandidates(barcode)[0]).toBe(barcode);
    }
  });

  it('skips a line that the ledger already holds and receives the others', () => {
    const { sku } = aProduct();
    const purchase = aVerifiedPurchase({ lines: [{ sku, quantity: 2 }] });
    // Each line is kept and followed by a copy under a new id. Only the copy is new to the ledger,
    // so 2 + 3 = 5 units result; receiving the first line again would make 7.
    const items = purchase.items.flatMap((line) => [line, { ...line, id: 'later-line', quantity: 3 }]);

    // recordPurchaseReceipt opens no transaction of its own, so the test supplies one.
    transaction(() => recordPurchaseReceipt({ ...purchase, items }));

    expect(unitsOf(sku)).toHaveLength(5);
  });
});

describe('a shared SKU barcode', () => {
  it('has one row on the first unit, and one job for each receipt', () => {
    const { sku } = aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 10 });
    aVerifiedPurchase({ lines: [{ sku, quantity: 2 }] });

    // The second receipt adds two units but no second row for the code they share.
    expect(queryAll('SELECT barcode, product_item_id FROM barcodes')).toEqual([
      { barcode: sku.barcodeValue, product_item_id: unitOf(sku, 0).id },
    ]);
    // Each job hangs on the first unit of its receipt, which for the second is index 10, and asks
    // for as many copies as that receipt has units.
    expect(labelJobs()).toMatchObject([
      { product_item_id: unitOf(sku, 0).id, requested_copies: 10, remaining_copies: 10 },
      { product_item_id: unitOf(sku, 10).id, requested_copies: 2, remaining_copies: 2 },
    ]);
  });

  it('must exist and belong to no other SKU', () => {
    const taken = unitOf(aStockedProduct().sku, 0).barcode;
    const { sku } = aProduct({ barcodeMode: 'PER_SKU' });
    // A function, so that each expectation below receives anew, after the SKU's barcode was
    // changed.
    const receive = () => inventory().createOpeningStock({ productSkuId: sku.id, quantity: 1, unitCost: 5 });

    execute('UPDATE product_skus SET barcode_value = ? WHERE id = ?', [taken, sku.id]);
    expectRefusal(receive, 'This shared SKU barcode is already assigned to a different SKU.');
    execute(`UPDATE product_skus SET barcode_value = ' ' WHERE id = ?`, [sku.id]);
    expectRefusal(receive, 'A shared SKU barcode is required before stock can be received.');
  });
});

describe('allocateBarcode', () => {
  it('passes over values that are in use or would scan as UPC-A', () => {
    aStockedProduct({ quantity: 14 });
    aProduct({ barcodeMode: 'PER_SKU' });
    setBarcodeCounter(0);

    // The 14 units and the shared SKU code hold 1 to 15, so 16 is the first free value. 17 is
    // passed over: its digit 1 weighs three, and 7 brings that up to 10, which makes it a valid
    // UPC-A number.
    expect([allocateBarcode(), allocateBarcode()]).toEqual(['000000000016', '000000000018']);
  });

  it('gives up after 100 values in use, and at the end of the sequence', () => {
    aStockedProduct({ quantity: 100 });

    setBarcodeCounter(0);
    expect(allocateBarcode).toThrow('Unable to allocate a unique numeric ProductItem barcode.');
    // This is the largest number of 12 digits; the next would need a thirteenth.
    setBarcodeCounter(999_999_999_999);
    expect(allocateBarcode).toThrow('The 12-digit ProductItem barcode sequence is exhausted.');
  });
});

it('keeps the order of state changes within one millisecond and when the clock is set back', () => {
  const productItemId = unitOf(aStockedProduct().sku, 0).id;
  // Only Date is faked. It stands still until it is set, so both changes of a round fall within
  // one millisecond.
  vi.useFakeTimers({ toFake: ['Date'] });

  for (let round = 0; round < 10; round += 1) {
    for (const state of ['SOLD', 'AVAILABLE'] as const) {
      recordItemState({ productItemId, state, reason: 'Bill edited', movementId: null });
      expect(readItemState(productItemId)).toBe(state);
    }
    // From the second round on, the clock is behind the last event. Each new event must then take
    // the previous stamp plus one: after an event at 5000, a clock at 4000 still gives 5001.
    vi.setSystemTime(Date.now() - 1000);
  }
});
