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
  await button(page, 'Stay Here').click();
  await page.keyboard.type('4');
  await expect(notes).toHaveValue('4');
  await button(page, 'Start Shift').click();
  await clickAndType(field(page, 'Qty'), '0.75');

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

test('a number field takes a price from a bill, and no arrow key changes it', async ({ page, computer }) => {
  await signInAsAdministrator(page, computer, '/products');
  await button(page, 'New Product').click();
  const paste = async (text: string, number: Locator) => {
    await field(page, 'Product name').fill(text);
    await page.keyboard.press('Control+a');
    await page.keyboard.press('Control+c');
    await number.focus();
    await page.keyboard.press('Control+v');
  };

  for (const text of ['Rs. 250', '250/-', 'no price']) {
    await paste(text, field(page, 'Purchase'));
    await expect(field(page, 'Purchase')).toHaveValue('250');
  }
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('75/-');
  await expect(field(page, 'Purchase')).toHaveValue('75');

  await field(page, 'Product type').selectOption('Variant product');
  await field(page, 'Size').fill('XL,');
  await page.keyboard.press('Enter');
  await button(page, 'Generate Variants').click();
  const price = page.getByLabel('Purchase of XL');
  await price.focus();
  await page.keyboard.type('.5');
  await expect(price).toHaveValue('.5');
  await price.fill('');
  await page.keyboard.press('Tab');
  await expect(price).toHaveValue('0');
});
