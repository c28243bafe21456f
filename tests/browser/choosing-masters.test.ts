import { expect, test } from '../support/application.ts';
import { seedMaster } from '../support/catalogue-over-bridge.ts';
import { button, field } from '../support/controls.ts';
import { setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';

test('the keyboard chooses a master once, and typed quantities outlive a removed color', async ({ page, computer }) => {
  await setUpComputer(computer);
  await seedMaster(computer, 'CATEGORY', 'Kurtas');
  await seedMaster(computer, 'CATEGORY', 'Apparel');
  await seedMaster(computer, 'COLOR', 'Navy Blue');
  await signInAsAdministrator(page, computer, '/products');
  await button(page, 'New Product').click();

  await field(page, 'Category').pressSequentially('kurt');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await expect(button(page, 'Remove Kurtas')).toBeVisible();

  await field(page, 'Product type').selectOption('Variant product');
  const chooseNavy = async () => {
    await field(page, 'Color').pressSequentially('navy');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await expect(button(page, 'Remove Navy Blue')).toBeVisible();
    await button(page, 'Generate Variants').click();
  };
  await chooseNavy();
  await page.getByLabel('Purchase of Navy Blue').fill('320');
  await field(page, 'Color').press('Backspace');
  await expect(page.getByLabel('Purchase of Navy Blue')).toBeHidden();
  await chooseNavy();
  await expect(page.getByLabel('Purchase of Navy Blue')).toHaveValue('320');
});
