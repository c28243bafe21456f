import type { Page } from '@playwright/test';
import { expect, test } from '../support/application.ts';
import type { Computer } from '../support/computer.ts';
import { delayAnswers } from '../support/held-answers.ts';
import { setUpComputer } from '../support/sign-in.ts';
import { billsOf, openTill, stockUnits, type Till } from '../support/till.ts';

/** `ORMIDA_TILL_SCRIPTS=50` plays fifty. */
const SCRIPTS = Number(process.env['ORMIDA_TILL_SCRIPTS'] ?? 2);
const FIRST_SEED = Number(process.env['ORMIDA_TILL_SEED'] ?? 1);
const ACTIONS = 18;
const LATEST_ANSWER_MS = 1500;
/** At this pace every answer is in before the next key. */
const UNHURRIED_MS = 120;
const MANY = ['Cap', 'Sock', 'Belt'];
const SINGLE = ['Silk Saree', 'Wool Shawl', 'Kurta', 'Lehenga'];
const SHIRTS = ['Polo Blue', 'Polo Red'];
/** Typed whether or not the payment has opened. */
const CASH = [...'90000'];
const MAKERS_TAGS = ['LP511-32-IND', '8907654321098'];

interface OpenBill {
  discountValue: number;
  items: { quantity: number; productName: string }[];
  missedScans: { text: string }[];
}

interface Shop {
  barcodes: Map<string, string>;
  /** The calm run chooses the tab to click. A cashier clicks a bill that is on the screen, and not a place on it. */
  tabTitle: (choose: () => Promise<string>) => Promise<string>;
}

type Action = (till: Till, shop: Shop) => Promise<void>;

const press =
  (...keys: string[]): Action =>
  (till) =>
    till.press(...keys);
const scan =
  (name: string): Action =>
  (till, { barcodes }) =>
    till.enter(barcodes.get(name));
const clickTab =
  (position: number): Action =>
  async ({ page }, { tabTitle }) => {
    const tabs = page.getByRole('tab');
    const title = await tabTitle(async () => {
      const tab = tabs.nth(position % (await tabs.count()));
      return (await tab.getAttribute('title')) ?? '';
    });
    // A dialog may lie over it.
    await page.getByTitle(title, { exact: true }).click({ force: true });
  };

/** Chance that falls the same way for the same seed. */
function diceOf(seed: number) {
  let state = seed * 7919 + 1;
  return (limit: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return Math.floor((state / 2_147_483_647) * limit);
  };
}

function scriptOf(seed: number): Action[] {
  const dice = diceOf(seed);
  const singles = [...SINGLE];
  const scanNext = (): Action => scan(dice(2) ? (singles.pop() ?? 'Cap') : (MANY[dice(MANY.length)] ?? 'Cap'));
  const digit = () => String(2 + dice(4));
  const gestures: (() => Action)[] = [
    scanNext,
    scanNext,
    scanNext,
    scanNext,
    () => press('F5', digit(), 'Enter'),
    () => press('F5', digit(), 'Control+t'),
    () => press('F5', digit(), 'F12', 'F12'),
    () => press('+', '+', '-'),
    () => press('ArrowUp', '+'),
    () => press('Tab', digit(), 'F1'),
    () => press('Delete', 'Enter'),
    () => press('F12', 'H', 'e', 'm', 'Enter', '1', 'Enter', '5', '0', '0', 'Enter', 'F12'),
    () => press('F6', digit(), 'Enter'),
    () => press('Control+Tab'),
    () => press('Control+1'),
    () => press('p', 'o', 'l', 'o', 'ArrowDown', 'Enter'),
    () => press('Space', 'Enter', ...CASH, 'Space'),
    () => press('Space', 'Enter', ...CASH, 'Space'),
    () => press('Space', 'Delete', 'Enter', ...CASH, 'Space'),
    () => (till) => till.enter(MAKERS_TAGS[dice(2)]),
    () => async (till, shop) => {
      await till.press('F12');
      await scanNext()(till, shop);
      await till.press('F12');
    },
    () => clickTab(dice(3)),
    () => clickTab(dice(3)),
    () =>
      async (till, { barcodes }) => {
        await till.enter(barcodes.get('Cap'));
        await till.page
          .getByRole('group', { name: 'POS actions' })
          .getByRole('button', { name: 'Remove' })
          .click({ force: true });
        await till.press('Enter');
      },
  ];
  return Array.from({ length: ACTIONS }, () => (gestures[dice(gestures.length)] ?? scanNext)());
}

