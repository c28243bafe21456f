import { expect, type Page } from '@playwright/test';
import type { ProductInput } from '#common/catalogue/product';
import { firstSkuOf, seedProduct } from './catalogue-over-bridge.ts';
import type { Computer } from './computer.ts';

/** Stocks a product through the bridge, and answers its units, oldest first. */
export async function stockUnits(
  computer: Computer,
  productName: string,
  sellingPrice: number,
  quantity = 2,
  fields: Partial<ProductInput> = {},
) {
  const product = await seedProduct(computer, productName, [{ quantity, purchasePrice: 1, sellingPrice }], fields);
  return computer.bridge.pos.getAvailableProductItems(firstSkuOf(product).id);
}

/** The till's screen, worked as a cashier works it. */
export class Till {
  readonly page: Page;
  readonly scanField;
  readonly lines;
  readonly payable;
  readonly status;

  constructor(page: Page) {
    this.page = page;
    this.scanField = page.getByLabel('Barcode / Search');
    this.lines = page.getByRole('table').first().locator('tbody tr');
    this.payable = page.locator('app-bill-preview app-amount-display dd');
    this.status = page.getByRole('group', { name: 'POS status' });
  }

  dialog(name: string | RegExp) {
    return this.page.getByRole('dialog', { name }).or(this.page.getByRole('alertdialog', { name }));
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) {
      await this.page.keyboard.press(key);
    }
  }

  /** Types into whatever has the focus and presses Enter, as a scanner does. */
  async enter(text: string | undefined): Promise<void> {
    await this.page.keyboard.type(text ?? '');
    await this.press('Enter');
  }

  /** Scans the units, and waits until each has its line. */
  async add(...units: ({ barcode: string } | undefined)[]): Promise<void> {
    await expect(this.scanField).toBeFocused();
    const before = await this.lines.count();
    for (const unit of units) {
      await this.enter(unit?.barcode);
    }
    await expect(this.lines).toHaveCount(before + units.length);
  }

  async payExactCash(): Promise<void> {
    await this.press('Space', 'Enter', 'Space');
    await expect(this.lines).toHaveCount(0);
  }
}
