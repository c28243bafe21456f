import { beforeEach, describe, expect, it } from 'vitest';
import { execute } from '#core/database/connection';
import { aMaster, aProduct, aStockedProduct, aVerifiedPurchase } from '#tests/support/catalogue';
import { printLabels, useVirtualPrinters } from '#tests/support/printers';
import {
  anUnpaidBill,
  aSale,
  eligibilityOf,
  exchanges,
  freezeClock,
  moveClock,
  rowOf,
  sales,
  till,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, unitOf } from '#tests/support/stock';

useShop();
useVirtualPrinters();
beforeEach(() => freezeClock());

const scan = (value: string, excluded?: string[]) => till().lookupBarcode(value, excluded);
const relabel = (unit: { id: string }, barcode: string) =>
  execute('UPDATE barcodes SET barcode = ? WHERE product_item_id = ?', [barcode, unit.id]);

describe('scanning', () => {
  it('answers a unit at the price of its own batch, with the units still on sale', () => {
    const variants = [{ modelName: 'Slim', color: 'Red', size: 'M' }];
    const { sku } = aStockedProduct({ productName: 'Shirt', variants, quantity: 1 });
    moveClock();
    aVerifiedPurchase({ lines: [{ sku, sellingPrice: 260, mrp: 260 }] });
    const [older, newer] = [unitOf(sku, 0), unitOf(sku, 1)];

    expect(scan(older.barcode)?.sellingPrice).toBe(200);
    expect(scan(`${newer.barcode}\r`, [newer.id])).toMatchObject({
      productName: 'Shirt',
      variantLabel: 'Slim / Red / M',
      categoryName: 'Apparel',
      sellingPrice: 260,
      isSellable: true,
      barcodeType: 'CANONICAL',
      canonicalBarcode: newer.barcode,
      matchedProductItemId: newer.id,
      availableItems: [{ productItemId: older.id }, { productItemId: newer.id, barcode: newer.barcode }],
    });
  });

  it('reports the status of a unit, and keeps in a cart only what can still be sold', () => {
    const { sku, items } = aStockedProduct({ quantity: 6 });
    aSale([rowOf([unitOf(sku, 0)])]);
    anUnpaidBill([rowOf([unitOf(sku, 1)])]);
    inventory().createAdjustment({ productItemId: unitOf(sku, 2).id, targetStatus: 'LOST' });
    const [damaged, free] = [unitOf(sku, 3), unitOf(sku, 4)];
    inventory().createAdjustment({ productItemId: damaged.id, targetStatus: 'DAMAGED' });
    execute(`UPDATE barcodes SET status = 'VOID' WHERE product_item_id = ?`, [unitOf(sku, 5).id]);

    const statuses = items.map((item) => scan(item.barcode)?.itemStatus);
    expect(statuses).toEqual(['SOLD', 'AVAILABLE', 'LOST', 'DAMAGED', 'AVAILABLE', undefined]);
    expect(till().getAvailableProductItems(sku.id)).toMatchObject([{ productItemId: free.id }]);
    const cart = [free.id, '', 'unknown', ...items.map((item) => item.id)];
    expect(till().validateCartAllocations(cart)).toEqual([free.id, damaged.id]);
    // The books balance again once the unit that cannot be scanned is deleted.
    inventory().removeItem({ productItemId: unitOf(sku, 5).id, reason: 'No barcode' });
  });

  it('tries the forms that a scanner sends in order, then a unique one with other leading zeros', () => {
    const { sku } = aStockedProduct({ quantity: 17 });
    const unitFound = (value: string) => scan(value)?.matchedProductItemId;
    expect(unitFound('0000000000161')).toBe(unitOf(sku, 15).id);
    // Older stock may carry these digits. They are also the UPC-A reading of the first label, which is tried first.
    relabel(unitOf(sku, 16), '000000000017');
    expect(unitFound('000000000017')).toBe(unitOf(sku, 0).id);
    expect(unitFound('0000000000178')).toBe(unitOf(sku, 16).id);

    expect(unitFound('012')).toBe(unitOf(sku, 11).id);
    relabel(unitOf(sku, 1), '0012');
    expect(scan('012')).toBeNull();
    relabel(unitOf(sku, 2), 'OLD-77');
    expect(scan('old-77')?.barcode).toBe('OLD-77');
  });

  it('sells every unit of a SKU under the barcode that they share', () => {
    const { sku } = aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 1 });
    moveClock();
    aVerifiedPurchase({ lines: [{ sku, quantity: 2, sellingPrice: 260, mrp: 260 }] });
    const barcode = sku.barcodeValue ?? '';
    expect(scan(barcode, [unitOf(sku, 0).id])?.sellingPrice).toBe(260);
    expect(scan(barcode.replace(/^0+/, ''))?.skuId).toBe(sku.id);

    for (const [sold, sellingPrice] of [200, 260, 260].entries()) {
      const match = scan(barcode);
      expect(match).toMatchObject({
        sellingPrice,
        availableQuantity: 3 - sold,
        matchedProductItemId: null,
        itemStatus: null,
      });
      const { invoiceId } = aSale([rowOf([{ id: match?.availableItems[0]?.productItemId ?? '' }])]);
      expect(sales().getSale(invoiceId).items).toMatchObject([{ barcode }]);
    }
    expect(scan(barcode)).toMatchObject({ availableQuantity: 0, barcodeOwnership: 'PER_SKU' });
  });

  it('sells and takes back under a replacement label only units of its own batch', async () => {
    const { sku } = aStockedProduct({ quantity: 1 });
    moveClock();
    const { id: sourceId } = aVerifiedPurchase({ lines: [{ sku, quantity: 2 }] });
    await printLabels();
    const batch = { ...batchOf(sku), purchasePrice: 100, sourceType: 'PURCHASE', sourceId };
    const { scanCode } = inventory().replaceLostLabels({ ...batch, copies: 1 });

    const { availableItems = [], batchItemIds = [] } = scan(scanCode) ?? {};
    const [first = '', second = '', other] = availableItems.map((unit) => unit.productItemId);
    expect([new Set(batchItemIds), other]).toEqual([new Set([first, second]), unitOf(sku, 0).id]);
    expect(scan(scanCode, [first])).toMatchObject({
      barcode: scanCode,
      barcodeType: 'SHARED',
      matchedProductItemId: second,
      itemStatus: 'AVAILABLE',
    });
    expect(scan(scanCode, batchItemIds)).toMatchObject({ matchedProductItemId: null, batchItemIds });

    aSale([rowOf([unitOf(sku, 0)])]);
    expect(() => exchanges().lookupSale(scanCode)).toThrow('No completed sale was found for this barcode.');
    const { invoiceId } = aSale([rowOf([{ id: first }])]);
    expect(eligibilityOf(scanCode)).toMatchObject({ sale: { id: invoiceId }, scanned: { productItemId: first } });
  });
});

