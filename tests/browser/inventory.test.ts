import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../support/application.ts';
import { signInAsAdministrator, signInAsEmployee } from '../support/sign-in.ts';
import { StockRoom } from '../support/stock-room.ts';
import { Till } from '../support/till.ts';

function batchRows(page: Page): Locator {
  return page.getByRole('table', { name: 'Stock batches' }).locator('tr[tabindex]');
}

function fact(place: Locator, label: string): Locator {
  return place.locator(`dt:text-is("${label}") + dd`);
}

async function openBatch(page: Page, searchText?: string): Promise<Locator> {
  if (searchText) {
    await page.getByRole('searchbox').fill(searchText);
  }
  await expect(batchRows(page)).toHaveCount(1);
  await batchRows(page).press('Enter');
  return page.locator('app-drawer').getByRole('dialog');
}

function scan(page: Page, ...items: ({ barcode: string } | undefined)[]): Promise<void> {
  return new Till(page).burst(items.map((item) => `${item?.barcode}\n`).join(''));
}

test('a scanned item is adjusted and another corrected, but not by a read-only role', async ({ computer, page }) => {
  const room = await StockRoom.open(computer);
  const [first, second, third] = await room.openingStock(await room.product('Kurta', { sizes: ['M', 'XL'] }), 5);
  await signInAsAdministrator(page, computer, '/inventory');

  const drawer = await openBatch(page, first?.barcode);
  await drawer.getByRole('button', { name: 'Adjust Item' }).click();
  await page.getByLabel('Move To').selectOption('DAMAGED');
  await page.getByRole('button', { name: 'Confirm Adjustment' }).click();
  await expect(drawer).toContainText(`${first?.barcode} moved from AVAILABLE to DAMAGED.`);
  await expect(fact(drawer, 'Available')).toHaveText('4');
  await expect(drawer).toContainText('Low Stock');
  await expect(drawer.getByRole('listitem').first()).toContainText(/ADJUSTMENT.*-1/);
  await expect(drawer.getByRole('button', { name: 'Adjust Item' })).toBeDisabled();
  await page.keyboard.press('Escape');

  await openBatch(page, second?.barcode);
  await drawer.getByRole('button', { name: 'Correct Item' }).click();
  await page.getByLabel('Correct Variant').selectOption({ label: 'XL' });
  await page.getByLabel('Reason').fill('Tagged as M');
  await page.getByRole('button', { name: 'Confirm Correction' }).click();
  await expect(page.getByText(`${second?.barcode} corrected from M to XL. Barcode retained.`)).toBeVisible();
  await expect(batchRows(page).getByRole('cell').nth(4)).toHaveText('XL');

  await signInAsEmployee(page, computer, { permissions: { 'screen.inventory.list': 'READ' } }, '/inventory');
  await openBatch(page, third?.barcode);
  await expect(fact(drawer, 'Status')).toHaveText('AVAILABLE');
  for (const name of ['Adjust Item', 'Correct Item', 'Delete Item', 'Bulk Move', 'Stocktake']) {
    await expect(drawer.getByRole('button', { name })).toBeDisabled();
  }
});

test('one garment after the other is scanned and looked at', async ({ computer, page }) => {
  const room = await StockRoom.open(computer);
  const [kurta] = await room.openingStock(await room.product('Kurta'), 1);
  const [cap] = await room.openingStock(await room.product('Cap'), 1);
  await signInAsAdministrator(page, computer, '/inventory');
  for (const [item, name] of [
    [kurta, 'Kurta'],
    [cap, 'Cap'],
  ] as const) {
    await scan(page, item);
    await expect(batchRows(page)).toContainText(name);
    await expect(await openBatch(page)).toContainText(name);
    await page.keyboard.press('Escape');
  }
});

test('a stocktake takes scans without a pause and settles its differences', async ({ computer, page }) => {
  const room = await StockRoom.open(computer);
  const [first, second, third, missing, damaged] = await room.openingStock(await room.product('Kurta'), 5);
  await computer.bridge.inventory.createAdjustment({ productItemId: damaged?.id ?? '', targetStatus: 'DAMAGED' });
  await signInAsAdministrator(page, computer, '/inventory');

  const drawer = await openBatch(page);
  await drawer.getByRole('button', { name: 'Stocktake' }).click();
  const dialog = page.getByRole('dialog', { name: 'Stocktake' });
  await dialog.getByRole('button', { name: 'Start Stocktake' }).click();
  await expect(dialog.getByLabel('Scan barcode')).toBeFocused();
  await scan(page, first, second, second);
  await expect(dialog.getByRole('alert')).toContainText('already');
  await expect(dialog.getByLabel('Scan barcode')).toHaveValue(second?.barcode ?? '');
  await page.keyboard.press('Escape');
  await scan(page, third);
  await dialog.getByRole('button', { name: 'Cancel Stocktake' }).focus();
  await scan(page, damaged);
  await expect(dialog.getByText('REFUSED', { exact: true })).toBeVisible();

  await dialog.getByRole('button', { name: 'Review Stocktake' }).click();
  await expect(dialog.locator('app-stat strong')).toHaveText(['3', '1', '1']);
  await dialog.getByLabel(`Resolution of ${missing?.barcode}`).selectOption('Mark Lost');
  await dialog.getByLabel(`Resolution of ${damaged?.barcode}`).selectOption('Restore to Available');
  await dialog.getByRole('button', { name: 'Review Confirmation' }).click();
  await dialog.getByRole('button', { name: 'Confirm Stocktake' }).click();

  await expect(drawer).toContainText('STK000001 completed successfully.');
  const [batch] = await computer.bridge.inventory.getStockBatches();
  expect(batch).toMatchObject({ availableQuantity: 4, lostQuantity: 1, damagedQuantity: 0 });
});

test('lost labels are replaced by one shared code, which a bulk move refuses', async ({ computer, page }) => {
  const room = await StockRoom.open(computer);
  const [first, second] = await room.openingStock(await room.product('Kurta'), 8);
  await room.printPendingLabels();
  await signInAsAdministrator(page, computer, '/inventory');

  const drawer = await openBatch(page);
  await drawer.getByRole('button', { name: 'Replace Lost Label' }).click();
  await page.getByRole('button', { name: 'Original Barcode Unknown' }).click();
  await page.getByLabel('Number of Lost Labels').fill('6');
  await page.getByRole('button', { name: 'Print Shared Replacement' }).click();
  await expect(drawer).toContainText('6 shared replacement labels printed. Inventory quantity was not changed.');
  const replacements = room.printedBarcodes().slice(8);
  const barcode = replacements[0] ?? '';
  expect(replacements).toEqual(Array(6).fill(barcode));
  await expect(page.getByText(`Shared Barcode: ${barcode}`)).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(fact(drawer, 'Available')).toHaveText('8');

  await drawer.getByRole('button', { name: 'Bulk Move' }).click();
  await page.getByRole('button', { name: 'Scan Printed Items' }).click();
  await expect(page.getByLabel('Scan or enter barcode')).toBeFocused();
  await scan(page, first, { barcode });
  await expect(page.getByText('Shared label detected.')).toBeVisible();
  await page.getByLabel('Move To').focus();
  await scan(page, second);
  await page.getByRole('button', { name: 'Review Move' }).click();
  await page.getByRole('button', { name: 'Confirm Move' }).click();
  await expect(drawer).toContainText('2 physical items moved to DAMAGED.');
  await expect(fact(drawer, 'Available')).toHaveText('6');
});
