import { AxeBuilder } from '@axe-core/playwright';
import type { Page } from '@playwright/test';
import { expect, test } from '../support/application.ts';
import { openShowroom } from '../support/showroom.ts';
import { openRoute, OWNER, signInAsAdministrator } from '../support/sign-in.ts';

type Showroom = Awaited<ReturnType<typeof openShowroom>>;

const AREAS: Record<string, (shop: Showroom, templateId?: string) => string[]> = {
  selling: ({ exchangedSale }) => ['/pos', '/sales', `/sales/${exchangedSale.invoiceId}`, '/expenses', '/employees'],
  catalogue: ({ products: { shirt }, supplier }) => [
    '/masters',
    ...['', '/new', `/${shirt.id}`, `/${shirt.id}/edit`].map((rest) => `/products${rest}`),
    ...['', '/new', `/${supplier.id}`, `/${supplier.id}/edit`].map((rest) => `/suppliers${rest}`),
  ],
  stock: ({ verifiedPurchase: verified, draftPurchase: draft }) => [
    '/inventory',
    '/products/ai-opening-stock',
    ...['queue', 'search', 'history'].map((tab) => `/barcode-center/${tab}`),
    ...['', '/ai', `/${verified.id}`, `/${draft.id}/review`, `/${draft.id}/edit`, '/new'].map(
      (rest) => `/purchases${rest}`,
    ),
  ],
  settings: () =>
    ['shop-profile', 'cloud-sync', 'database', 'users-roles', 'ai', 'pos', 'pos/shortcuts'].map(
      (name) => `/settings/${name}`,
    ),
  printing: (_, templateId) =>
    ['printers', 'templates', `designer/${templateId}`, 'calibration', 'receipt-template'].map(
      (name) => `/settings/printing/${name}`,
    ),
  frame: () => ['/customers', '/reports', '/access-denied'],
};

async function faultsIn(page: Page, theme: string): Promise<string[]> {
  const misfits = await page.evaluate((chosen) => {
    document.body.className = document.body.className.replace(/om-theme-\w+/, `om-theme-${chosen}`);
    // Contrast is judged on the final colours.
    document
      .getAnimations()
      .filter((animation) => animation.effect?.getComputedTiming().iterations !== Infinity)
      .forEach((animation) => animation.finish());
    const tooWide = [...document.querySelectorAll('html, main, .om-page')]
      .filter((frame) => frame.scrollWidth > frame.clientWidth)
      .map((frame) => `${frame.localName} scrolls sideways`);
    const cutOff = [...document.querySelectorAll('.om-card')]
      .filter((card) => getComputedStyle(card).overflowY === 'clip' && card.scrollHeight > card.clientHeight + 1)
      .map((card) => `the card "${card.querySelector('h2')?.textContent}" is cut off and does not scroll`);
    const cutFigures = [...document.querySelectorAll<HTMLElement>('td.om-num')]
      .filter((cell) => cell.scrollWidth > cell.clientWidth)
      .map((cell) => `${cell.innerText} does not fit its column`);
    const keptSecrets = [
      ...document.querySelectorAll('input[type="password"]:not([autocomplete="one-time-code"])'),
    ].map((field) => `the browser offers to save what is typed into ${field.outerHTML}`);
    const frozen = document.documentElement.translate
      ? ['the browser may translate the page, whose figures then stand still']
      : [];
    return [...tooWide, ...cutOff, ...cutFigures, ...keptSecrets, ...frozen];
  }, theme);
  const axe = new AxeBuilder({ page }).setLegacyMode().options({ resultTypes: ['violations'] });
  // The themes differ in nothing but their colours.
  const { violations } = await (theme === 'dark' ? axe.withRules('color-contrast') : axe).analyze();
  const findings = violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
  return [...misfits, ...findings];
}

async function inspect(page: Page, route: string): Promise<void> {
  await expect(page).toHaveURL(({ hash }) => hash.startsWith(`#${route}`));
  await expect(page.getByRole('heading').first()).toBeVisible();
  await expect(page.locator('app-loading-state')).toHaveCount(0);
  for (const theme of ['light', 'dark']) {
    expect.soft(await faultsIn(page, theme), `${route} in ${theme}`).toEqual([]);
  }
}

test.use({ viewport: { width: 1100, height: 700 } });

for (const [area, routesOf] of Object.entries(AREAS)) {
  test(`the ${area} screens fit a small window and are accessible in both themes`, async ({ page, computer }) => {
    test.slow();
    const shop = await openShowroom(computer);
    const template = await computer.bridge.templates.getDefault('LABEL');
    await signInAsAdministrator(page, computer);

    for (const route of routesOf(shop, template?.id)) {
      await openRoute(page, '/dashboard');
      await expect(page).toHaveTitle(/^Dashboard/);
      await openRoute(page, route);
      await expect(page).not.toHaveTitle(/^Dashboard/);
      await inspect(page, route);
    }
  });
}

test('the first-run, dashboard and login screens fit and are accessible', async ({ page, computer }) => {
  await page.goto(computer.address);
  await inspect(page, '/setup');

  await page.getByLabel('Name').fill(OWNER.name);
  await page.getByLabel('4-digit PIN').fill(OWNER.pin);
  await page.getByLabel('Confirm PIN').fill(OWNER.pin);
  await page.keyboard.press('Enter');
  await inspect(page, '/installation-mode');

  await signInAsAdministrator(page, computer);
  await inspect(page, '/dashboard');

  await page.evaluate(() => sessionStorage.clear());
  await page.reload();
  await inspect(page, '/login');
});