describe('searching', () => {
  const found = (text: string, limit?: number) =>
    till()
      .searchProducts(text, limit)
      .map((candidate) => `${candidate.productName} ${candidate.sizeName}`);

  it('finds active SKUs by any of their names and codes, in the order of the catalogue', () => {
    const brandId = aMaster('BRAND', 'Loomcraft').id;
    aProduct({
      productName: 'Shirt',
      brandId,
      variants: [
        { size: 'S', color: 'Red' },
        { size: 'M', color: 'Blue' },
      ],
    });
    const kurta = aStockedProduct({ productName: 'kurta', variants: [{ size: 'L', color: 'Red' }] });
    const retired = aStockedProduct({ productName: 'Red cap' });
    execute('UPDATE products SET is_active = 0 WHERE id = ?', [retired.id]);

    expect(found(' red ')).toEqual(['kurta L', 'Shirt S']);
    const old = aStockedProduct({ productName: 'A red scarf' });
    execute('UPDATE products SET is_active = 0 WHERE id = ?', [old.id]);
    expect(found(' red ', 1)).toEqual(['kurta L']);
    expect(found('LOOM')).toEqual(['Shirt S', 'Shirt M']);
    expect(found('apparel', 1)).toEqual(['kurta L']);
    expect(found(kurta.sku.skuCode)).toEqual(['kurta L']);
    expect(found(unitOf(kurta.sku, 3).barcode.slice(5))).toEqual(['kurta L']);
    expect(found(unitOf(kurta.sku, 3).barcode.slice(5), 1)).toEqual(['kurta L']);
    expect(found('r')).toEqual([]);
    expect(scan(unitOf(retired.sku, 0).barcode)).toMatchObject({ isSellable: false, isProductActive: false });
  });

  it('finds the variant that has every word in some name when none has the whole text', () => {
    const variants = [
      { size: '38', color: 'Red' },
      { size: '40', color: 'Red' },
    ];
    aProduct({ productName: 'Polo Classic', brandId: aMaster('BRAND', 'Loomcraft').id, variants });
    aProduct({ productName: 'Polo', variants: [{ size: '38', color: 'Blue' }] });
    expect(found('polo red 38')).toEqual(['Polo Classic 38']);
    expect(found(' classic  loom ')).toEqual(['Polo Classic 38', 'Polo Classic 40']);
    expect(found('polo green')).toEqual([]);
    expect(found('polo SKU')).toEqual([]);

    aProduct({ productName: 'Legging', variants: [{ size: 'S' }, { size: 'L' }] });
    expect(found('Legging L')).toEqual(['Legging L', 'Legging S']);
  });

  it('answers the first matches by name, also far down a long catalogue', () => {
    for (let number = 299; number >= 100; number--) {
      aProduct({ productName: `Towel ${number}` });
    }
    const names = (text: string) =>
      till()
        .searchProducts(text, 2)
        .map((candidate) => candidate.productName);
    expect(names('towel')).toEqual(['Towel 100', 'Towel 101']);
    expect(names('towel 29')).toEqual(['Towel 290', 'Towel 291']);
    aProduct({ productName: 'Wel' });
    expect(names('wel')).toEqual(['Towel 100', 'Wel']);
    aProduct({ productName: 'Welsh Cap' });
    expect(names('wels')).toEqual(['Welsh Cap']);
    expect(names('wel')).toEqual(['Wel', 'Welsh Cap']);
  });
});
