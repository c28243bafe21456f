import type { Page } from '@playwright/test';
import { expect, test } from '../support/application.ts';
import type { Computer } from '../support/computer.ts';
import { button, field } from '../support/controls.ts';
import { enterName, saveProduct } from '../support/product-editor.ts';
import { openRoute, signInAsAdministrator } from '../support/sign-in.ts';
import { StockRoom } from '../support/stock-room.ts';
import { Till } from '../support/till.ts';

async function scanAtTill(page: Page, barcode: string | null | undefined): Promise<Till> {
  const till = new Till(page);
  await openRoute(page, '/pos');
  await till.add({ barcode: barcode ?? '' });
  return till;
}

async function openSizes(page: Page, productId: string): Promise<void> {
  await openRoute(page, `/products/${productId}`);
  await page.getByRole('tab', { name: 'Variants' }).click();
  await page.getByRole('button', { name: /^No Model/ }).click();
  await page.getByRole('button', { name: /^Red/ }).click();
}

async function saveSize(page: Page, column: string, value: string): Promise<void> {
  await page.getByLabel(new RegExp(`^${column} of`)).fill(value);
  await button(page, 'Save Changes').click();
}

async function openShop(computer: Computer): Promise<StockRoom> {
  const room = await StockRoom.open(computer);
  await room.bridge.pos.openCashSession({ denominations: { total: 1000 } });
  return room;
}

test('a markdown shows in the tree, the queue and the till, and can be taken back', async ({ computer, page }) => {
  const room = await openShop(computer);
  const polo = await room.product('Polo', { color: 'Red', sizes: ['M'], sellingPrice: 500 });
  const [sold, marked, other] = await room.openingStock(polo, 3);
  await room.printPendingLabels();
  await signInAsAdministrator(page, computer, '/products');
  await (await scanAtTill(page, sold?.barcode)).payExactCash();
  const markdown = { productItemIds: [marked?.id ?? ''], sellingPrice: 300, reason: 'Markdown', reprint: true };
  await room.bridge.inventory.updateItems(markdown);

  await openSizes(page, polo.id);
  const size = page.getByRole('row', { name: /^M SKU/ });
  await expect(size).toContainText(/300.*up to.*500/);
  await button(page, 'Edit size').click();
  await saveSize(page, 'Selling', '350');
  await button(page, 'OK').click();
  await expect(size).toContainText('350');
  await button(page, 'Edit size').click();
  await saveSize(page, 'Selling', '');
  await expect(page.getByRole('dialog')).toContainText('Enter valid prices');
  await saveSize(page, 'Selling', '500');
  await button(page, 'OK').click();

  await openRoute(page, '/barcode-center');
  await expect(page.getByRole('treeitem')).toContainText('Corrected Labels');
  await button(page, 'Print All Pending').click();
  await button(page, 'Print 2 Labels').click();
  await expect(page.getByText('All labels are printed')).toBeVisible();
  expect(room.printedBarcodes().slice(3).sort()).toEqual([marked?.barcode, other?.barcode].sort());
  await expect((await scanAtTill(page, marked?.barcode)).payable).toContainText('500');
});

test('a quantity typed over an outdated count is refused', async ({ computer, page, context }) => {
  const room = await openShop(computer);
  const socks = await room.product('Socks', { color: 'Red', sizes: ['M'], barcodeMode: 'PER_SKU' });
  const units = await room.openingStock(socks, 11);
  await signInAsAdministrator(page, computer, '/products');
  await openSizes(page, socks.id);
  await button(page, 'Edit size').click();
  await expect(page.getByLabel(/^Qty of/)).toHaveValue('11');

  const counter = await context.newPage();
  await signInAsAdministrator(counter, computer, '/products');
  await (await scanAtTill(counter, units[0]?.barcode)).payExactCash();
  await saveSize(page, 'Qty', '8');
  await expect(page.getByRole('dialog')).toContainText('now has 10 available, not 11.');
  await expect(page.getByLabel(/^Qty of/)).toHaveValue('10');
  await saveSize(page, 'Qty', '8');
  await button(page, 'Yes').click();
  await button(page, 'OK').click();

  expect(await room.bridge.pos.getAvailableProductItems(socks.skus[0]?.id ?? '')).toHaveLength(8);
});

test('a bulk move takes from the batch that was chosen', async ({ computer, page }) => {
  const room = await openShop(computer);
  const saree = await room.product('Saree', { sellingPrice: 500 });
  const dear = { ...saree, skus: saree.skus.map((sku) => ({ ...sku, sellingPrice: 5000, mrp: 5000 })) };
  await room.purchase([
    [saree, 3],
    [dear, 2],
  ]);
  await signInAsAdministrator(page, computer, '/inventory');

  await page.getByRole('row', { name: /Saree/ }).first().click();
  await button(page, 'Bulk Move').click();
  await page.getByRole('button', { name: 'Move Unprinted Stock' }).click();
  const moving = page.getByRole('dialog', { name: 'Bulk Move' });
  await moving.getByRole('row', { name: /5,000/ }).getByRole('spinbutton').fill('2');
  await button(page, 'Review Move').click();
  await button(page, 'Confirm Move').click();
  await expect(page.getByText('2 physical items moved to DAMAGED.').last()).toBeVisible();

  const { data: labels } = await room.bridge.barcodeCenter.getPendingLabels();
  expect(labels?.map((label) => label.selling_price)).toEqual([500, 500, 500]);
});

test('a form filled from top to bottom keeps its brand and bills its GST rate', async ({ computer, page }) => {
  const { bridge } = await openShop(computer);
  const brand = await bridge.masters.create({ masterType: 'BRAND', name: 'Indigo' });
  await signInAsAdministrator(page, computer, '/products/new');
  await field(page, 'Product name').fill('Polo');
  await enterName(page, 'Category', 'Shirts');
  await field(page, 'Brand').fill('indigo');
  await enterName(page, 'Unit', 'Piece');
  await field(page, 'Product type').selectOption('Variant product');
  await field(page, 'Selling').fill('1180');
  await page.getByLabel('Include initial stock').check();
  await enterName(page, 'Size', 'M');
  await button(page, 'Generate Variants').click();
  await field(page, 'Opening qty of M').fill('1');
  await field(page, 'GST').selectOption('18%');
  await saveProduct(page, 'Polo');
  await button(page, 'Edit').click();
  await expect(page.getByText('Items in stock keep their own prices at the till.')).toBeVisible();

  expect(await bridge.products.search()).toMatchObject([{ brandId: brand.id, skus: [{ gstRate: 18 }] }]);
  const [batch] = await bridge.inventory.getStockBatches();
  await scanAtTill(page, batch?.productItemBarcodes[0]);
  await expect(page.locator('app-bill-preview')).toContainText(/(?<![\d,])180\.00/);
});
