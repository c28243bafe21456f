// What every desktop program lets the keyboard do. Tests that fill and click fields would not miss it.
import { expect, test } from '../support/application.ts';
import { field } from '../support/controls.ts';
import { openRoute, signInAsAdministrator } from '../support/sign-in.ts';

test('a list changes by an arrow key', async ({ page, computer }) => {
  await signInAsAdministrator(page, computer);
  await openRoute(page, '/products/new');
  await field(page, 'Product type').press('ArrowDown');
  await expect(field(page, 'Product type')).toHaveValue('VARIANT');
});
