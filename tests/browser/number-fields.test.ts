import type { Locator } from '@playwright/test';
import { expect, test } from '../support/application.ts';
import { button, field } from '../support/controls.ts';
import { openRoute, signInAsAdministrator } from '../support/sign-in.ts';

test('a click on a number lets it be typed anew, and a second click places the caret', async ({ page, computer }) => {
  const clickAndType = async (number: Locator, digits: string) => {
    await number.click();
    await page.keyboard.type(digits);
    await expect(number).toHaveValue(digits);
  };

  await signInAsAdministrator(page, computer, '/pos');
  const notes = page.getByLabel('₹500 notes');
  await clickAndType(notes, '3');
  await clickAndType(page.getByLabel('Coins'), '20');
  await clickAndType(notes, '2');
  await button(page, 'Start Shift').click();
  await clickAndType(field(page, 'Qty'), '4');

  await openRoute(page, '/products');
  await button(page, 'New Product').click();
  await clickAndType(field(page, 'Purchase'), '250');
  const margin = field(page, 'Margin %');
  await page.keyboard.press('Tab');
  await expect(margin).toBeFocused();
  await clickAndType(margin, '30');
  await margin.click();
  await page.keyboard.type('5');
  await expect(margin).toHaveValue(/^(530|350|305)$/);
});
