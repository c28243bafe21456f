import type { Page } from '@playwright/test';
import { gs1CheckDigit } from '#common/barcodes/check-digit';
import { expect, test } from '../support/application.ts';
import { seedProduct } from '../support/catalogue-over-bridge.ts';
import type { Computer } from '../support/computer.ts';
import { button, field } from '../support/controls.ts';
import { enterName, saveProduct } from '../support/product-editor.ts';
import { openRoute, setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';

async function stockOf({ bridge }: Computer) {
  const batches = await bridge.inventory.getStockBatches();
  return batches.map((batch) => `${batch.availableQuantity} ${batch.sizeName} at ${batch.purchaseCost}`).sort();
}

async function expectTillPrice(page: Page, barcode: string, price: string): Promise<void> {
  await openRoute(page, '/pos');
  await page.getByLabel('Barcode / Search').fill(barcode);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('row', { name: /Polo/ })).toContainText(price);
}

test.beforeEach(async ({ computer }) => {
  await setUpComputer(computer);
  await computer.bridge.pos.openCashSession({ denominations: { total: 1000 } });
});

test('a variant product is made from nothing, keeps its prices when a size is added, and sells', async ({
  page,
  computer,
}) => {
  await signInAsAdministrator(page, computer, '/products');
  await button(page, 'New Product').click();
  await field(page, 'Product name').fill('Polo');
  await enterName(page, 'Category', 'Shirts');
  await enterName(page, 'Unit', 'Piece');
  await field(page, 'Product type').selectOption('Variant product');
  await field(page, 'Purchase').fill('250');
  await expect(field(page, 'Selling')).toHaveValue('359');
  await page.getByLabel('Include initial stock').check();
  await enterName(page, 'Color', 'Red');
  await enterName(page, 'Color', 'Blue');
  await enterName(page, 'Size', 'M');
  await enterName(page, 'Size', 'L');
  await button(page, 'Generate Variants').click();
  await field(page, 'Opening qty of Red M').fill('2');
  await field(page, 'Opening qty of Blue M').fill('3');
  await field(page, 'Opening qty of Blue L').fill('1');
  await saveProduct(page, 'Polo');
  const row = page.getByRole('row', { name: /Polo/ });
  await expect(row).toContainText(/4 variants.*6 in stock/);
  expect(await stockOf(computer)).toEqual(['1 L at 250', '2 M at 250', '3 M at 250']);

  await button(page, 'Edit').click();
  await expect(field(page, 'Barcode mode')).toBeDisabled();
  await field(page, 'Selling of Blue L').fill('399');
  await saveProduct(page, 'Polo');
  await button(page, 'Edit').click();
  await enterName(page, 'Size', 'XL');
  await button(page, 'Generate Variants').click();
  await saveProduct(page, 'Polo');
  await expect(row).toContainText(/6 variants.*6 in stock/);
  const [polo] = await computer.bridge.products.search();
  expect(polo?.skus.map((sku) => `${sku.skuLabel} ${sku.sellingPrice}`)).toEqual([
    'Red / M 359',
    'Red / L 359',
    'Red / XL 359',
    'Blue / M 359',
    'Blue / L 399',
    'Blue / XL 359',
  ]);

  const [batch] = await computer.bridge.inventory.getStockBatches();
  await expectTillPrice(page, batch?.productItemBarcodes[0] ?? '', '359.00');
});

test('a refused save leads to the first wrong field, also to an empty picker', async ({ page, computer }) => {
  await signInAsAdministrator(page, computer, '/products/new');
  await field(page, 'Description').fill('Soft');
  await button(page, 'Save').click();
  await expect(field(page, 'Product name')).toBeFocused();
  await expect(field(page, 'Product name')).toBeInViewport();
  await page.keyboard.type('Kurta');
  await button(page, 'Save').click();
  await expect(field(page, 'Category')).toBeFocused();
});

test('a name typed with a comma is created, and the next form offers it', async ({ page, computer }) => {
  await signInAsAdministrator(page, computer, '/products/new');
  await field(page, 'Product name').fill('Kurta');
  await enterName(page, 'Category', 'Ethnic');
  await expect(field(page, 'Brand')).toBeFocused();
  await enterName(page, 'Unit', 'Size');
  await enterName(page, 'Color', 'Navy');
  await expect(field(page, 'Color')).toBeFocused();
  await button(page, 'Generate Variants').click();
  await button(page, 'Save & New').click();

  await expect(page.getByText('Kurta saved. You can add the next product.')).toBeVisible();
  await expect(field(page, 'Product name')).toHaveValue('');
  await expect(page.getByText('Product name is required.')).toBeHidden();
  await field(page, 'Category').focus();
  await expect(page.getByRole('group', { name: 'Recent' })).toContainText('Ethnic');
  await field(page, 'Product type').selectOption('Variant product');
  await field(page, 'Color').focus();
  await expect(button(page, 'Navy Color Master')).toBeVisible();
});

