import { expect, test } from '../support/application.ts';
import { seedMaster, seedProduct } from '../support/catalogue-over-bridge.ts';
import { button, field } from '../support/controls.ts';
import { addLine, enterHeader } from '../support/purchase-entry.ts';
import { setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';

test('a typed date is stored, and nothing is saved while it is none', async ({ page, computer }) => {
  await setUpComputer(computer);
  await seedMaster(computer, 'EXPENSE_TYPE', 'Tea');
  await signInAsAdministrator(page, computer, '/expenses');
  const typeDate = async (text: string) => {
    await field(page, 'Date').press('Control+a');
    await page.keyboard.type(text);
  };

  await button(page, '+ New Expense').click();
  await field(page, 'Expense Type').selectOption({ label: 'Tea' });
  await field(page, 'Amount').fill('5');
  await typeDate('31/2/2026');
  await button(page, 'Save Expense').click();
  await expect(field(page, 'Date')).toBeFocused();
  await expect(page.getByRole('alert')).toHaveText('Enter a date as DD/MM/YYYY.');
  await typeDate('5/3/26');
  // The message goes while the mouse button is held, and "Save Expense" moves up with it.
  await button(page, 'Save Expense').click({ delay: 100 });
  await expect(page.getByText('Expense saved.')).toBeVisible();

  const expenses = await computer.bridge.expenses.list();
  expect(expenses.map(({ expense_date }) => new Date(expense_date).toDateString())).toEqual(['Thu Mar 05 2026']);
});

test('neither the save key nor the question before leaving saves a purchase whose date is none', async ({
  page,
  computer,
}) => {
  await setUpComputer(computer);
  await computer.bridge.suppliers.create({ supplierName: 'Surat Textiles' });
  await seedProduct(computer, 'Cotton Shirt', [{}]);
  await signInAsAdministrator(page, computer, '/purchases/new');
  await enterHeader(page, 'Surat Textiles', 'INV-1');
  await addLine(page, 'Cotton Shirt', { Quantity: '1' });
  const date = field(page, 'Purchase Date');

  await date.press('Control+a');
  await page.keyboard.type('31/2/2026');
  await page.keyboard.press('Control+s');
  await expect(page.getByRole('alert')).toHaveText('Enter a date as DD/MM/YYYY.');
  await expect(date).toBeFocused();
  await button(page, 'Back').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Save Draft' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(date).toHaveValue('31/2/2026');

  await date.press('Control+a');
  await page.keyboard.type('5/3/26');
  await page.keyboard.press('Control+s');
  await expect(page.getByText('has been saved.')).toBeVisible();
  expect(await computer.bridge.purchases.search({})).toMatchObject([{ purchaseDate: '2026-03-05' }]);
});
