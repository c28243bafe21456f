import { expect, test } from 'vitest';
import type { PurchaseSaveInput, PurchaseSearchInput } from '#common/purchases/purchase';
import { getDatabase, queryAll } from '#core/database/connection';
import { MasterRepository } from '#core/masters/master-repository';
import {
  aDraftPurchase,
  aMaster,
  aProduct,
  aPurchaseInput,
  aStockedProduct,
  aSupplier,
  aVerifiedPurchase,
} from '#tests/support/catalogue';
import { countRows, expectRefusal } from '#tests/support/refusals';
import { aSale, rowOf } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { PurchaseRepository } from './purchase-repository.ts';

useShop();

const purchases = () => PurchaseRepository.getInstance();

test('a draft may lack a supplier and lines', () => {
  const draft = purchases().save({
    supplierId: 'null',
    supplierName: 'Unknown mill',
    purchaseDate: '2026-03-31',
    items: [{ productName: 'Gone', productSkuId: 'gone', quantity: 0, purchasePrice: 10 }],
  });
  expect(draft).toMatchObject({
    purchaseNumber: 'PUR000001',
    status: 'DRAFT',
    supplierId: '',
    supplierName: 'Unknown mill',
    items: [],
    grandTotal: 0,
  });
});

test('a draft that is read names the stock that hangs at another price', () => {
  const shirt = aStockedProduct({ productName: 'Shirt', variants: [{ size: 'S' }, { size: 'M' }], quantity: 3 });
  const belt = aStockedProduct({ productName: 'Belt' });
  const cap = aStockedProduct({ productName: 'Cap', quantity: 1 });
  aSale([rowOf(shirt.items.slice(0, 1)), rowOf(cap.items)]);
  const repeated = { sku: shirt.sku, sellingPrice: 179 };
  const lines = [
    repeated,
    { ...repeated, supplierLineNumber: 2 },
    { sku: belt.sku },
    { sku: cap.sku, sellingPrice: 99 },
  ];
  const draft = aDraftPurchase({ lines });
  const otherStockPrices = [
    { name: 'Shirt - S', quantity: 2, sellingPrice: 200, newSellingPrice: 179 },
    { name: 'Cap', quantity: 0, sellingPrice: 200, newSellingPrice: 99 },
  ];

  expect(purchases().getById(draft.id)).toMatchObject({ otherStockPrices });
});

test('a variant that was never received is compared with the other colors of its size', () => {
  const variants = ['S', 'M'].flatMap((size) => ['Red', 'Green'].map((color) => ({ color, size })));
  const [red, green, ...medium] = aProduct({ productName: 'Polo', variants }).skus.map((sku) => ({ sku }));
  aVerifiedPurchase({ lines: [red, ...medium].flatMap((line) => line ?? []) });
  const draft = aDraftPurchase({ lines: green && [{ ...green, sellingPrice: 179 }] });
  expect(purchases().getById(draft.id)).toMatchObject({
    otherStockPrices: [{ name: 'Polo - Red - S', quantity: 1, sellingPrice: 200, newSellingPrice: 179 }],
  });
});

test('lines take the current details of their SKU, found by id or else by code', () => {
  const kurti = aProduct({ productName: 'Kurti', barcodeMode: 'PER_SKU', variants: [{ color: 'Red', size: 'M' }] });
  const towel = aProduct({ productName: 'Towel' });
  const { items } = aDraftPurchase({
    lines: [
      { sku: kurti.sku, skuCode: towel.sku.skuCode, sizeName: 'Medium', supplierDescription: ' K-12 ' },
      { sku: towel.sku, quantity: 0 },
      { sku: towel.sku, productSkuId: 'stale', skuCode: towel.sku.skuCode },
    ],
  });

  expect(items).toMatchObject([
    {
      productName: 'Kurti',
      skuCode: kurti.sku.skuCode,
      colorName: 'Red',
      sizeName: 'Medium',
      supplierDescription: 'K-12',
      sharedBarcode: true,
    },
    { productId: towel.id, productSkuId: towel.sku.id, displayOrder: 1, sharedBarcode: false },
  ]);
});

test.each([
  [{ transportCharge: 40, labourCharge: 5, otherCharge: 1, discount: 6, paidAmount: 100 }, 415.375, 315.375],
  [{ transportCharge: 40, discount: 500 }, 0, 0],
  [{ paidAmount: 1000 }, 375.375, 0],
])('the totals are unrounded, ignore charge rows and never go below zero: %o', (amounts, grandTotal, balanceAmount) => {
  const draft = aDraftPurchase({
    lines: [{ sku: aProduct().sku, quantity: 3, purchasePrice: 125.125 }],
    expenses: [{ expenseTypeName: 'Discount', discountMode: 'PERCENT', value: 10 }],
    ...amounts,
  });
  expect(draft).toMatchObject({ purchaseTotal: 375.375, grandTotal, balanceAmount, paymentStatus: 'UNPAID' });
});

