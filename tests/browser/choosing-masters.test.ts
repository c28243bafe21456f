import { expect, test } from '../support/application.ts';
import { seedMaster } from '../support/catalogue-over-bridge.ts';
import { button, field } from '../support/controls.ts';
import { enterName, saveProduct } from '../support/product-editor.ts';
import { setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';

test('the keyboard chooses a master once, and typed quantities outlive a removed color', async ({ page, computer }) => {
  await setUpComputer(computer);
  await seedMaster(computer, 'CATEGORY', 'Kurtas');
  await seedMaster(computer, 'CATEGORY', 'Apparel');
  await seedMaster(computer, 'COLOR', 'Navy Blue');
  await seedMaster(computer, 'UNIT', 'Box');
  await signInAsAdministrator(page, computer, '/products');
  await button(page, 'New Product').click();

  await field(page, 'Category').pressSequentially('kurt');
  await page.keyboard.press('Enter', { delay: 60 });
  await page.keyboard.press('Enter');
  await expect(button(page, 'Remove Kurtas')).toBeVisible();

  await field(page, 'Unit').pressSequentially('Piece', { delay: 60 });
  await page.keyboard.press('Enter', { delay: 60 });
  await expect(button(page, 'Remove Piece')).toBeVisible();
  await expect(field(page, 'Unit')).toBeFocused();
  await page.keyboard.press('Enter');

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
  await button(page, 'Remove Navy Blue').click();
  await expect(page.getByLabel('Purchase of Navy Blue')).toBeHidden();
  await expect(page.getByText('Color Master')).toBeHidden();
  await chooseNavy();
  await expect(page.getByLabel('Purchase of Navy Blue')).toHaveValue('320');
  await expect(button(page, 'Remove Piece')).toBeVisible();
});

test('nothing is saved without a name that was typed and not added', async ({ page, computer }) => {
  await signInAsAdministrator(page, computer, '/products/new');
  await field(page, 'Product name').fill('Kurta');
  await enterName(page, 'Category', 'Apparel');
  await enterName(page, 'Unit', 'Piece');
  await field(page, 'Product type').selectOption('Variant product');
  await enterName(page, 'Size', 'S');

  await field(page, 'Size').pressSequentially('M');
  await button(page, 'Generate Variants').click();
  await expect(field(page, 'Size')).toBeFocused();
  await page.keyboard.press('Enter');
  await button(page, 'Generate Variants').click();

  await field(page, 'Brand').pressSequentially('Novak');
  await button(page, 'Save').click();
  await expect(field(page, 'Brand')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(button(page, 'Remove Novak')).toBeVisible();
  await saveProduct(page, 'Kurta');

  const [brand] = await computer.bridge.masters.search({ masterType: 'BRAND' });
  const skus = [{ skuLabel: 'S' }, { skuLabel: 'M' }];
  expect(await computer.bridge.products.search()).toMatchObject([{ brandId: brand?.id, skus }]);
});
