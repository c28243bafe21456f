/*
 * Times the owner's screens and the heavier reads while a scanner keeps scanning, so that each
 * step yields both the longest wait of a scan and the time the step itself took. Screens are
 * opened by timeOpening(), which goes back to the dashboard first, and reads go straight through
 * the bridge. All steps share one page and one scanner and are awaited one after another, because
 * two at once would blur whose work held up a scan.
 */
import type { Page } from '@playwright/test';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { DAY_MS } from '#common/local-date';
import { openRoute } from '#tests/support/sign-in';
import type { Figure } from '../figure.ts';
import { timePaint } from '../screens/painting.ts';
import { SEARCH_TEXTS } from '../shops/vocabulary.ts';
import { timeOnce } from '../timing.ts';
import type { Scanner } from './scanner.ts';

const TREE_ROW = '[role=treeitem]';
/**
 * Matches a child of main, but only while main holds no placeholder, loading state or skeleton at
 * any depth. The dashboard's own placeholder therefore cannot pass for the screen being opened.
 */
const ANY_LOADED_SCREEN = 'main:not(:has(app-placeholder-page, app-loading-state, .om-skeleton)) > *';

/** From a click on a link to the painted rows, starting at the dashboard. */
export async function timeOpening(page: Page, route: string, rows: string): Promise<number> {
  await openRoute(page, '/dashboard');
  // With the placeholder showing, the previous screen is gone, and its rows cannot be mistaken for
  // the new ones.
  await page.locator('app-placeholder-page').waitFor();
  // This function runs inside the page, where nothing of this module exists, so the address has to
  // come in as an argument. An address such as "#/inventory" changes only the fragment, so the
  // click does not reload the page.
  const follow = (href: string) => {
    const link = document.body.appendChild(Object.assign(document.createElement('a'), { href }));
    link.click();
    link.remove();
  };
  return timePaint(page, () => page.evaluate(follow, `#${route}`), rows);
}

/** The screens and reads whose work grows with the shop. */
export async function measureLongReads(scanner: Scanner, page: Page, bridge: DesktopBridge, barcode: string) {
  // Without a limit in done, the time until the rows are painted is still listed, but with no
  // target.
  const screen = (name: string, route: string, rows: string, done?: number) =>
    scanner.during(name, () => timeOpening(page, route, rows), { done });
  const read = (name: string, request: () => Promise<unknown>) => scanner.during(name, () => timeOnce(request));
  const [start, end] = [Date.now() - 365 * DAY_MS, Date.now()];
  const labelSearch = (name: string, text: string) => scanner.during(name, () => timeLabelSearch(page, text));

  // The order counts: both label searches type into the screen that the first entry leaves open,
  // and do not navigate there themselves.
  return [
    ...(await screen('Label search screen', '/barcode-center/search', TREE_ROW, 1000)),
    ...(await labelSearch('Label search for a word', SEARCH_TEXTS.common[0] ?? '')),
    ...(await labelSearch('Label search for a barcode', barcode)),
    ...(await screen('Label history', '/barcode-center/history', 'app-print-history td.om-code')),
    ...(await screen('Label queue', '/barcode-center/queue', TREE_ROW)),
    ...(await screen('Inventory screen', '/inventory', 'app-batch-table tr[tabindex]')),
    ...(await screen('Purchases list', '/purchases', 'app-purchases-page td .om-code')),
    ...(await read('Stock summary', () => bridge.inventory.getStockSummary())),
    ...(await read("A year's sales history", () =>
      Promise.all([bridge.pos.salesHistory({ start, end }), bridge.pos.cashSessionHistory(start, end)]),
    )),
  ];
}

/** It starts from a search that found nothing, so that the rows that show are its own. */
async function timeLabelSearch(page: Page, text: string): Promise<number> {
  const field = page.getByLabel('Search printed labels');
  const button = page.getByRole('search').getByRole('button', { name: 'Search', exact: true });
  await field.fill('no such label');
  await button.click();
  await page.locator(TREE_ROW).first().waitFor({ state: 'detached' });
  await field.fill(text);
  return timePaint(page, () => button.click(), TREE_ROW);
}

export async function measureOtherScreens(scanner: Scanner, page: Page, bridge: DesktopBridge): Promise<Figure[]> {
  // These look up real ids for the routes below, outside during(), so that their cost is in no
  // figure.
  const [product] = await bridge.products.search({ limit: 1 });
  const [supplier] = await bridge.suppliers.search({});
  const [purchase] = await bridge.purchases.search({ limit: 1 });
  const { rows: bills } = await bridge.pos.salesHistory({ start: Date.now() - 2 * DAY_MS, end: Date.now() });
  const template = await bridge.templates.getDefault('LABEL');
  // under('/products', 'new') gives "/products/new", and an empty parent gives top-level routes
  // such as "/pos".
  const under = (parent: string, ...names: string[]) => names.map((name) => `${parent}/${name}`);

  const routes = [
    ...under('', 'pos', 'sales', `sales/${bills[0]?.id}`, 'expenses', 'employees', 'masters', 'products', 'suppliers'),
    ...under('/products', 'new', `${product?.id}`, `${product?.id}/edit`, 'ai-opening-stock'),
    ...under('/suppliers', 'new', `${supplier?.id}`, `${supplier?.id}/edit`),
    ...under('/purchases', 'new', 'ai', `${purchase?.id}`),
    ...under('/settings', 'shop-profile', 'cloud-sync', 'database', 'users-roles', 'ai', 'pos', 'pos/shortcuts'),
    ...under('/settings/printing', 'printers', 'templates', `designer/${template?.id}`, 'calibration'),
    '/settings/printing/receipt-template',
  ];
  const figures: Figure[] = [];
  for (const route of routes) {
    // Replaces the first id in the route, so that a figure keeps its name from shop to shop: a
    // product's edit page becomes "/products/…/edit".
    const name = route.replace(/[\da-f-]{36}|template-\w+/, '…');
    figures.push(...(await scanner.during(name, () => timeOpening(page, route, ANY_LOADED_SCREEN))));
  }
  return figures;
}