test('a scanned item is found, moved to another size and sold at its new price', async ({ page, computer }) => {
  await seedProduct(computer, 'Polo', [
    { color: 'Red', size: 'M', quantity: 3 },
    { color: 'Red', size: 'L', quantity: 1 },
  ]);
  const [medium] = await computer.bridge.inventory.getStockBatches();
  const barcode = medium?.productItemBarcodes[1] ?? '';
  const scan = barcode + gs1CheckDigit(barcode);
  await signInAsAdministrator(page, computer, '/products');
  await field(page, 'Search records').fill(scan);
  await page.getByRole('cell', { name: 'Polo' }).click();

  await expect(page.getByRole('tab', { name: 'Variants' })).toHaveAttribute('aria-selected', 'true');
  await expect(page.locator('tr.om-selected')).toContainText(barcode);
  await button(page, 'Clear search').click();
  await page.getByRole('button', { name: /^No Model/ }).click();
  await page.getByRole('button', { name: /^Red/ }).click();
  await page.getByRole('button', { name: /^M SKU/ }).click();
  await page
    .getByRole('table', { name: 'Items of size M' })
    .getByRole('row', { name: barcode })
    .getByLabel('Edit item')
    .click();
  await field(page, 'Size').selectOption('L');
  await field(page, 'Selling').fill('379');
  await button(page, 'Save Item').click();
  await expect(page.getByRole('alertdialog')).toContainText('Item updated. Existing barcode number is preserved.');
  await page.keyboard.press('Enter');

  await expect(page.getByRole('cell', { name: '2 item barcodes', exact: true })).toHaveCount(2);
  await expectTillPrice(page, barcode, '379.00');
});

test('raising one size leaves the costs of the other sizes alone', async ({ page, computer }) => {
  const { id, skus } = await seedProduct(computer, 'Polo', [
    { color: 'Red', size: 'M', quantity: 2 },
    { color: 'Red', size: 'L', quantity: 1 },
  ]);
  const dearer = { quantity: 3, purchasePrice: 120, sellingPrice: 200, reason: 'Restock' };
  await computer.bridge.inventory.addItems({ productSkuId: skus[0]?.id ?? '', ...dearer });
  await signInAsAdministrator(page, computer, `/products/${id}?tab=variants`);
  await page.getByRole('button', { name: /^No Model/ }).click();
  await button(page, 'Edit this color').click();

  await field(page, 'Qty of Red / L').fill('2.5');
  await button(page, 'Save Changes').click();
  await expect(page.getByRole('dialog')).toContainText(`Enter a valid quantity for ${skus[1]?.skuCode}.`);
  await field(page, 'Qty of Red / L').fill('3');
  await button(page, 'Save Changes').click();

  await expect(page.getByRole('alertdialog')).toContainText('Variant changes saved.');
  expect(await stockOf(computer)).toEqual(['1 L at 100', '2 L at 100', '2 M at 100', '3 M at 120']);
});

test('a visit to a product comes back to the search, the order and the page', async ({ page, computer }) => {
  await seedProduct(computer, 'Cap', [{}]);
  for (let number = 10; number <= 25; number++) {
    await seedProduct(computer, `Polo ${number}`, [{}]);
  }
  await signInAsAdministrator(page, computer, '/products');
  await page.getByLabel('Search records').fill('polo');
  await button(page, 'Product').click();
  await button(page, 'Product').click();
  await button(page, 'Next page').click();
  const last = page.getByRole('row', { name: 'Polo 10' });
  await last.click();
  await expect(button(page, 'Edit Product')).toBeVisible();
  await page.goBack();
  await last.click();
  await button(page, 'Edit Product').click();
  await saveProduct(page, 'Polo 10');

  await expect(page.getByRole('columnheader', { name: 'Product' })).toHaveAttribute('aria-sort', 'descending');
  await expect(page.getByLabel('Search records')).toHaveValue('polo');
  await expect(last).toBeVisible();
  await expect(page.getByText('16–16 of 16')).toBeVisible();
});

test('only what nothing depends on can be deleted', async ({ page, computer }) => {
  const unused = await seedProduct(computer, 'Scarf', [{ quantity: 2 }]);
  const sold = await seedProduct(computer, 'Belt', [{ quantity: 2 }]);
  const [batch] = await computer.bridge.inventory.getStockBatches(sold.id);
  const unit = { productId: sold.id, skuId: sold.skus[0]?.id ?? '', productItemIds: batch?.productItemIds ?? [] };
  await computer.bridge.pos.completeSale({
    items: [{ ...unit, lineType: 'INVENTORY', unitPrice: 200, originalStockStatus: 'AVAILABLE', sellOverride: false }],
    cashier: 'Asha',
    paymentMode: 'CASH',
  });

  await signInAsAdministrator(page, computer, '/masters');
  await page.getByRole('region', { name: 'Categories' }).getByRole('button', { name: 'Manage' }).click();
  await button(page, 'Delete Apparel').click();
  await button(page, 'Delete').click();
  await expect(page.getByRole('dialog').getByRole('alert')).toHaveText(
    'This master cannot be deleted because it is used by 2 record(s). Deactivate it instead.',
  );
  await button(page, 'Deactivate Apparel').click();
  await expect(page.getByText('Apparel deactivated.')).toBeVisible();
  await button(page, 'New Category').click();
  await field(page, 'Category name').fill('Footwear');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog').getByRole('listitem')).toHaveText([/Apparel/, /Footwear/]);

  await openRoute(page, `/products/${sold.id}`);
  await button(page, 'Delete Product').click();
  await expect(page.getByRole('alert')).toContainText(/cannot be permanently deleted\..*Sales history exists\./);

  await openRoute(page, `/products/${unused.id}`);
  await expect(page.getByRole('heading', { name: 'Scarf' })).toBeVisible();
  await button(page, 'Delete Product').click();
  await expect(page.getByRole('alertdialog')).toContainText('Opening stock: 2 unit(s)');
  await button(page, 'Yes').click();
  await expect(page.getByText('Scarf and its unused opening stock were deleted.')).toBeVisible();
  await expect(page.locator('tbody tr')).toHaveText([/Belt/]);
});
