import assert from 'node:assert/strict';
import { expect, type Page } from '@playwright/test';
import type { ProductInput } from '#common/catalogue/product';
import { firstSkuOf, seedProduct } from './catalogue-over-bridge.ts';
import type { Computer } from './computer.ts';
import { signInAsEmployee } from './sign-in.ts';
import { StockRoom } from './stock-room.ts';

/** From one key to the next. What comes faster is a scanner's. */
export const FINGER_MS = 60;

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
    this.scanField = page.getByLabel('Barcode / Search');
    this.lines = page.getByRole('table').first().locator('tbody tr');
    this.missedScans = page.getByRole('table').first().locator('tfoot tr td:nth-child(2)');
    this.payable = page.locator('app-bill-preview app-amount-display dd');
    this.status = page.getByRole('group', { name: 'POS status' });
    this.scanWarning = page.getByText('The scan was not taken.');
  }

  dialog(name: string | RegExp) {
    return this.page.getByRole('dialog', { name }).or(this.page.getByRole('alertdialog', { name }));
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) {
      await this.page.keyboard.press(key, { delay: FINGER_MS });
    }
  }

  /** Types into whatever has the focus and presses Enter, as a scanner does. */
  enter(text = ''): Promise<void> {
    return this.burst(`${text}\n`);
  }

  /** Like `enter`, at a fast typist's pace, which a dialog does not take for a scan. */
  async enterByHand(text: string): Promise<void> {
    await this.page.keyboard.type(text, { delay: FINGER_MS });
    await this.press('Enter');
  }

  /**
   * Sends the keys without waiting for the page and with a scanner's times on them, however loaded the machine is. The
   * scanner may halt for a moment after its second character.
   */
  async burst(text: string, { autoRepeat = false, halt = 0 } = {}): Promise<void> {
    const browser = await this.page.context().newCDPSession(this.page);
    const start = Date.now();
    const presses = [...text].flatMap((character, position) => {
      const key =
        character === '\n'
          ? { key: 'Enter', windowsVirtualKeyCode: 13, text: '\r' }
          : { key: character, text: character };
      const event = {
        ...key,
        timestamp: (start + position + (position < 2 ? 0 : halt)) / 1000,
        autoRepeat: autoRepeat && position > 0 && character !== '\n',
      };
      return (['keyDown', 'keyUp'] as const).map((type) => browser.send('Input.dispatchKeyEvent', { ...event, type }));
    });
    await Promise.all(presses);
    await browser.detach();
    await this.page.waitForTimeout(FINGER_MS);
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

export async function openTill(page: Page, computer: Computer, role: Parameters<typeof signInAsEmployee>[2] = 'ADMIN') {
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
  return (await inventory.replaceLostLabels({ ...batch, purchasePrice: batch.purchaseCost, copies: 1 })).scanCode;
}
