import { expect, test } from 'vitest';
import { MasterRepository } from '#core/masters/master-repository';
import { PosSaleService } from '#core/pos/pos-sale-service';
import { PurchaseRepository } from '#core/purchases/purchase-repository';
import { aDraftPurchase, aMaster, aProduct, aStockedProduct, aVerifiedPurchase } from '#tests/support/catalogue';
import { printLabels, useVirtualPrinters } from '#tests/support/printers';
import { countRows, expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory } from '#tests/support/stock';
import { ProductRepository } from './product-repository.ts';

useVirtualPrinters();
useShop();

const products = () => ProductRepository.getInstance();
const PRODUCT_TABLES = [
  'products',
  'product_skus',
  'product_items',
  'barcodes',
  'barcode_print_jobs',
  'inventory_stock_movements',
  'master_references',
];

test('a product with only opening stock goes for good and frees its category', () => {
  aStockedProduct();
  const countsWithoutIt = PRODUCT_TABLES.map(countRows);
  const category = aMaster('CATEGORY', 'Mistakes');
  const product = aStockedProduct({ categoryId: category.id, quantity: 3 });

  expect(products().deleteUnusedProduct(product.id)).toEqual({
    productId: product.id,
    productName: product.productName,
    canDelete: true,
    openingStockUnits: 3,
    physicalItems: 3,
    barcodes: 3,
    blockers: [],
  });
  expect(PRODUCT_TABLES.map(countRows)).toEqual(countsWithoutIt);
  expect(MasterRepository.getInstance().deleteMaster(category.id, category.version).isDeleted).toBe(true);
});

test('its printed and replaced labels go with it', async () => {
  const { id, sku } = aStockedProduct({ quantity: 2 });
  await printLabels();
  inventory().replaceLostLabels({ ...batchOf(sku), purchasePrice: 100, sellingPrice: 200, copies: 1 });
  const labelTables = ['print_history', 'barcode_print_jobs', 'shared_barcode_pools', 'shared_barcode_audit'];
  expect(labelTables.map(countRows)).not.toContain(0);

  products().deleteUnusedProduct(id);
  expect(labelTables.map(countRows)).toEqual([0, 0, 0, 0]);
});

test('one sale blocks the deletion', async () => {
  const { id, sku, items } = aStockedProduct({ quantity: 3 });
  const productItemIds = items.slice(0, 1).map((item) => item.id);
  await PosSaleService.getInstance().complete({
    items: [
      {
        lineType: 'INVENTORY',
        productId: id,
        skuId: sku.id,
        productItemIds,
        unitPrice: 200,
        originalStockStatus: 'AVAILABLE',
        sellOverride: false,
      },
    ],
    cashier: 'Asha',
    paymentMode: 'CARD',
  });

  const sentences = [
    'Product cannot be permanently deleted.',
    'Sales history exists.',
    'Inventory adjustments, sales, returns or other stock movements exist.',
    'One or more physical items have already been reserved, sold, exchanged, stock-counted or adjusted.',
  ];
  expectRefusal(() => products().deleteUnusedProduct(id), sentences.join(' '));
});

test('even a deleted draft is purchase history', () => {
  const { id, sku } = aProduct();
  const draft = aDraftPurchase({ lines: [{ sku }] });
  PurchaseRepository.getInstance().deleteDraft(draft.id, draft.version);
  expectRefusal(
    () => products().deleteUnusedProduct(id),
    'Product cannot be permanently deleted. Purchase history exists.',
  );
});

test('purchased stock blocks the deletion', () => {
  const { id, sku } = aProduct();
  aVerifiedPurchase({ lines: [{ sku }] });
  expect(products().getDeletePreview(id)).toMatchObject({
    canDelete: false,
    openingStockUnits: 0,
    physicalItems: 1,
    blockers: [
      'Purchase history exists.',
      'Inventory adjustments, sales, returns or other stock movements exist.',
      'Physical inventory exists from a source other than opening stock.',
    ],
  });
});
