import type { Page } from '@playwright/test';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { Product } from '#common/catalogue/product';
import { localDate } from '#common/local-date';
import { openRoute } from '#tests/support/sign-in';
import type { Figure } from '../figure.ts';
import { timeTyping } from './painting.ts';

const LINES = 200;
const QUANTITIES = ['12', '240', '36', '480', '60', '72', '144', '96', '108', '24', '360', '18'];

const TARGETS = [{ under: 50 }];

export async function measurePurchase(page: Page, bridge: DesktopBridge, products: Product[]): Promise<Figure[]> {
  const samples = await typeInPurchase(page, await saveDraft(bridge, products.slice(0, LINES)));
  return [{ name: 'Typing in a purchase of 200 lines', samples, targets: TARGETS }];
}

export async function measureReview(page: Page, products: Product[]): Promise<Figure[]> {
  const samples = await typeInReview(page, products.slice(0, LINES));
  return [{ name: 'Typing in a review of 200 lines', samples, targets: TARGETS }];
}

async function typeInReview(page: Page, products: Product[]): Promise<number[]> {
  const bill = products.map(({ productName }, index) => `${index + 1},${productName},2,150`).join('\n');
  await openRoute(page, '/purchases/ai');
  await page
    .locator('app-ai-purchase-page > input')
    .setInputFiles({ name: 'bill.csv', mimeType: 'text/csv', buffer: Buffer.from(bill) });
  await page.getByRole('button', { name: 'Process bill' }).click();
  await page.getByText(`${LINES} supplier lines`).waitFor();
  await page
    .getByLabel(/^Edit Quantity for/)
    .first()
    .click();
  return timeTyping(page.getByLabel(/^Quantity for/), QUANTITIES);
}

async function typeInPurchase(page: Page, purchaseId: string): Promise<number[]> {
  await openRoute(page, `/purchases/${purchaseId}/edit`);
  await page
    .locator('tbody[appSheetLine]')
    .nth(LINES - 1)
    .waitFor({ state: 'attached' });
  return timeTyping(page.locator('input[aria-label="Quantity"]:enabled').first(), QUANTITIES);
}

async function saveDraft({ purchases, suppliers }: DesktopBridge, products: Product[]): Promise<string> {
  const { id: supplierId, supplierName } = await suppliers.create({ supplierName: 'Long Bill Traders' });
  const items = products.flatMap(({ productName, skus }) =>
    skus.slice(0, 1).map(({ id, purchasePrice, sellingPrice, mrp }) => {
      return { productName, productSkuId: id, quantity: 2, purchasePrice, sellingPrice, mrp };
    }),
  );
  return (await purchases.save({ supplierId, supplierName, purchaseDate: localDate(Date.now()), items })).id;
}
