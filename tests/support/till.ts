/*
 * Drives the point-of-sale page through Playwright, and prepares stock and cash sessions through
 * the computer's bridge. `openTill` opens a session if the current one is closed, signs in, and
 * hands back a `Till` once the status shows. The key and scan methods act on whatever has the
 * focus, so a test must keep the focus where the input belongs.
 */
import assert from 'node:assert/strict';
import { expect, type Page } from '@playwright/test';
import type { ProductInput } from '#common/catalogue/product';
import { firstSkuOf, seedProduct } from './catalogue-over-bridge.ts';
import type { Computer } from './computer.ts';
import { enterByHand, pressKeys, scan } from './keyboard.ts';
import { signInAsEmployee } from './sign-in.ts';
import { StockRoom } from './stock-room.ts';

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
  readonly missedScans;
  readonly payable;
  readonly status;
  readonly scanWarning;

  constructor(page: Page) {
    this.page = page;
    // Locators look the page up anew at each use, so they can be made before the till is drawn and
    // stay right as rows come and go.
    this.scanField = page.getByLabel('Barcode / Search');
    this.lines = page.getByRole('table').first().locator('tbody tr');
    // Missed scans sit in the foot of the same table, so `lines`, which takes body rows alone,
    // leaves them out.
    this.missedScans = page.getByRole('table').first().locator('tfoot tr td:nth-child(2)');
    this.payable = page.locator('app-bill-preview app-amount-display dd');
    this.status = page.getByRole('group', { name: 'POS status' });
    this.scanWarning = page.getByText('The scan was not taken.');
  }

  dialog(name: string | RegExp) {
    return this.page.getByRole('dialog', { name }).or(this.page.getByRole('alertdialog', { name }));
  }

  press(...keys: string[]): Promise<void> {
    return pressKeys(this.page, ...keys);
  }

  /** Types into whatever has the focus and presses Enter, as a scanner does. */
  enter(text = ''): Promise<void> {
    return this.burst(`${text}\n`);
  }

  burst(keys: string, options?: Parameters<typeof scan>[2]): Promise<void> {
    return scan(this.page, keys, options);
  }

  enterByHand(text: string): Promise<void> {
    return enterByHand(this.page.locator(':focus'), text);
  }

  /** Scans the units, and waits until each has its line. */
  async add(...units: ({ barcode: string } | undefined)[]): Promise<void> {
    await expect(this.scanField).toBeFocused();
    // Counted before the first scan: with 3 lines there and two units, the wait below is for 5. A
    // scan that is missed or gets no line of its own makes that wait time out.
    const before = await this.lines.count();
    for (const unit of units) {
      await this.enter(unit?.barcode);
    }
    await expect(this.lines).toHaveCount(before + units.length);
  }

  async leaveOffMissed(): Promise<void> {
    const buttons = this.page.getByRole('button', { name: 'Leave off' });
    // Counted afresh each round, since a click is expected to take its button away. With no button
    // there, the loop ends at once.
    while ((await buttons.count()) > 0) {
      await buttons.first().click();
    }
  }

  async payExactCash(): Promise<void> {
    await this.press('Space', 'Enter', 'Space');
    // Waits for the paid bill to leave the table, so that a following `add` does not count its
    // lines.
    await expect(this.lines).toHaveCount(0);
  }
}

export async function openTill(page: Page, computer: Computer, role: Parameters<typeof signInAsEmployee>[2] = 'ADMIN') {
  // Done through the bridge before sign-in, so that the page finds the session open. One that is
  // already open is kept, with its own amount.
  if ((await computer.bridge.pos.getCashSession()).status === 'CLOSED') {
    await computer.bridge.pos.openCashSession({ denominations: { total: 1000 } });
  }
  await signInAsEmployee(page, computer, role, '/pos', String(role));
  const till = new Till(page);
  await expect(till.status).toContainText(role === 'BILLING' ? 'No Cash Drawer' : 'Shift OPEN');
  return till;
}

export async function billsOf({ bridge }: Computer) {
  return (await bridge.pos.salesHistory({ status: 'ALL' })).rows;
}

/** The code that all units of the shop's only batch share once their labels are lost. */
export async function replacementLabel(computer: Computer): Promise<string> {
  const { inventory } = computer.bridge;
  await (await StockRoom.open(computer)).printPendingLabels();
  const [batch] = await inventory.getStockBatches();
  assert.ok(batch);
  // The call takes the cost as `purchasePrice`, while the batch carries it as `purchaseCost`.
  return (await inventory.replaceLostLabels({ ...batch, purchasePrice: batch.purchaseCost, copies: 1 })).scanCode;
}
