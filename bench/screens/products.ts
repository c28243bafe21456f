import assert from 'node:assert/strict';
import type { Page } from '@playwright/test';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { Product } from '#common/catalogue/product';
import type { WithBridge } from '#tests/support/application';
import type { Figure } from '../figure.ts';
import { SEARCH_TEXTS } from '../shops/vocabulary.ts';
import { menuLink, timePaint, timeTyping } from './painting.ts';

const VISITS = 7;
const GRID_ROWS = 2000;
const SORTED_COLUMNS = ['Product', 'Code', 'Variants', 'Selling'];
const PRODUCT_CELL = 'app-products-page td.om-strong';

/** Each product is opened while the list still reads its stock counts. */
export async function measureProducts(page: Page): Promise<Figure[]> {
  const lists: number[] = [];
  const details: number[] = [];
  for (let visit = 0; visit < VISITS; visit += 1) {
    lists.push(await timePaint(page, () => menuLink(page, '/products').click(), PRODUCT_CELL));
    const cell = page.locator(PRODUCT_CELL).nth(visit);
    details.push(await timePaint(page, () => cell.click(), 'app-product-details-page app-tabs'));
  }
  return [
    { name: 'Products list, until its rows show', samples: lists, targets: [{ under: 500 }] },
    { name: "A product's details", samples: details, targets: [{ under: 300 }] },
  ];
}

/** The core lists 500 products at most, so the page is handed a longer list. */
export async function measureGrid(page: Page, products: Product[]): Promise<Figure[]> {
  await page.evaluate((json) => {
    const api = (globalThis as WithBridge).ormidaDesktop.products;
    const { search } = api;
    api.search = async (input) => (input?.query ? search(input) : JSON.parse(json));
  }, JSON.stringify(products));
  await menuLink(page, '/products').click();
  await page.getByText(/^First 2,?000 records$/).waitFor();

  const sorts: number[] = [];
  for (const name of SORTED_COLUMNS.flatMap((column) => [column, column])) {
    const header = page.locator('th').getByRole('button', { name, exact: true });
    sorts.push(await timePaint(page, () => header.click()));
  }
  const keystrokes = await timeTyping(page.getByLabel('Search records'), SEARCH_TEXTS.common);
  return [
    { name: 'Grid of 2,000 rows, sort', samples: sorts, targets: [{ under: 100 }] },
    { name: 'Grid of 2,000 rows, search keystroke', samples: keystrokes, targets: [{ under: 100 }] },
  ];
}

export async function productsForGrid({ masters, products }: DesktopBridge): Promise<Product[]> {
  const brands = await masters.search({ masterType: 'BRAND' });
  const found = await Promise.all(brands.map(({ id }) => products.search({ brandId: id, limit: 500 })));
  assert.ok(found.flat().length >= GRID_ROWS);
  return found.flat().slice(0, GRID_ROWS);
}
