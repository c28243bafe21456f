// What every desktop program lets the keyboard do. Tests that fill and click fields would not miss it.
import { expect, test } from '../support/application.ts';
import { field } from '../support/controls.ts';
import { FINGER_MS, pressKeys } from '../support/keyboard.ts';
import { openRoute, setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';

test('a purchase is entered without a mouse', async ({ page, computer }) => {
  await setUpComputer(computer);
  await computer.bridge.suppliers.create({ supplierName: 'Surat Weaves' });
  await computer.bridge.suppliers.create({ supplierName: 'Jaipur Prints' });
  await signInAsAdministrator(page, computer, '/purchases/new');
  const type = (text: string) => page.keyboard.type(text, { delay: FINGER_MS });

  await field(page, 'Supplier').focus();
  await type('jaip');
  await pressKeys(page, 'Tab');

  await pressKeys(page, 'Control+s');
  await expect(page).toHaveURL(/edit$/);
  expect(await computer.bridge.purchases.search()).toMatchObject([{ supplierName: 'Jaipur Prints' }]);
});

test('a list changes by an arrow key', async ({ page, computer }) => {
  await signInAsAdministrator(page, computer);
  await openRoute(page, '/products/new');
  await field(page, 'Product type').press('ArrowDown');
  await expect(field(page, 'Product type')).toHaveValue('VARIANT');
});