test('a rewrite replaces the charges and their hold on expense types, while a deletion leaves them', () => {
  const types = [aMaster('EXPENSE_TYPE', 'Transport'), aMaster('EXPENSE_TYPE', 'Labour')];
  const charges = (values: number[]) =>
    types.map((type, index) => ({
      expenseTypeMasterId: type.id,
      expenseTypeName: type.name,
      value: values[index] ?? 0,
    }));
  const draft = aDraftPurchase({ expenses: charges([40, 0]) });

  const saved = purchases().save({ ...draft, expectedVersion: 1, expenses: charges([0, 25]) });
  expect(saved).toMatchObject({
    purchaseNumber: draft.purchaseNumber,
    version: 2,
    items: draft.items,
    expenses: [{ value: 0 }, { expenseTypeName: 'Labour', value: 25 }],
  });

  expectRefusal(() => purchases().deleteDraft(draft.id, 1), 'Purchase version conflict.');
  purchases().deleteDraft(draft.id, 2);
  expectRefusal(() => purchases().deleteDraft(draft.id, 3), 'Purchase not found.');
  expect(types.map(({ id }) => MasterRepository.getInstance().getUsage(id).usageCount)).toEqual([1, 1]);
  expect(queryAll('SELECT action, old_status FROM purchase_audit ORDER BY rowid')).toEqual([
    { action: 'CREATED', old_status: null },
    { action: 'UPDATED', old_status: 'DRAFT' },
  ]);
});

test('a refused save writes nothing', () => {
  const valid = aPurchaseInput();
  const draft = aDraftPurchase();
  const verified = aVerifiedPurchase();
  const line = { productName: 'Ghost', quantity: 1, purchasePrice: 10 };
  const cases: [Partial<PurchaseSaveInput>, string][] = [
    [{ status: 'VERIFIED', supplierId: '' }, 'Supplier is required.'],
    [{ purchaseDate: '' }, 'Purchase date is required.'],
    [{ status: 'CANCELLED', items: [] }, 'Add at least one item with quantity greater than zero.'],
    [{ items: [{ ...line, purchasePrice: -1 }] }, 'Quantity and purchase price cannot be negative.'],
    [{ status: 'VERIFIED' }, 'Invalid purchase status.'],
    [{ status: 'POSTED' }, 'Invalid purchase status.'],
    [{ items: [line] }, 'Product "Ghost" is no longer available. Select it again before saving.'],
    [{ id: 'unknown' }, 'Purchase was not found.'],
    [{ id: verified.id }, 'Only draft purchases can be edited.'],
    [{ id: draft.id }, 'This purchase was changed elsewhere. Refresh and try again.'],
  ];
  for (const [fields, message] of cases) {
    expectRefusal(() => purchases().save({ ...valid, ...fields }), message);
  }
  expectRefusal(() => purchases().deleteDraft(verified.id, verified.version), 'Only draft purchases can be deleted.');
});

test('a save that the database refuses spends only its number', () => {
  const valid = aPurchaseInput();
  const expenses = [{ expenseTypeMasterId: 'unknown', expenseTypeName: 'Tea', value: 10 }];
  expectRefusal(() => purchases().save({ ...valid, expenses }), 'FOREIGN KEY constraint failed', ['identity_counters']);
  expect(purchases().save(valid).purchaseNumber).toBe('PUR000002');
});

test('a history table that points at a replaced purchases table does not stop a save', () => {
  getDatabase().exec(`
    DROP TABLE purchase_audit;
    CREATE TABLE replaced_purchases (id TEXT PRIMARY KEY);
    CREATE TABLE purchase_audit (
      id, purchase_id REFERENCES replaced_purchases, action, old_status, new_status, created_at
    );
  `);
  expect(aDraftPurchase().items).toHaveLength(1);
  expect(countRows('purchase_audit')).toBe(0);
});

test('an invoice number is taken once per supplier', () => {
  const input = aPurchaseInput({ supplierInvoiceNumber: 'inv-7' });
  const draft = purchases().save(input);
  purchases().save({ ...draft, expectedVersion: 1 });
  aDraftPurchase({ supplierInvoiceNumber: 'inv-7' });

  expectRefusal(
    () => purchases().save({ ...input, supplierInvoiceNumber: ' INV-7 ' }),
    'This supplier invoice number already exists.',
  );
  purchases().deleteDraft(draft.id, 2);
  expect(purchases().save(input).supplierInvoiceNumber).toBe('inv-7');
});

test('the search answers whole purchases, newest first', () => {
  const supplier = aSupplier({ supplierName: 'Loom Mills' });
  const newer = aDraftPurchase({
    purchaseDate: '2026-04-02',
    supplierInvoiceNumber: 'INV-7',
    expenses: [{ expenseTypeName: 'Packing', value: 5 }],
  });
  const older = aVerifiedPurchase({ purchaseDate: '2026-04-01', supplier });

  expect(purchases().search()).toEqual([newer, older]);
  const filters: PurchaseSearchInput[] = [
    { query: 'loom' },
    { query: 'pur%2' },
    { supplierId: supplier.id },
    { status: 'VERIFIED' },
  ];
  for (const filter of filters) {
    expect(purchases().search(filter)).toEqual([older]);
  }
  expect(purchases().search({ query: 'inv-' })).toEqual([newer]);
  expect(purchases().search({ limit: 0 })).toEqual([newer]);
});
