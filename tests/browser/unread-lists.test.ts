import { expect, test } from '../support/application.ts';
import { seedProduct } from '../support/catalogue-over-bridge.ts';
import { button } from '../support/controls.ts';
import { holdAnswers } from '../support/held-answers.ts';
import { startShopNetwork } from '../support/network.ts';
import { hireWithLogin, openRoute, OWNER, signInAsAdministrator } from '../support/sign-in.ts';

const LISTS = [
  ['/suppliers', 'suppliers:search', 'No suppliers found', 'Retry', 'Surat Weaves'],
  ['/purchases', 'purchases:search', 'No purchases', 'Retry', 'PUR000001'],
  ['/products', 'products:search', 'No products found', 'Refresh', 'Belt'],
  ['/inventory', 'inventory:get-stock-batches', /No inventory|Total stock/, 'Refresh', 'Belt'],
] as const;

test('a list that could not be read does not pass for an empty one, and can be read again', async ({
  page,
  computer,
  expectedErrors,
}) => {
  expectedErrors.push(/Load failed/);
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer);
  await seedProduct(computer, 'Belt', [{ quantity: 1 }]);
  const { id: supplierId } = await computer.bridge.suppliers.create({ supplierName: 'Surat Weaves' });
  await computer.bridge.purchases.save({ supplierId, purchaseDate: '2026-03-31', items: [] });

  for (const [route, channel, denial, again, entry] of LISTS) {
    const answered = answerTo(channel);
    await openRoute(page, route);
    (await answered)('No answer.');
    await expect(page.getByText('No answer.')).toBeVisible();
    await expect(page.getByText(denial)).toBeHidden();
    await button(page, again).click();
    await expect(page.getByText(entry).first()).toBeVisible();
  }
});

test('what a counter could not read is there once the Main / Host is back', async ({
  context,
  computer: host,
  newComputer,
  expectedErrors,
}) => {
  expectedErrors.push(/Cannot reach Main \/ Host/);
  const counter = newComputer();
  await startShopNetwork(host, counter);
  await host.bridge.employee.createBootstrapAdmin(OWNER);
  const { id: productId } = await seedProduct(host, 'Belt', [{ quantity: 1 }]);
  const { id: supplierId } = await host.bridge.suppliers.create({ supplierName: 'Surat Weaves' });
  const { id: purchaseId } = await host.bridge.purchases.save({ supplierId, purchaseDate: '2026-03-31', items: [] });
  await hireWithLogin(host, 'CASHIER');
  const entries = {
    '/employees': 'Ravi',
    '/products': 'Belt',
    [`/products/${productId}`]: 'Belt',
    [`/products/${productId}/edit`]: 'Product Information',
    '/inventory': 'Belt',
    '/suppliers': 'Surat Weaves',
    [`/suppliers/${supplierId}`]: 'Surat Weaves',
    '/purchases': 'PUR000001',
    [`/purchases/${purchaseId}`]: 'PUR000001',
    '/purchases/new': 'Purchase Items',
    '/settings/users-roles': 'Cashier & Billing',
    '/pos': 'Shift CLOSED',
  };
  const windows = await Promise.all(
    Object.entries(entries).map(async ([route, entry]) => ({ page: await context.newPage(), route, entry })),
  );
  for (const { page } of windows) {
    await signInAsAdministrator(page, counter);
  }

  await host.stop();
  for (const { page, route } of windows) {
    await openRoute(page, route);
    await expect(page.getByText('Cannot reach Main / Host.').first()).toBeVisible();
  }
  await host.start();
  for (const { page, entry } of windows) {
    await expect(page.getByText(entry).first()).toBeVisible({ timeout: 45_000 });
    await expect(page.getByText('Cannot reach Main / Host.')).toBeHidden();
  }
});
