import { describe, expect, test } from 'vitest';
import { execute } from '#core/database/connection';
import { PurchaseRepository } from '#core/purchases/purchase-repository';
import { readStockLevel } from '#core/stock/stock-ledger';
import { aDraftPurchase, aProduct, aSkuInput, aStockedProduct } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import { anExchange, aSale, rowOf } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { inventory } from '#tests/support/stock';
import { checkStockInvariants } from '#tests/support/stock-invariants';
import { ProductRepository } from './product-repository.ts';

useShop();

const products = () => ProductRepository.getInstance();
const red = (size: string) => aSkuInput({ color: 'Red', size, sellingPrice: 249 });

describe('saving the variant list', () => {
  test('keeps the SKUs that are still listed, with their stock, barcodes and open drafts', () => {
    const product = aStockedProduct({ barcodeMode: 'PER_SKU', variants: [red('M'), red('L')], quantity: 5 });
    const draft = aDraftPurchase({ lines: [{ sku: product.sku }] });
    const [medium, large] = product.skus.map(({ id, skuCode, barcodeValue }) => ({ id, skuCode, barcodeValue }));

    const skus = [{ ...red('L'), sellingPrice: 299 }, red('XL'), red('M')];
    const saved = products().updateProduct(product.id, { productName: 'Kurti', skus }, product.version);

    expect(saved.skus).toMatchObject([
      { ...large, skuLabel: 'Kurti - Red - L', sellingPrice: 299, version: 2 },
      { skuCode: 'SKU000003', barcodeValue: '000000000003', version: 1 },
      { ...medium, sellingPrice: 249 },
    ]);
    expect(saved.skus.map(({ id }) => readStockLevel(id).quantityOnHand)).toEqual([5, 0, 5]);
    const resaved = PurchaseRepository.getInstance().save({ ...draft, expectedVersion: draft.version });
    expect(resaved.items).toMatchObject([{ productSkuId: product.sku.id, productName: 'Kurti' }]);
  });

  test('removes a variant only when it has no stock', () => {
    const product = aStockedProduct({ productName: 'Kurti', variants: [red('M')] });
    const skus = [red('L')];
    products().createVariantSku(product.id, red('L'));

    expectRefusal(
      () => products().updateProduct(product.id, { productName: 'Top', skus }, 2),
      'Variant "Kurti - Red - M" still has stock and cannot be removed.',
    );
    expect(products().updateProduct(product.id, { skus: [red('M')] }, 2).skus).toMatchObject([{ id: product.sku.id }]);
    expect(products().createVariantSku(product.id, red('L'))).toMatchObject({ skuCode: 'SKU000002', displayOrder: 2 });
  });

  test('shows a unit that was returned to a removed variant, and takes that variant back', () => {
    const product = aStockedProduct({ barcodeMode: 'PER_SKU', variants: [red('M'), red('L')], quantity: 1 });
    const { id, barcodeValue } = product.sku;
    const { invoiceId } = aSale([rowOf(product.items.slice(0, 1))]);
    products().updateProduct(product.id, { skus: [red('L')] }, 1);
    anExchange(invoiceId);

    expect(inventory().getStockSummary()).toContainEqual(
      expect.objectContaining({ productSkuId: id, quantityOnHand: 1 }),
    );
    checkStockInvariants();
    const { skus } = products().updateProduct(product.id, { skus: [red('M'), red('L')] }, 2);
    expect(skus[0]).toMatchObject({ id, barcodeValue, isDeleted: false });
  });

  test('saves a product whose colour was deleted', () => {
    const product = aProduct({ productName: 'Kurti', variants: [red('M')] });
    const skus = [red('M'), red('L')];
    execute('UPDATE masters SET is_deleted = 1 WHERE id = ?', [product.sku.colorId]);

    expect(products().updateProduct(product.id, { skus }, 1).skus).toMatchObject([
      { id: product.sku.id, colorName: 'Red' },
      { skuLabel: 'Kurti - Red - L' },
    ]);
  });
});

describe('adding one variant', () => {
  test('writes the SKU and marks the product as changed', () => {
    const product = aProduct({ barcodeMode: 'PER_SKU', gstRate: 5, variants: [{ color: 'Red' }] });

    const sku = products().createVariantSku(product.id, { modelName: ' Slim ', sellingPrice: 349, isActive: false });

    expect(sku).toMatchObject({
      modelName: 'Slim',
      mrp: 349,
      gstRate: 5,
      barcodeValue: '000000000002',
      isActive: true,
    });
    expect(products().findById(product.id)).toMatchObject({
      version: 2,
      hasModelVariants: true,
      hasColorVariants: true,
      hasSizeVariants: false,
    });
  });

  test('answers an existing combination unchanged, even an inactive one', () => {
    const product = aProduct({ variants: [{ modelName: 'Slim', isActive: false }] });
    expect(products().createVariantSku(product.id, { modelName: ' SLIM ', sellingPrice: 1 })).toEqual(product.sku);
    expect(products().findById(product.id)?.version).toBe(1);
  });

  test('needs a variant product and a live variant value', () => {
    const simple = aProduct();
    const { id } = aProduct({ variants: [{ color: 'Red' }] });
    expectRefusal(
      () => products().createVariantSku(simple.id, { modelName: 'Slim' }),
      'Variant rows can only be added to a variant product.',
    );
    expectRefusal(() => products().createVariantSku(id, { modelName: ' ' }), 'Select at least one variant value.');
    expectRefusal(
      () => products().createVariantSku(id, { skuLabel: 'Odd', sizeId: simple.unitId }),
      `Master record not found: ${simple.unitId}`,
    );
  });
});

test('a new shared barcode skips values that are already on labels', () => {
  aStockedProduct({ quantity: 2 });
  execute(`UPDATE identity_counters SET current_number = 0 WHERE entity_type = 'BARCODE'`);
  expect(aProduct({ barcodeMode: 'PER_SKU' }).sku.barcodeValue).toBe('000000000003');
});
