import { openWindow } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import { queryValue, transaction } from '#core/database/connection';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { aProduct, aStockedProduct, aVerifiedPurchase, itemsOf } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { CreatedStockStore } from './created-stock-store';
import { buildVariantTooltip } from './product-row';
import { ProductsStore } from './products-store';

const shop = useShop();

beforeEach(() => chooseMode(shop, 'SINGLE'));

async function openList() {
  const window = openWindow(shop.bridge, [ProductsStore, CreatedStockStore]);
  const list = window.get(ProductsStore);
  await list.loadProducts();
  return { list, created: window.get(CreatedStockStore), boxes: window.get(MessageBoxes) };
}

test('a row sums up the active variants, and a simple product takes its SKU along when switched off', async () => {
  const variants = [
    { modelName: 'Slim', color: 'Red', size: 'M' },
    { modelName: 'Slim', size: 'L' },
    { modelName: 'Loose', size: 'L', isActive: false },
  ];
  const shirt = aStockedProduct({ productName: 'Shirt', variants, quantity: 2 });
  const belt = aProduct({ productName: 'Belt' });
  const { list } = await openList();

  expect(list.rows()).toMatchObject([
    { variantSummary: 'Standard', availableStock: 0 },
    { variantSummary: '1 model · 2 variants', availableStock: 6 },
  ]);
  expect(buildVariantTooltip(shirt)).toBe('Slim\n• Red / M\n• L');

  await list.toggleActive(belt);
  expect(list.feedback.success()).toBe('Belt deactivated.');
  await vi.waitFor(() => expect(list.rows()[0]?.skus).toMatchObject([{ isActive: false, sellingPrice: 200 }]));
});

test('a product beyond the first 500 is found by name and by barcode, and a late answer is dropped', async () => {
  transaction(() => Array.from({ length: 500 }, () => aProduct()));
  const veshti = aStockedProduct({ productName: 'Veshti', quantity: 3 });
  const { list } = await openList();

  for (const text of [' vesh ', veshti.items[0]?.barcode ?? '']) {
    await list.handleSearchChanged('');
    await list.handleSearchChanged(text);
    expect(list.rows()).toHaveLength(501);
    expect(list.rows().find(({ id }) => id === veshti.id)).toMatchObject({ availableStock: 3 });
  }
  await Promise.all([list.handleSearchChanged('vesh'), list.handleSearchChanged('Product 1')]);
  expect(list.rows()).toHaveLength(500);
});

test('a scan opens the item that it stands for, not a neighbour that it resembles', async () => {
  const saree = aStockedProduct({ productName: 'Saree', quantity: 1 });
  const blouse = aStockedProduct({ productName: 'Blouse', quantity: 15 });
  expect(saree.items[0]?.barcode).toBe('000000000001');
  const { list } = await openList();

  await list.handleSearchChanged('000000000017');

  expect(await list.scannedProductId(blouse)).toBe(saree.id);
});

test('the items received with a scanned one are listed, corrected and removed', async () => {
  const product = aStockedProduct({ variants: [{ size: 'M' }, { size: 'L' }], quantity: 1 });
  aVerifiedPurchase({ lines: product.skus.map((sku) => ({ sku, purchasePrice: 120 })) });
  const { list, created, boxes } = await openList();
  const itemAt = (position: number) => created.items()[position] ?? expect.unreachable();
  await created.openCreatedStock(product);
  expect(list.feedback.warning()).toBe('Scan or search a physical barcode first, then open Created Stock.');

  await list.handleSearchChanged(itemsOf(product.sku)[1]?.barcode ?? '');
  await created.openCreatedStock(product);
  expect(created.items()).toMatchObject([
    { scanned: true, purchasePrice: 120 },
    { scanned: false, purchasePrice: 120 },
  ]);

  created.startEdit(itemAt(0));
  const save = async (changes: object) => {
    Object.assign(itemAt(0).edit ?? {}, changes);
    await created.saveCreatedStockItem(itemAt(0));
  };
  await save({ sellingPrice: null });
  expect(list.feedback.error()).toBe('Enter valid purchase and selling prices.');
  // Another person corrects the cost meanwhile.
  await shop.bridge.inventory.updateItems({ productItemIds: [itemAt(0).id], purchasePrice: 90, reason: 'Freight' });
  await save({ productSkuId: itemAt(1).productSkuId, sellingPrice: 249 });
  const removal = created.deleteCreatedStockItem(itemAt(1));
  boxes.current()?.answer('');
  await removal;

  expect(created.items()).toMatchObject([{ skuLabel: product.skus[1]?.skuLabel }, { status: 'REMOVED' }]);
  expect(await shop.bridge.pos.lookupBarcode(itemAt(0).barcode)).toMatchObject({ sellingPrice: 249 });
  expect(queryValue('SELECT purchase_price_snapshot FROM product_items WHERE id = ?', [itemAt(0).id])).toBe(90);
  await vi.waitFor(() => expect(list.rows()[0]?.availableStock).toBe(3));
});
