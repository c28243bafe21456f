import { expect, test } from '../support/application.ts';
import { button, field } from '../support/controls.ts';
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

  await button(page, 'Activate / Deactivate').click();
  await expect(page.getByRole('cell', { name: 'Inactive' })).toBeVisible();
  await till.burst(`${first?.barcode}\n\n`);
  await expect(till.scanWarning).toBeVisible();
  await expect(page.getByRole('cell', { name: 'Inactive' })).toBeVisible();
  await expect(field(page, 'Search records')).toHaveValue(second?.barcode ?? '');
  expect(await computer.bridge.products.getById(product.id)).toMatchObject({ isActive: false });
});
