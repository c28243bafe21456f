import { describe, expect, test } from 'vitest';
import type { ProductChanges, ProductInput, ProductSearchInput } from '#common/catalogue/product';
import { MasterRepository } from '#core/masters/master-repository';
import { aMaster, aProduct, aProductInput, aSupplier, aVerifiedPurchase } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { ProductRepository } from './product-repository.ts';

useShop();

const products = () => ProductRepository.getInstance();
const PRICING = { purchasePrice: 50, sellingPrice: 99, marginPercent: 98, mrp: 120, gstRate: 5 };

describe('creating a product', () => {
  test('issues codes, labels and shared barcodes in list order', () => {
    const product = aProduct({
      productName: ' Kurti ',
      barcodeMode: 'PER_SKU',
      gstRate: 12,
      hasSizeVariants: true,
      variants: [
        { modelName: ' Anarkali ', color: 'Red', sellingPrice: 199.456 },
        { color: 'Blue', skuLabel: 'Blue', gstRate: 5 },
      ],
    });

    expect(product).toMatchObject({
      productCode: 'PRD000001',
      hasModelVariants: true,
      hasColorVariants: true,
      hasSizeVariants: false,
    });
    expect(product.skus).toMatchObject([
      {
        skuCode: 'SKU000001',
        skuLabel: 'Kurti - Anarkali - Red',
        barcodeValue: '000000000001',
        sellingPrice: 199.46,
        gstRate: 12,
      },
      { skuCode: 'SKU000002', skuLabel: 'Blue', barcodeValue: '000000000002', colorName: 'Blue', gstRate: 5 },
    ]);
    expect(aProduct({ productName: 'Towel', skus: [{ sellingPrice: 90 }] }).sku).toMatchObject({
      skuLabel: 'Towel',
      barcodeValue: null,
      mrp: 0,
    });
  });

  test('is refused whole, with its codes given back', () => {
    const valid = aProductInput({ productName: 'Shirt', productType: 'VARIANT' });
    aProduct({ productName: 'Saree' });
    const cases: [Partial<ProductInput>, string][] = [
      [{ productName: ' SAREE ' }, 'Product "SAREE" already exists.'],
      [{ unitId: ' ', skus: [] }, 'Unit is required.'],
      [{ skus: [] }, 'At least one SKU is required.'],
      [{ productType: 'SIMPLE', skus: [{}, {}] }, 'A simple product must contain exactly one SKU.'],
      [{ skus: [{ modelName: 'Été' }, { modelName: ' été ' }] }, 'Duplicate model, color and size combination found.'],
      [{ skus: [{ purchasePrice: NaN, mrp: -1 }] }, 'SKU pricing cannot be negative.'],
      [{ skus: [{ marginPercent: Infinity }] }, 'Margin percentage must be a valid number.'],
      [{ brandId: 'unknown' }, 'Brand was not found.'],
      [{ categoryId: valid.unitId }, 'Selected category is invalid.'],
      [{ skus: [{ colorId: aMaster('COLOR', 'Grey', { isActive: false }).id }] }, 'Selected color is inactive.'],
      [{ description: 'x'.repeat(1001) }, 'Failed to create PRODUCT.'],
    ];
    for (const [fields, message] of cases) {
      expectRefusal(() => products().createProduct({ ...valid, ...fields }), message);
    }
  });
});

