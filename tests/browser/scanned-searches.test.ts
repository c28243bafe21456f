import { expect, test } from '../support/application.ts';
import { button, field } from '../support/controls.ts';
import { manualRow } from '../support/sales.ts';
import { openRoute, signInAsAdministrator } from '../support/sign-in.ts';
import { StockRoom } from '../support/stock-room.ts';
import { Till } from '../support/till.ts';

test('a scan replaces the text of a search field, and presses no button', async ({ page, computer }) => {
  const room = await StockRoom.open(computer);
  const product = await room.product('Kurta');
  const [first, second] = await room.openingStock(product, 3);
  await room.printPendingLabels();
  const till = new Till(page);
  await signInAsAdministrator(page, computer, '/barcode-center/search');

  const searches = [
    [`/products/${product.id}?tab=variants`, /^Search model/],
    ['/barcode-center/search', 'Search printed labels'],
    ['/products', 'Search records'],
  ] as const;
  for (const [route, label] of searches) {
    await openRoute(page, route);
    await page.getByLabel(label).fill('kurta');
    for (const [item, halt] of [
      [first, 0],
      [second, 200],
    ] as const) {
      await till.burst(`${item?.barcode}\n`, { halt });
      await expect(page.getByLabel(label)).toHaveValue(item?.barcode ?? '');
    }
  }

  await computer.bridge.pos.openCashSession({ denominations: { total: 0 } });
  const sell = (price: number) =>
    computer.bridge.pos.completeSale({ items: [manualRow(price)], cashier: 'Asha', paymentMode: 'CASH' });
  const [bill, other] = [await sell(100), await sell(200)];
  await openRoute(page, '/sales');
  await expect(page.getByRole('row', { name: other.invoiceNumber })).toBeVisible();
  await page.getByLabel('Search bills').click();
  await till.burst(`${bill.invoiceNumber}\n`);
  await expect(page.getByRole('row', { name: other.invoiceNumber })).toBeHidden();
  await expect(page.getByRole('row', { name: bill.invoiceNumber })).toBeVisible();

  await openRoute(page, '/products');
  await page.getByLabel('Search records').fill(second?.barcode ?? '');
  await button(page, 'Activate / Deactivate').click();
  await expect(page.getByRole('cell', { name: 'Inactive' })).toBeVisible();
  await till.burst(`${first?.barcode}\n\n`);
  await expect(till.scanWarning).toBeVisible();
  await expect(page.getByRole('cell', { name: 'Inactive' })).toBeVisible();
  await expect(field(page, 'Search records')).toHaveValue(second?.barcode ?? '');
  expect(await computer.bridge.products.getById(product.id)).toMatchObject({ isActive: false });

  await button(page, 'New Product').click();
  await field(page, 'Purchase').fill('250');
  await till.burst(`${first?.barcode}\n`);
  await expect(till.scanWarning).toBeVisible();
  await expect(field(page, 'Purchase')).toHaveValue('250');
});