async function stockShop(computer: Computer): Promise<Map<string, string>> {
  await setUpComputer(computer);
  const barcodes = new Map<string, string>();
  for (const [position, name] of [...MANY, ...SHIRTS, ...SINGLE].entries()) {
    const mode = SINGLE.includes(name) ? 'PER_ITEM' : 'PER_SKU';
    // Enough of each: a refused quantity holds back the payment, and with it the keys that were typed ahead.
    const [unit] = await stockUnits(computer, name, 100 + position * 10, 99, { barcodeMode: mode });
    barcodes.set(name, unit?.barcode ?? '');
  }
  return barcodes;
}

/** The booked bills in their order, and then the open ones. */
async function outcomeOf(page: Page, computer: Computer, barcodes: Map<string, string>) {
  const names = new Map([...barcodes].map(([name, barcode]) => [barcode, name]));
  const booked = (await billsOf(computer)).toSorted((one, other) =>
    one.invoice_number.localeCompare(other.invoice_number),
  );
  const details = await Promise.all(booked.map(({ id }) => computer.bridge.pos.getSale(id)));
  const open = await page.evaluate(
    (): OpenBill[] => JSON.parse(localStorage.getItem('ormida.pos.workspace.v2') ?? '').sessions,
  );
  return {
    booked: details.map(({ sale, items }) => [
      sale.grand_total,
      ...items.map((line) => `${line.quantity} ${line.product_name}`).toSorted(),
    ]),
    open: open.map(({ discountValue, items, missedScans }) => [
      discountValue,
      ...items.map((line) => `${line.quantity} ${line.productName}`),
      ...missedScans.map(({ text }) => names.get(text) ?? text),
    ]),
  };
}

interface Pace extends Pick<Shop, 'tabTitle'> {
  pauseMs: number;
  delayMs: () => number;
}

async function play(page: Page, computer: Computer, script: Action[], { pauseMs, delayMs, tabTitle }: Pace) {
  const barcodes = await stockShop(computer);
  const startDelay = await delayAnswers(page, delayMs);
  const till = await openTill(page, computer);
  startDelay();
  for (const action of script) {
    await action(till, { barcodes, tabTitle });
    await page.waitForTimeout(pauseMs);
  }
  return barcodes;
}

for (const seed of Array.from({ length: SCRIPTS }, (_, position) => FIRST_SEED + position)) {
  test(`the same keys and clicks make the same bills, however late the answers: script ${seed}`, async ({
    page,
    computer,
    browser,
    newComputer,
  }) => {
    const dice = diceOf(seed);
    const titles: string[] = [];
    const calm: Pace = {
      pauseMs: UNHURRIED_MS,
      delayMs: () => 0,
      tabTitle: async (choose) => {
        titles.push(await choose());
        return titles.at(-1) ?? '';
      },
    };
    const hurried: Pace = {
      pauseMs: 0,
      delayMs: () => dice(LATEST_ANSWER_MS),
      tabTitle: async () => titles.shift() ?? '',
    };

    const [otherPage, otherComputer] = [await browser.newPage(), await newComputer().start()];
    const otherBarcodes = await play(otherPage, otherComputer, scriptOf(seed), calm);
    // A search waits for a pause in the typing.
    await otherPage.waitForTimeout(1000);
    const expected = await outcomeOf(otherPage, otherComputer, otherBarcodes);
    await otherPage.close();

    const barcodes = await play(page, computer, scriptOf(seed), hurried);
    await expect.poll(() => outcomeOf(page, computer, barcodes), { timeout: 60_000 }).toEqual(expected);
  });
}
