import { expect, test } from 'vitest';
import type { Purchase } from '#common/purchases/purchase';
import { queryOne } from '#core/database/connection';
import { ProductRepository } from '#core/products/product-repository';
import { SupplierRepository } from '#core/suppliers/supplier-repository';
import { aDraftPurchase, aProduct, aSupplier, aVerifiedPurchase } from '#tests/support/catalogue';
import { countRows, expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { PurchaseRepository } from './purchase-repository.ts';

useShop();

const purchases = () => PurchaseRepository.getInstance();
const suppliers = () => SupplierRepository.getInstance();
const verify = (purchase: Purchase) => purchases().changeStatus(purchase.id, 'VERIFIED', purchase.version);
const ledgerRowOf = (purchase: Purchase) =>
  queryOne('SELECT * FROM supplier_ledger WHERE reference_id = ?', [purchase.id]);
const NOT_A_DRAFT = 'Only draft purchases can be verified or cancelled in Step 1.';

test('verifying receives the stock and posts what is still owed', () => {
  const supplier = aSupplier({ openingBalance: 500 });
  const purchase = aVerifiedPurchase({
    supplier,
    purchaseDate: '2024-03-31',
    lines: [
      { sku: aProduct().sku, quantity: 3, purchasePrice: 200 },
      { sku: aProduct({ barcodeMode: 'PER_SKU' }).sku, quantity: 2, purchasePrice: 150 },
    ],
    transportCharge: 100,
    paidAmount: 400,
  });

  expect(purchase).toMatchObject({ status: 'VERIFIED', version: 2 });
  expect(['product_items', 'inventory_stock_movements', 'barcode_print_jobs'].map(countRows)).toEqual([5, 2, 4]);
  expect(ledgerRowOf(purchase)).toMatchObject({
    debit_amount: 1000,
    credit_amount: 400,
    transaction_date: new Date(2024, 2, 31).getTime(),
    description: 'Purchase PUR000001',
  });
  expect(suppliers().getCurrentBalance(supplier.id)).toBe(1100);
});

test('an overpayment is credited only up to the total, and an unreadable date becomes the time of verification', () => {
  const purchase = aVerifiedPurchase({ paidAmount: 1500, purchaseDate: 'last week' });
  expect(ledgerRowOf(purchase)).toMatchObject({
    debit_amount: 100,
    credit_amount: 100,
    transaction_date: purchase.updatedAt,
  });
});

test('a line that cannot be received undoes everything, and the corrected draft verifies once', () => {
  const draft = aDraftPurchase({ lines: [{ sku: aProduct().sku }, { sku: aProduct().sku, quantity: 2.5 }] });
  expectRefusal(() => verify(draft), 'Physical item quantity must be a positive whole number.');

  const items = draft.items.map((line) => ({ ...line, quantity: 2 }));
  const corrected = purchases().save({ ...draft, items, expectedVersion: draft.version });
  const verified = verify(corrected);
  expect(countRows('product_items')).toBe(4);
  expectRefusal(() => verify(corrected), 'Purchase version conflict.');
  expectRefusal(() => verify(verified), NOT_A_DRAFT);
});

test('a draft without a live supplier can be cancelled but not verified', () => {
  const orphaned = aDraftPurchase();
  suppliers().deleteSupplier(orphaned.supplierId, 1);

  for (const draft of [orphaned, aDraftPurchase({ supplierId: null })]) {
    expectRefusal(() => verify(draft), 'Supplier is required.');
    const cancelled = purchases().changeStatus(draft.id, 'CANCELLED', draft.version);
    expectRefusal(() => verify(cancelled), NOT_A_DRAFT);
  }
  expect(['product_items', 'supplier_ledger'].map(countRows)).toEqual([0, 0]);
});

test('a removed SKU stops the verification, while an inactive SKU or supplier does not', () => {
  const product = aProduct({ productName: 'Kurti', variants: [{ modelName: 'Short' }, { modelName: 'Long' }] });
  const withRemovedSku = aDraftPurchase({ lines: product.skus.map((sku) => ({ sku })) });
  ProductRepository.getInstance().updateProduct(product.id, { skus: [{ modelName: 'Short', isActive: false }] }, 1);

  expectRefusal(() => verify(withRemovedSku), 'Product "Kurti" is no longer available. Select it again before saving.');
  expect(aVerifiedPurchase({ supplier: aSupplier({ isActive: false }), lines: [{ sku: product.sku }] }).status).toBe(
    'VERIFIED',
  );
});
