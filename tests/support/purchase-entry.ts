/*
 * Fills in a supplier purchase in the browser and confirms it; the header and the lines go in
 * first, because confirming ends on the details page.
 */
import { expect, type Page } from '@playwright/test';
import { button } from './controls.ts';
import { enterByHand } from './keyboard.ts';

export async function enterHeader(page: Page, supplierName: string, invoiceNumber: string): Promise<void> {
  const supplier = page.getByLabel('Supplier', { exact: true });
  await supplier.click();
  await supplier.fill(supplierName);
  // Clicking the option makes the choice; the text before it is just typed in.
  await page.locator('nz-option-item', { hasText: supplierName }).click();
  await page.getByLabel('Supplier Invoice No.').fill(invoiceNumber);
}

/** Adds a line by the keyboard, and types the given values into it. */
export async function addLine(page: Page, productName: string, values: Record<string, string> = {}) {
  await enterByHand(page.getByLabel('Add product'), productName);
  const line = page.locator('tbody[appSheetLine]', { hasText: productName });
  await expect(line).toBeVisible();
  await page.keyboard.press('Escape');
  for (const [label, value] of Object.entries(values)) {
    // An exact label keeps "Price" from also matching a longer label that contains it.
    await line.getByLabel(label, { exact: true }).fill(value);
  }
  return line;
}

export async function reviewAndConfirm(page: Page): Promise<void> {
  await button(page, 'Review Purchase').click();
  // A locator that matches several buttons would make the click fail, hence the first.
  await button(page, 'Confirm Purchase').first().click();
  await expect(page.locator('app-purchase-details-page')).toContainText('VERIFIED');
}