describe('updating a product', () => {
  test('moves its master references and accepts an inactive master', () => {
    const brand = aMaster('BRAND');
    const product = aProduct({ brandId: brand.id, hsnCode: '6204' });
    const category = aMaster('CATEGORY', 'Retired', { isActive: false });

    const updated = products().updateProduct(product.id, { categoryId: category.id, brandId: null }, 1);

    expect(updated).toMatchObject({ hsnCode: '6204', brandId: null, version: 2, skus: product.skus });
    const usage = [brand.id, product.categoryId, category.id, product.unitId].map(
      (id) => MasterRepository.getInstance().getUsage(id).usageCount,
    );
    expect(usage).toEqual([0, 0, 1, 1]);
  });

  test.each([
    ['PER_SKU', 'PER_ITEM'],
    ['PER_ITEM', 'PER_SKU'],
  ] as const)('keeps the barcodes of a %s product when the request names %s', (stored, barcodeMode) => {
    const { id, sku } = aProduct({ barcodeMode: stored });
    const unchanged = { id: sku.id, barcodeValue: sku.barcodeValue };

    const repriced = products().updateProduct(id, { barcodeMode, simpleSku: { ...PRICING, isActive: false } }, 1);
    expect(repriced).toMatchObject({ barcodeMode: stored, skus: [{ ...unchanged, ...PRICING, isActive: false }] });
    expect(products().updateProduct(id, { barcodeMode, skus: [{}] }, 2).skus).toMatchObject([unchanged]);
  });

  test('is refused whole', () => {
    const { id } = aProduct({ variants: [{ size: 'M' }] });
    const cases: [ProductChanges, string][] = [
      [{ simpleSku: { ...PRICING, mrp: -1 } }, 'Product pricing cannot be negative.'],
      [{ simpleSku: PRICING }, 'Simple SKU pricing can only be updated for a simple product.'],
      [{ productName: 'Renamed', skus: [] }, 'At least one SKU is required.'],
      [{ skus: [{ modelName: 'New' }, { sizeId: 'unknown' }] }, 'Master record not found: unknown'],
      [{ brandId: 'deleted' }, 'Brand was not found.'],
      [{ hsnCode: 'x'.repeat(21) }, `Failed to update PRODUCT "${id}".`],
    ];
    for (const [changes, message] of cases) {
      expectRefusal(() => products().updateProduct(id, changes, 1), message);
    }
    expectRefusal(
      () => products().updateProduct(id, {}, 2),
      `PRODUCT record "${id}" was modified by another operation.`,
    );
    expectRefusal(() => products().updateProduct('unknown', {}, 1), 'Product not found: unknown');
  });
});

test('the search finds each product once, through its own fields or those of its SKUs', () => {
  const brand = aMaster('BRAND');
  const shirt = aProduct({
    productName: 'shirt',
    barcodeMode: 'PER_SKU',
    variants: [
      { color: 'Red', size: 'M' },
      { color: 'Red', size: 'L' },
    ],
  });
  aProduct({ productName: 'Towel', hsnCode: '6302', brandId: brand.id });
  aProduct({ productName: 'Apron', isActive: false });
  const names = (input: ProductSearchInput) =>
    products()
      .search(input)
      .map(({ productName }) => productName);

  expect(names({ query: '%', limit: 0 })).toEqual(['shirt', 'Towel']);
  expect(names({ includeInactive: true, limit: 2 })).toEqual(['Apron', 'shirt']);
  expect(names({ query: '6302' })).toEqual(['Towel']);
  expect(names({ brandId: brand.id })).toEqual(['Towel']);
  expect(names({ query: brand.name })).toEqual([]);
  expect(names({ query: brand.name, byClass: true })).toEqual(['Towel']);
  expect(names({ query: 'm shirt' })).toEqual([]);
  expect(names({ query: 'm shirt', byClass: true })).toEqual(['shirt']);
  expect(names({ query: 'inactive', byClass: true, includeInactive: true })).toEqual(['Apron']);
  expect(names({ query: 'RED' })).toEqual(['shirt']);
  expect(names({ query: 'red', productType: 'SIMPLE' })).toEqual([]);
  expect(products().search({ query: '000000000002' })).toEqual([products().findById(shirt.id)]);

  const supplier = aSupplier({ supplierName: 'Jaipur Prints' });
  aVerifiedPurchase({ supplier, lines: [{ sku: shirt.sku }] });
  expect(names({ query: 'jaipur red', byClass: true })).toEqual(['shirt']);
  aProduct({ productName: 'Bath towel' });
  expect(names({ query: 'tow', limit: 1 })).toEqual(['Towel']);
  expect(names({ query: ' towel ', limit: 1 })).toEqual(['Towel']);
});
